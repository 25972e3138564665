/*
 * Opens real dialogs from resources and operates them with messages, clicks and keys. A dialog
 * connects its members with controls in its constructor; Create copies the members into the
 * controls, and UpdateData(true) checks the input and copies it back. A modal test has to plan its
 * steps beforehand, in whenShown or a timer, because DoModal returns only when the dialog ends.
 * ToldApp takes the place of message boxes, so a test can read why input was refused.
 */
#include "framework/dialog.h"

#include <gtest/gtest.h>

#include "framework/app.h"
#include "framework/controls.h"
#include "framework/inputpause.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "tests/framework/resource.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

// A button that draws itself. The dialog passes WM_DRAWITEM to it.
class PaintedButton : public CButton
{
public:
    PaintedButton() { OnReflected(WM_DRAWITEM, &PaintedButton::DrawItem); }
    int drawn = 0;

private:
    LRESULT DrawItem(WPARAM, LPARAM lParam)
    {
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        const CDC dc(item.hDC);
        dc.FillSolidRect(item.rcItem, RGB(40, 90, 160));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(255, 255, 255));
        dc.DrawText("Painted 绘制", item.rcItem, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
        ++drawn;
        return TRUE;
    }
};

// Has one control of each kind that the tests need. Its members are public, so a test can read
// them even after the window is gone.
class SampleDialog : public CDialog
{
public:
    SampleDialog() : CDialog(IDD_SAMPLE)
    {
        Control(IDC_PAINTED, painted);
        Control(IDC_ROWS, rows);
        Control(IDC_TREE, tree);
        Control(IDC_SLIDER, slider);
        Control(IDC_PROGRESS, progress);
        Control(IDC_DAY, day);
        Control(IDC_TABS, tabs);
        OnNotify(IDC_TABS, TCN_SELCHANGE, &SampleDialog::TabChanged);
        Field(IDC_NAME, &name);
        Field(IDC_COUNT, &count);
        Field(IDC_SOUND, &sound);
        Choice(IDC_QUALITY, quality);
        // IDC_LEFT is the first of the radio buttons, and side is the index within the group: 1
        // checks IDC_RIGHT.
        Choice(IDC_LEFT, side);
        OnCommand(IDC_PAINTED, &SampleDialog::Press);
        OnControl(IDC_NAME, EN_CHANGE, &SampleDialog::NameChanged);
    }

    CString name = "Tutorial 教程";
    int count = 3, quality = 2, side = 1, pressed = 0, changed = 0, tab = 0;
    bool sound = true;
    PaintedButton painted;
    CListCtrl rows;
    CTreeCtrl tree;
    CSliderCtrl slider;
    CProgressCtrl progress;
    CDateTimeCtrl day;
    CTabCtrl tabs;
    std::function<void(SampleDialog&)> whenShown;

private:
    bool OnInitDialog() override
    {
        rows.AddColumn("Name", Scale(90));
        rows.AddColumn("Length", Scale(60));
        rows.AddRow({"Intro 介绍", "0:12"}, 7);
        rows.AddRow({"Lesson", "4:30"});
        rows.AddRow({"End", "0:05"});
        const HTREEITEM first = tree.Add("Track 轨道");
        tree.Add("Clip", first);
        tree.Send(TVM_EXPAND, TVE_EXPAND, LPARAM(first));
        slider.SetRange(0, 10);
        slider.SetPosition(4);
        progress.SetPosition(60);
        day.SetTime({.wYear = 2024, .wMonth = 2, .wDay = 29});
        for (const char* title : {"Video", "声音"}) tabs.Add(title);
        // Posted, so that it runs after OnInitDialog has returned and, in DoModal, from the loop
        // of the dialog. There it may click buttons or end the dialog.
        if (whenShown) Post([this] { whenShown(*this); });
        return true;
    }
    void Press() { ++pressed; }
    void NameChanged() { ++changed; }
    void TabChanged() { tab = tabs.Selected(); }
};

