#include "skin/controls/skinbutton.h"

#include <gtest/gtest.h>

#include "skin/skindialog.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

class ButtonDialog : public SkinDialog
{
public:
    ButtonDialog() : SkinDialog(IDD_BUTTONS)
    {
        Control(IDC_PUSH, push);
        OnCommand(IDC_PUSH, &ButtonDialog::Pushed);
        OnCommand(IDC_CHECK, &ButtonDialog::Checked);
        OnCommandRange(IDC_RADIO_FIRST, IDC_RADIO_LAST, &ButtonDialog::Chosen);
    }

    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    bool IsDown() const { return push.Send(BM_GETSTATE) & BST_PUSHED; }

    FlatButton push;
    int pushed = 0;
    // The states of the buttons when the owner got their notifications.
    std::vector<bool> checks;
    std::vector<int> choices;

private:
    void Pushed() { ++pushed; }
    void Checked() { checks.push_back(IsChecked(IDC_CHECK)); }
    void Chosen(int id)
    {
        if (IsChecked(id)) choices.push_back(id);
    }
};

class Buttons : public testing::Test
{
protected:
    void SetUp() override
    {
        MoveMouseAway();
        ASSERT_TRUE(dialog.Create());
        dialog.Show();
        SetForegroundWindow(dialog);
        PumpMessages();
    }

    const EditorHost host;
    ButtonDialog dialog;
};

TEST_F(Buttons, NotifyTheirOwnerOfAClick)
{
    Click(dialog.push);
    EXPECT_EQ(dialog.pushed, 1);
    EXPECT_EQ(GetFocus(), dialog.push);
    DoubleClick(dialog.push, {10, 10});
    EXPECT_EQ(dialog.pushed, 2);
    dialog.push.stepsTwice = true;
    DoubleClick(dialog.push, {10, 10});
    EXPECT_EQ(dialog.pushed, 4);
    PressKey(VK_SPACE);
    EXPECT_EQ(dialog.pushed, 5);
    SetFocus(dialog.Item(IDC_CHECK));
    PressKey('P', VK_MENU);
    EXPECT_EQ(dialog.pushed, 6);
}

TEST_F(Buttons, ArePressedOnlyWhileTheMouseIsOverThem)
{
    for (const bool takesFocus : {true, false}) {
        dialog.push.takesFocus = takesFocus;
        MoveMouse(dialog.push, {5, 5});
        PressMouse();
        EXPECT_TRUE(dialog.IsDown());
        MoveMouse(dialog.push, {5, 60});
        EXPECT_FALSE(dialog.IsDown());
        MoveMouse(dialog.push, {5, 5});
        EXPECT_TRUE(dialog.IsDown());
        MoveMouse(dialog.push, {5, 60});
        ReleaseMouse();
        EXPECT_EQ(dialog.pushed, 0);

        // Another window captures the mouse while the button is pressed.
        MoveMouse(dialog.push, {5, 5});
        PressMouse();
        ReleaseCapture();
        PumpMessages();
        EXPECT_FALSE(dialog.IsDown());
        ReleaseMouse();
        EXPECT_EQ(dialog.pushed, 0) << takesFocus;
    }
}

TEST_F(Buttons, ShowThatTheMouseIsOverThem)
{
    const auto face = [this] {
        PumpMessages();
        return GetPixel(CClientDC(dialog.push), 8, 8);
    };
    const COLORREF atRest = face();
    MoveMouse(dialog.push, {20, 10});
    WaitUntil([&] { return face() != atRest; });
    MoveMouseAway();
    WaitUntil([&] { return face() == atRest; });

    // If the dialog is closed while the mouse is over the button, the button isn't highlighted when the
    // dialog opens again.
    MoveMouse(dialog.push, {20, 10});
    dialog.Destroy();
    MoveMouseAway();
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    EXPECT_EQ(face(), atRest);
}

TEST_F(Buttons, CanLeaveTheFocusUnchanged)
{
    SetFocus(dialog.Item(IDC_NAME));
    dialog.push.takesFocus = false;
    Click(dialog.push);
    EXPECT_EQ(dialog.pushed, 1);
    EXPECT_EQ(GetFocus(), dialog.Item(IDC_NAME));
}

TEST_F(Buttons, CheckBoxesToggleBeforeTheirOwnerIsNotified)
{
    Click(dialog.Item(IDC_CHECK));
    DoubleClick(dialog.Item(IDC_CHECK), {5, 5});
    PressKey(VK_SPACE);
    EXPECT_EQ(dialog.checks, (std::vector<bool>{true, false, true}));
    dialog.push.Check(true);
    EXPECT_FALSE(dialog.push.IsChecked()) << "a push button has no check";
}

TEST_F(Buttons, OneRadioButtonOfAGroupIsChecked)
{
    Click(dialog.Item(IDC_RADIO_LAST));
    Click(dialog.Item(IDC_RADIO_FIRST));
    EXPECT_FALSE(dialog.IsChecked(IDC_RADIO_LAST));
    // The arrow keys skip disabled buttons, and continue with the first one after the last one.
    PressKey(VK_RIGHT);
    PressKey(VK_DOWN);
    PressKey(VK_LEFT);
    EXPECT_EQ(dialog.choices, (std::vector<int>{IDC_RADIO_LAST, IDC_RADIO_FIRST, IDC_RADIO_LAST,
                                                IDC_RADIO_FIRST, IDC_RADIO_LAST}));
    EXPECT_FALSE(dialog.IsChecked(IDC_RADIO_FIRST));
    // The program can select a disabled button.
    CheckDlgButton(dialog, IDC_RADIO_DISABLED, BST_CHECKED);
    EXPECT_FALSE(dialog.IsChecked(IDC_RADIO_LAST));
}

TEST_F(Buttons, TabStopsAtTheCheckedRadioButton)
{
    Click(dialog.Item(IDC_RADIO_LAST));
    SetFocus(dialog.Item(IDC_CHECK));
    PressKey(VK_TAB);
    EXPECT_EQ(GetFocus(), dialog.Item(IDC_RADIO_LAST));
    PressKey(VK_TAB);
    EXPECT_EQ(GetFocus(), dialog.Item(IDCANCEL));
}

} // namespace
