#include "recorder/app/faultdisplay.h"

// Keeps the faults in the order of their beginning, so that a lasting one doesn't hide later ones. During a
// pause, the user may want to press the buttons of the panel.
void FaultDisplay::Follow(bool hasOpenQuestion)
{
    const RecorderState state = controller.State();
    const std::vector<RecordingFault> present =
        IsUnderWay(state) ? controller.Faults() : std::vector<RecordingFault>();
    std::erase_if(faults, [&](const RecordingFault& fault) { return !std::ranges::count(present, fault); });
    for (const RecordingFault& fault : present) {
        if (std::ranges::count(faults, fault)) continue;
        faults.push_back(fault);
        if (fault.weight > RecordingFault::Slight && !IsShown(panel)) Tell(fault);
    }
    const bool needsPanel = std::ranges::any_of(
        faults, [](const RecordingFault& fault) { return fault.weight > RecordingFault::Slight; });
    if (!IsUnderWay(state) && state != RecorderState::Preparing) KeepPanelOpen();
    if (state == RecorderState::Recording && !needsPanel && panelAfterwards && !hasOpenQuestion)
        ShowWindow(panel, *std::exchange(panelAfterwards, {}));
}

// Without a word at once, the user would speak to the end for nothing.
void FaultDisplay::Tell(const RecordingFault& fault)
{
    if (settings.captureMode == CaptureWebcam || ExcludeFromCapture(panel)) {
        if (!panelAfterwards) panelAfterwards = IsWindowVisible(panel) ? SW_SHOWMINNOACTIVE : SW_HIDE;
        panel.Show(false); // It then appears on the virtual desktop that the user sees.
        ShowWindow(panel, SW_SHOWNOACTIVATE);
        panel.StayOnScreen();
        if (drawing.IsOpen()) ShowAboveDrawing(panel);
    } else if (fault.weight == RecordingFault::Urgent) {
        tray.Tell(fault.text); // It is in the recording, but nothing else would reach the user.
    } else {
        controller.TellFaultsAtEnd();
    }
}