TEST(Dialog, ShowsEveryKindOfControl)
{
    SampleDialog dialog;
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    HandleMessages();
    TakePicture(dialog, "framework-controls");
    EXPECT_EQ(LayoutFaults(dialog), "");
    EXPECT_GT(dialog.painted.drawn, 0);
    EXPECT_EQ(dialog.rows.CellText(0, 0), "Intro 介绍");
    EXPECT_EQ(dialog.rows.RowData(0), 7);
    EXPECT_EQ(dialog.day.Time().wDay, 29);
    // Hits the second tab; the click must arrive as TCN_SELCHANGE, upon which TabChanged sets tab.
    Click(dialog.tabs, {dialog.Scale(70), dialog.Scale(8)});
    EXPECT_EQ(dialog.tab, 1);
}

TEST(Dialog, CopiesMembersAndControls)
{
    SampleDialog dialog;
    ASSERT_TRUE(dialog.Create());
    // Nothing has called UpdateData yet, so Create must have filled the controls.
    EXPECT_EQ(dialog.ItemText(IDC_NAME), "Tutorial 教程");
    EXPECT_EQ(SendDlgItemMessageW(dialog, IDC_QUALITY, CB_GETCURSEL, 0, 0), 2);
    EXPECT_TRUE(IsDlgButtonChecked(dialog, IDC_RIGHT));

    dialog.SetItemText(IDC_NAME, "Zweiter Teil: Übung");
    dialog.SetItemText(IDC_COUNT, "12");
    CheckDlgButton(dialog, IDC_SOUND, BST_UNCHECKED);
    CheckRadioButton(dialog, IDC_LEFT, IDC_RIGHT, IDC_LEFT);
    SendDlgItemMessageW(dialog, IDC_QUALITY, CB_SETCURSEL, 0, 0);
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.name, "Zweiter Teil: Übung");
    EXPECT_EQ(dialog.count, 12);
    EXPECT_FALSE(dialog.sound);
    EXPECT_EQ(dialog.quality, 0);
    EXPECT_EQ(dialog.side, 0);
    EXPECT_GT(dialog.changed, 0);
}

class NumberDialog : public CDialog
{
public:
    NumberDialog() : CDialog(IDD_PAGE) { Field(IDC_NAME, &number, -1, 2'000'000); }
    // Needs nine digits. If it were shown with six, as 1.23457e+06, saving would change it.
    double number = 1234567.25;
};

// Collects the texts of message boxes and answers OK at once, so that no box waits for a user.
class ToldApp : public CWinApp
{
public:
    int DoMessageBox(const CString& text, UINT) override
    {
        told.push_back(text);
        return IDOK;
    }
    CStringArray told;

private:
    bool InitInstance() override { return true; }
};

TEST(Dialog, TakesNumbersInTheirRange)
{
    ToldApp app;
    CWnd owner;
    ASSERT_TRUE(owner.Create({.style = WS_POPUP}));
    NumberDialog dialog;
    ASSERT_TRUE(dialog.Create(owner));
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.number, 1234567.25) << "saving what was shown changes nothing";
    // Just above and just below the range, no number, nothing, two commas, and text after the
    // number.
    for (const char* wrong : {"2000001", "-1.5", "nan", "", "1,5,5", "12 px"}) {
        dialog.SetItemText(IDC_NAME, wrong);
        EXPECT_FALSE(dialog.UpdateData(true)) << wrong;
    }
    // Refused texts must leave the member alone, and each of the six must give one message.
    EXPECT_EQ(dialog.number, 1234567.25);
    EXPECT_EQ(app.told, CStringArray(6, "Please enter a number from -1 to 2000000."));
    dialog.SetItemText(IDC_NAME, " -0.5 ");
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.number, -0.5);
    dialog.SetItemText(IDC_NAME, "1,5");
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.number, 1.5);
    // The user may have switched off what the number is for.
    dialog.SetItemText(IDC_NAME, "x");
    EnableWindow(dialog.Item(IDC_NAME), FALSE);
    // A disabled control is skipped: its x is no error, and the number keeps 1.5.
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.number, 1.5);
    EnableWindow(dialog.Item(IDC_NAME), TRUE);

    // The space bar would belong to an input method.
    EXPECT_FALSE(ImmGetContext(dialog));
    EXPECT_TRUE(ImmGetContext(dialog.Item(IDC_NAME)));
}

