// The editor with its main window open and nothing in its clip box, for tests of its panes and commands. Its
// messages, file dialogs and browser are the test's.
#pragma once

#include <deque>

#include "common/files/filedialogs.h"
#include "editor/app/editormainwindow.h"
#include "editor/effects/libraries.h"
#include "tests/editor/testeditor.h"

class OpenEditor : public TestEditor
{
public:
    // The keys of LogConfig.dat that the editor starts with; without them there is no welcome page.
    explicit OpenEditor(const CString& settings = {});
    ~OpenEditor() override;

    EditorMainWindow& Window() { return *window; }
    TimelineProject& Project() { return window->Project(); }
    // As from a menu of the main window, and of the page that shows.
    void Command(int command) { window->Send(WM_COMMAND, WPARAM(command)); }
    void PageCommand(int command) { window->TaskPane().SendToPage(command); }
    // Runs the user when a dialog has opened over the main window.
    void WhenDialogOpens(std::function<void(CWnd& dialog)> user);

    // The messages since the last call, a line each.
    CString TakeMessages() { return std::exchange(messages, {}); }
    std::deque<int> answers;             // to the next questions; "No" or "Cancel" when there is none
    std::function<void()> duringMessage; // while the next one is open
    CStringArray chosenFiles;            // in the next file dialog
    CStringArray browsed;

    DrawingLibraries libraries; // empty unless the test loads them

private:
    int DoMessageBox(const CString& text, UINT type) override;

    CString messages;
    const decltype(AskForFiles) realFileDialog = AskForFiles;
    std::optional<EditorMainWindow> window;
};
