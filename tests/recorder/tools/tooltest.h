// A base for tests of the recorder's tools. While a tool runs, a function on another thread uses its dialogs
// like a user. File dialogs are replaced. The selected files lie on a slow disk, for which no window may
// wait.
#pragma once

#include <deque>

#include "recorder/resource.h"
#include "recorder/tools/resource.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

// Waits for a visible dialog that contains this control. The functions return when the dialog has handled the
// input.
class UsedDialog
{
public:
    explicit UsedDialog(int controlId);

    void Press(int id) const;
    // For buttons that open or close a dialog. Returns at once.
    void PressAndContinue(int id) const;
    // The point is in the client area.
    void Click(CPoint point) const;
    void Type(int id, const CString& text) const;
    CString Text(int id) const;
    // Takes a picture of the dialog and checks its layout.
    void Look(const char* pictureName) const;

    HWND window = nullptr;
};

class ToolTest : public testing::Test
{
protected:
    ToolTest();
    ~ToolTest();

    CString In(const CString& name) const { return files.path + "\\" + name; }
    // Runs a tool with the selected recording, and `script` on another thread. Returns the messages for the
    // user.
    CString Use(
        int command, const CString& selected, const std::function<void()>& script = [] {});

    QuietRecorder recorder;
    const TestFolder files;
    std::deque<CStringArray> choices; // the results of the next file dialogs
    CString result, shownInExplorer;
};

// Returns a text of the resources as it appears in the messages.
CString Said(int textId);
// Returns the line that tells the new name of a file that belonged to a replaced one.
CString SaidAside(const CString& file, const CString& renamed);