// The limit of 12 counts bytes of UTF-8, but the message counts letters: 7 * 3 = 21 bytes are 9
// too many, which makes 3 letters. Four letters fill the 12 bytes exactly and pass.
TEST(Dialog, RefusesTextsThatAreTooLongToBeStored)
{
    struct NameDialog : CDialog
    {
        NameDialog() : CDialog(IDD_SAMPLE) { Field(IDC_NAME, &name, 0, 12); }
        CString name;
    };
    ToldApp app;
    CWnd owner;
    ASSERT_TRUE(owner.Create({.style = WS_POPUP}));
    NameDialog dialog;
    ASSERT_TRUE(dialog.Create(owner));
    dialog.SetItemText(IDC_NAME, "บทเรียน"); // seven letters of three bytes
    EXPECT_FALSE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.name, "");
    EXPECT_EQ(app.told, CStringArray{"This text is too long to be stored. Please shorten it by 3 letters."});
    dialog.SetItemText(IDC_NAME, "บทเร");
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.name, "บทเร");
}

TEST(Dialog, ModalRunReturnsItsResultAndEnablesTheOwner)
{
    CWnd owner;
    ASSERT_TRUE(owner.Create(
        {.text = "Owner", .style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 700, 500}}));
    SetActiveWindow(owner);
    SampleDialog dialog;
    bool ownerWasEnabled = true;
    // Runs while DoModal waits. The owner's state must be read here, since it is enabled again
    // when DoModal returns.
    dialog.whenShown = [&](SampleDialog& shown) {
        ownerWasEnabled = IsWindowEnabled(owner);
        SendMessageW(shown.painted, BM_CLICK, 0, 0);
        SendMessageW(shown.Item(IDOK), BM_CLICK, 0, 0);
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_FALSE(ownerWasEnabled);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(dialog.pressed, 1);
    EXPECT_FALSE(dialog.Exists());

    // WM_QUIT ends the modal dialog and also reaches the outer message loop.
    dialog.whenShown = [](SampleDialog&) { PostQuitMessage(5); };
    dialog.DoModal();
    MSG message;
    // Also takes WM_QUIT out of the queue, where it would end the message loops of later tests.
    ASSERT_TRUE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 5u);
}

TEST(Dialog, LocksTheProgramWhileAnotherOneIsActive)
{
    CWnd main;
    ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 700, 500}}));
    // A window belongs to the thread that creates it, so this thread also has to handle its
    // messages. It takes the foreground again and again, so the test's thread has no active window
    // that could serve as the owner.
    const CThread otherProgram([&](std::stop_token stop) {
        CWnd window;
        window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}});
        while (!stop.stop_requested()) {
            SetForegroundWindow(window);
            HandleMessages(20);
        }
    });
    while (GetActiveWindow()) HandleMessages(20);
    SampleDialog dialog;
    dialog.whenShown = [&](SampleDialog& shown) {
        // Without an active window, DoModal must still find the main window and lock it.
        EXPECT_EQ(GetWindow(shown, GW_OWNER), main);
        EXPECT_FALSE(IsWindowEnabled(main));
        shown.EndDialog(IDOK);
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_TRUE(IsWindowEnabled(main));
}

