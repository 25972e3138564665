// Runs the real recorder in its own process, with a minimal editor that waits for the recording.
#pragma once

#include "common/files/settings.h"
#include "common/system/sharedblock.h"
#include "framework/wnd.h"
#include "tests/e2e/runningeditor.h"

// Waits for a visible top-level window of any process for which the function returns true.
HWND WaitForTopWindow(const CString& what, const std::function<bool(HWND)>& fits);

struct WaitingEditor
{
    WaitingEditor();
    // Returns the path that the recorder passes to the editor.
    CString WaitForRecording();

    CWnd window;
    SharedBlock block;
};

// These functions change the settings before the recorder is started.
void SetRecorderSettings(const Installation& product, const char* section,
                         const std::vector<ProfileValue>& values);
void SetRecordedRange(const Installation& product, const CRect& range);

// The panel of a running recorder, no matter who has started it. It must be visible at first.
class RecorderUser
{
public:
    RecorderUser();

    HWND Panel() const { return panel; }
    void Press(int id) const { ::Press(panel, id); }
    void Choose(int listId, int index) const;
    CString Text(int id) const;
    void WaitForState(const CString& beginning) const;
    // Waits until this number of seconds was recorded.
    void WaitForTime(int seconds) const;
    // Waits for the message or dialog above the panel.
    HWND Dialog() const;
    // Sends the messages that Windows sends when the user logs off.
    void LogOff() const;

private:
    HWND panel = nullptr;
};

// Sends the command of a button to a dialog and waits until it is closed.
void Answer(HWND dialog, int buttonId);
// Waits for the previewer's button with this text and clicks it. Returns the previewer.
HWND PressInPreviewer(const CString& button);

class RunningRecorder : public Program, public RecorderUser
{
public:
    RunningRecorder(const Installation& product, WaitingEditor& editor);
};
