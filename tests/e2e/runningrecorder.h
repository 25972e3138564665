// The real recorder, driven from outside as a user would, and an editor that does nothing but wait for it.
#pragma once

#include "common/files/settings.h"
#include "common/system/sharedblock.h"
#include "framework/wnd.h"
#include "tests/e2e/runningeditor.h"

// The visible window of any program that fits.
HWND WaitForTopWindow(const CString& what, const std::function<bool(HWND)>& fits);

struct WaitingEditor
{
    WaitingEditor();
    // What a recorder hands back.
    CString WaitForRecording();

    CWnd window;
    SharedBlock block;
};

// For the next start of the installation's recorder.
void SetRecorderSettings(const Installation& product, const char* section,
                         const std::vector<ProfileValue>& values);
void SetRecordedRange(const Installation& product, const CRect& range);

// The panel of a recorder, whoever has started it. It is visible at first.
class RecorderUser
{
public:
    RecorderUser();

    HWND Panel() const { return panel; }
    void Press(int id) const { ::Press(panel, id); }
    void Choose(int listId, int index) const;
    CString Text(int id) const;
    void WaitForState(const CString& beginning) const;
    // Until that many seconds are recorded.
    void WaitForTime(int seconds) const;
    // The message or dialog that lies over the panel.
    HWND Dialog() const;
    // Tells its windows what Windows would.
    void LogOff() const;

private:
    HWND panel = nullptr;
};

// Gives a dialog the command of its button, and waits until it has gone.
void Answer(HWND dialog, int buttonId);
// Waits for the previewer's button with that text, and clicks it. Returns the previewer.
HWND PressInPreviewer(const CString& button);

class RunningRecorder : public Program, public RecorderUser
{
public:
    RunningRecorder(const Installation& product, WaitingEditor& editor);
};
