/*
 * Starts the editor for a test and answers in place of the user. The constructor writes the
 * settings and replaces the file dialog and the browser before it creates the window; the
 * destructor checks the project, closes the window, waits for threads and then restores the file
 * dialog. Functions for dialogs are posted to the main window and wait there until a popup
 * appears.
 */
#include "tests/editor/openeditor.h"

#include <gtest/gtest.h>

#include "common/files/textfile.h"
#include "editor/app/resource.h"
#include "editor/app/webpages.h"
#include "framework/thread.h"
#include "media/engine/libraries.h"
#include "skin/windows/progressdialog.h"
#include "tests/editor/project/savedcontent.h"
#include "tests/support/input.h"

OpenEditor::OpenEditor(const CString& settings)
{
    EXPECT_TRUE(WriteTextToFile(Places().LogConfigPath(), "[LogConfig]\r\n" + settings));
    LoadLook();
    InitFFmpegLibraries(Places().programFolder);
    AskForFiles = [this](const FileQuestion&) { return FileAnswer{std::exchange(chosenFiles, {})}; };
    OpenInBrowser = [this](const CString& address) { browsed.push_back(address); };
    // If the mouse were above a tool, its tooltip would activate the main window, which would cover the
    // test's dialogs.
    MoveMouseAway();
    window.emplace(libraries, TitleBand()).Create();
    Command(ID_NEW_PROJECT); // without the sample recordings
}

OpenEditor::~OpenEditor()
{
    EXPECT_EQ(awaitedDialogs, 0) << "dialogs for which WhenDialogOpens still waits";
    // The test may have closed the window already, and the project with it.
    if (window) ExpectToBeSaved(Project().Content());
    CloseWindow();
    CThread::JoinReleased(30'000); // they may still use the libraries
    AskForFiles = realFileDialog;
    OpenInBrowser = [](const CString&) {};
}

void OpenEditor::WhenDialogOpens(std::function<void(CWnd& dialog)> user)
{
    ++awaitedDialogs;
    AwaitDialog(std::move(user));
}

// Separate from WhenDialogOpens, so that another attempt doesn't count the same dialog twice.
void OpenEditor::AwaitDialog(std::function<void(CWnd& dialog)> user)
{
    window->Post([this, user] {
        CWnd* const dialog = CWnd::FromHandle(GetLastActivePopup(*window));
        // A slow disk shows its progress first.
        if (!dialog || dialog == &*window || dynamic_cast<ProgressDialog*>(dialog)) return AwaitDialog(user);
        --awaitedDialogs;
        user(*dialog);
    });
}

int OpenEditor::DoMessageBox(const CString& text, UINT type)
{
    messages += (messages.empty() ? "" : "\n") + text;
    // Cleared before the call, so it runs for one message only and may itself set a function for
    // the next.
    if (const auto wait = std::exchange(duringMessage, nullptr)) wait();
    // Removes the flags for icons and default buttons, which would spoil the comparisons.
    const UINT buttons = type & MB_TYPEMASK;
    if (buttons == MB_OK) return IDOK;
    if (answers.empty()) return buttons == MB_YESNO ? IDNO : IDCANCEL;
    const int answer = answers.front();
    answers.pop_front();
    return answer;
}
