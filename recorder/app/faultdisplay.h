// Shows what is wrong with the recording in progress. For a serious fault, the panel appears, and it
// disappears again when the recording has no faults any more.
#pragma once

#include "recorder/app/recordingcontroller.h"
#include "recorder/app/trayicon.h"
#include "recorder/drawing/screendrawing.h"

class FaultDisplay
{
public:
    FaultDisplay(const RecorderSettings& settings, RecordingController& controller, RecorderPanel& panel,
                 TrayIcon& tray, const ScreenDrawing& drawing)
        : settings(settings), controller(controller), panel(panel), tray(tray), drawing(drawing)
    {
    }

    // Call it regularly. Windows would hide an open question with the panel.
    void Follow(bool hasOpenQuestion);
    CString Newest() const { return faults.empty() ? "" : faults.back().text; }
    void HidePanelAfterwards() { panelAfterwards = SW_HIDE; }
    void KeepPanelOpen() { panelAfterwards.reset(); }

private:
    void Tell(const RecordingFault& fault);

    const RecorderSettings& settings;
    RecordingController& controller;
    RecorderPanel& panel;
    TrayIcon& tray;
    const ScreenDrawing& drawing;
    std::vector<RecordingFault> faults; // in the order of their beginning
    std::optional<int> panelAfterwards; // a value for ShowWindow
};
