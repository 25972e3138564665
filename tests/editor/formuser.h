// For tests of single dialogs without the editor's main window. Their messages are collected.
#pragma once

#include <gtest/gtest.h>

#include "common/files/filedialogs.h"
#include "framework/dialog.h"
#include "tests/editor/testeditor.h"
#include "tests/support/picture.h"

// Replaces the file dialog and the message boxes while it exists. Call InDialog before the code
// that opens the modal dialog, because that code doesn't return until the dialog is closed.
class FormUser : public TestEditor
{
public:
    FormUser()
    {
        AskForFiles = [this](const FileQuestion&) { return FileAnswer{{chosenFile}}; };
        desk.Create(
            {.className = L"Static", .style = WS_POPUP | WS_VISIBLE, .rect = CRect(10, 10, 790, 430)});
    }
    ~FormUser() override { AskForFiles = realFileDialog; }

    CString TakeMessages() { return std::exchange(messages, {}); }
    // Calls the function with the next modal dialog of this window.
    void InDialog(HWND owner, std::function<void(CWnd&)> user)
    {
        // Runs in the message loop of the modal dialog. As long as the owner has no popup, the
        // function posts itself again; it captures copies because the caller has returned by then.
        desk.Post([=, this] {
            const HWND dialog = GetLastActivePopup(owner);
            dialog == owner ? InDialog(owner, user) : user(*CWnd::FromHandle(dialog));
        });
    }

    CWnd desk; // a parent for pages
    CString chosenFile;

private:
    int DoMessageBox(const CString& text, UINT type) override
    {
        messages += text;
        return type == MB_OK ? IDOK : IDNO;
    }

    CString messages;
    // Initialized before the constructor's body replaces AskForFiles, so it holds the real dialog
    // for the destructor.
    const decltype(AskForFiles) realFileDialog = AskForFiles;
};

inline void Press(HWND dialog, int button)
{
    SendMessageW(dialog, WM_COMMAND, WPARAM(button), 0);
}

inline void ChooseEntry(HWND dialog, int combo, int index)
{
    SendDlgItemMessageW(dialog, combo, CB_SETCURSEL, index, 0);
    // CB_SETCURSEL doesn't notify the parent, so the message that a user's choice would cause is
    // sent here.
    SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(combo, CBN_SELCHANGE), LPARAM(GetDlgItem(dialog, combo)));
}

// Returns the visible page of a dialog with tabs.
inline CWnd& ShownPage(CWnd& dialog)
{
    // Pages are child windows of the class of dialogs, #32770. Without one, the dialog itself is
    // returned.
    for (HWND child = GetTopWindow(dialog); child; child = GetWindow(child, GW_HWNDNEXT))
        if (IsWindowVisible(child) && IsClass(child, L"#32770")) return *CWnd::FromHandle(child);
    return dialog;
}

inline void Inspect(CWnd& dialog, const CString& picture)
{
    ShowWindow(dialog, SW_SHOW);
    TakePicture(dialog, picture.c_str());
    EXPECT_EQ(LayoutFaults(dialog) + LayoutFaults(ShownPage(dialog)), "") << picture;
}
