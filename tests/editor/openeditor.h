// The editor with its main window and an empty clip box, for tests of its pages and commands. Messages, file
// dialogs and the browser are replaced.
#pragma once

#include <deque>

#include "common/files/filedialogs.h"
#include "editor/app/editormainwindow.h"
#include "editor/effects/libraries.h"
#include "tests/editor/testeditor.h"

class OpenEditor : public TestEditor
{
public:
    // The settings are keys of LogConfig.dat. By default, there is no welcome page.
    explicit OpenEditor(const CString& settings = {});
    ~OpenEditor() override;

    EditorMainWindow& Window() { return *window; }
    TimelineProject& Project() { return window->Project(); }
    // Destroys the main window, like the end of the program.
    void CloseWindow() { window.reset(); }
    // Send commands like the menus of the main window and of the visible page.
    void Command(int command) { window->Send(WM_COMMAND, WPARAM(command)); }
    void PageCommand(int command) { window->TaskPane().SendToPage(command); }
    // Calls the function when a dialog of the main window has opened. The test fails if none opens until its
    // end.
    void WhenDialogOpens(std::function<void(CWnd& dialog)> user);

    // Returns the messages since the last call, one per line.
    CString TakeMessages() { return std::exchange(messages, {}); }
    // To the next questions; without an answer, "No" or "Cancel" is chosen.
    std::deque<int> answers;
    std::function<void()> duringMessage; // called while the next message is open
    CStringArray chosenFiles;            // the result of the next file dialog
    CStringArray browsed;

    DrawingLibraries libraries; // empty unless the test loads them

private:
    int DoMessageBox(const CString& text, UINT type) override;
    void AwaitDialog(std::function<void(CWnd& dialog)> user);

    int awaitedDialogs = 0;

    CString messages;
    const decltype(AskForFiles) realFileDialog = AskForFiles;
    std::optional<EditorMainWindow> window;
};
