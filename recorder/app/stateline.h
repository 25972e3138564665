// The line of text in the panel and in the tip of the tray icon. It tells the state of the recorder, the key
// that the user needs next, and what the panel's controls don't tell about the recording.
#pragma once

#include "recorder/app/faultdisplay.h"
#include "recorder/app/hotkeyset.h"
#include "recorder/settings/rangeselector.h"

class StateLine
{
public:
    StateLine(const RecorderSettings& settings, const RecorderPanel& panel,
              const RecordingController& controller, const FaultDisplay& faults, const HotKeySet& hotKeys,
              const RangeSelector& selector, const ScreenDrawing& drawing)
        : settings(settings), panel(panel), controller(controller), faults(faults), hotKeys(hotKeys),
          selector(selector), drawing(drawing)
    {
    }

    CString Text() const;

    CStringArray soundInputs; // the names of all that are connected

private:
    CString BeforeRecording() const;
    CString WhileRecording() const;
    CString WithKey(int stateText, int keyText, HotKeyAction action) const;
    int WarningAboutRecording(CSize size) const;
    CStringArray NotesOnRecording() const;
    bool PictureStandsStill() const { return settings.captureMode != CaptureWebcam && !settings.recordVideo; }

    const RecorderSettings& settings;
    const RecorderPanel& panel;
    const RecordingController& controller;
    const FaultDisplay& faults;
    const HotKeySet& hotKeys;
    const RangeSelector& selector;
    const ScreenDrawing& drawing;
};