TEST(Dialog, IsNotClosedAfterAPauseByAnAttemptDuringIt)
{
    SampleDialog dialog;
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    {
        const InputPause pause;
        dialog.Send(WM_CLOSE); // from the taskbar
    }
    // If the attempt were only put off, it would close the dialog here.
    PumpMessages();
    EXPECT_TRUE(dialog.Exists());
    dialog.Send(WM_CLOSE);
    PumpMessages();
    EXPECT_FALSE(dialog.Exists());
}

TEST(Dialog, ReleasesTheMouseOfOtherWindows)
{
    CWnd main;
    ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 700, 500}}));
    CWnd greedy;
    ASSERT_TRUE(greedy.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}}));
    SetActiveWindow(main);
    // With the capture left there, clicks on the dialog would go to the greedy window.
    SetCapture(greedy);
    SampleDialog dialog;
    dialog.whenShown = [](SampleDialog& shown) {
        EXPECT_EQ(GetCapture(), nullptr);
        shown.EndDialog(IDOK);
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
}

TEST(Dialog, KeysMoveTheFocusAndClose)
{
    SampleDialog dialog;
    dialog.whenShown = [](SampleDialog& shown) {
        // Posted, because the dialog's loop handles Tab and Escape before a control gets them. A
        // sent message would bypass the loop.
        PostMessageW(shown.Item(IDC_NAME), WM_KEYDOWN, VK_TAB, 0);
        shown.Post([&shown] {
            EXPECT_EQ(GetFocus(), shown.Item(IDC_COUNT));
            PostMessageW(GetFocus(), WM_KEYDOWN, VK_ESCAPE, 0);
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

// Can be a page within another window or a dialog of its own. The result 42 differs from IDOK and
// IDCANCEL, so the test knows that this button has ended it.
class PageDialog : public CDialog
{
public:
    PageDialog() : CDialog(IDD_PAGE) { OnCommand(IDC_PRESS, &PageDialog::Press); }
    int pressed = 0;

private:
    void Press()
    {
        ++pressed;
        EndDialog(42);
    }
};

TEST(Dialog, PageRunsAsChildAndModally)
{
    CWnd owner;
    ASSERT_TRUE(owner.Create(
        {.text = "Owner", .style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 700, 500}}));
    PageDialog page;
    ASSERT_TRUE(page.Create(owner));
    EXPECT_EQ(GetParent(page), HWND(owner));
    SendMessageW(page, WM_COMMAND, IDOK, 0); // Enter doesn't close a page
    EXPECT_TRUE(page.Exists());
    // The same object is opened again below, so its child window has to go first.
    page.Destroy();

    // DoModal blocks, so a timer presses the button. It stops itself first, or it would fire again
    // every 50 ms. By then the page is the active window.
    SetTimer(owner, 1, 50, [](HWND window, UINT, UINT_PTR id, DWORD) {
        KillTimer(window, id);
        const HWND modal = GetActiveWindow();
        SendMessageW(GetDlgItem(modal, IDC_PRESS), BM_CLICK, 0, 0);
    });
    EXPECT_EQ(page.DoModal(), 42);
}

TEST(Dialog, SurvivesKeysForARemovedPage)
{
    SampleDialog dialog;
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    // In each round the page is out of use in one way only: first hidden but enabled, then visible
    // but disabled.
    for (const bool isHidden : {true, false}) {
        PageDialog page;
        ASSERT_TRUE(page.Create(dialog));
        page.Show(!isHidden);
        page.Enable(isHidden);
        PostMessageW(page.Item(IDC_PRESS), WM_CHAR, '7', 1);
        PostMessageW(page.Item(IDC_PRESS), WM_SYSCHAR, '7', 1);
        PumpMessages(); // must return
        EXPECT_TRUE(page.Exists());
    }
}

TEST(Resources, TextsAreUtf8)
{
    EXPECT_EQ(LoadText(IDS_SAMPLE), "A text: 文字");
    EXPECT_EQ(LoadText(9999), "");
}

} // namespace
