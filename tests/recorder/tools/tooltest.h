// A user of the recorder's tools: a script on a thread of its own works the dialogs, and names the files that
// are asked for.
#pragma once

#include <deque>

#include "recorder/resource.h"
#include "recorder/tools/resource.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

// The visible dialog that has this control, as soon as there is one. Each call returns when the dialog has
// done what it asks for.
class UsedDialog
{
public:
    explicit UsedDialog(int controlId);

    void Press(int id) const;
    // For a button that opens or closes a dialog.
    void PressAndContinue(int id) const;
    // In its client area.
    void Click(CPoint point) const;
    void Type(int id, const CString& text) const;
    CString Text(int id) const;
    // Takes its picture and looks for faults of its layout.
    void Look(const char* pictureName) const;

    HWND window = nullptr;
};

class ToolTest : public testing::Test
{
protected:
    ToolTest();
    ~ToolTest();

    CString In(const CString& name) const { return files.path + "\\" + name; }
    // Returns the messages that the user got.
    CString Use(
        int command, const CString& selected, const std::function<void()>& script = [] {});

    QuietRecorder recorder;
    const TestFolder files;
    std::deque<CStringArray> choices; // for the file dialogs, in turn
    CString result, shownInExplorer;
};

// As a line of the messages.
CString Said(int textId);
