#include "skin/skindialog.h"

#include <gtest/gtest.h>

#include "framework/thread.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

class SampleDialog : public SkinDialog
{
public:
    using SkinDialog::SkinDialog;

    int cancelled = 0;
    std::function<void(SampleDialog&)> whenShown;

private:
    bool OnInitDialog() override
    {
        SkinDialog::OnInitDialog();
        if (whenShown) Post([this] { whenShown(*this); });
        return true;
    }
    void OnCancel() override { ++cancelled; }
};

CPoint CaptionButton(const SampleDialog& dialog, int fromRight)
{
    const CRect caption = dialog.CaptionRect();
    return {int(caption.right) - dialog.Scale(17 + 24 * fromRight), int(caption.Center().y)};
}

std::vector<COLORREF> ShownPixels(HWND control)
{
    PumpMessages();
    CRect rect;
    GetClientRect(control, &rect);
    const CClientDC dc(control);
    const CMemoryDC copy(dc, rect.Size());
    BitBlt(copy, 0, 0, rect.right, rect.bottom, dc, 0, 0, SRCCOPY);
    std::vector<COLORREF> pixels;
    for (int y = 0; y < rect.bottom; ++y)
        for (int x = 0; x < rect.right; ++x) pixels.push_back(GetPixel(copy, x, y));
    return pixels;
}

template<class Host>
class SkinDialogs : public testing::Test
{
protected:
    Host host;
};
using Hosts = testing::Types<EditorHost, RecorderHost>;
TYPED_TEST_SUITE(SkinDialogs, Hosts);

// If a screen is larger than the primary one, Windows makes a maximised dialog too large.
TYPED_TEST(SkinDialogs, MaximizedStaysOnItsScreen)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    ShowWindow(dialog, SW_MAXIMIZE);
    const CRect whole = dialog.WindowRect();
    dialog.Move(CRect(whole.TopLeft(), CSize(whole.Width() + 640, whole.Height() + 360)));
    EXPECT_TRUE(dialog.WindowRect() == whole);
}

TYPED_TEST(SkinDialogs, LayOutAgainOnAScreenOfAnotherScale)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    CWnd* const close = CWnd::FromHandle(ChildWindowFromPoint(dialog, CaptionButton(dialog, 0)));
    ASSERT_TRUE(close && close != &dialog);
    const CRect place = close->RectInParent(), suggested = dialog.WindowRect();
    close->Move(place.Moved(-50, 20)); // Windows may also move it
    dialog.Send(WM_DPICHANGED, MAKEWPARAM(96, 96), LPARAM(&suggested));
    EXPECT_TRUE(close->RectInParent() == place);
}

TYPED_TEST(SkinDialogs, CaptionButtonsWork)
{
    SampleDialog dialog(IDD_BUTTONS);
    dialog.whenShown = [this](SampleDialog& shown) {
        SetFocus(shown.Item(IDC_NAME));
        Click(shown, CaptionButton(shown, 1));
        EXPECT_EQ(this->host.helpShown, 1);
        EXPECT_EQ(GetFocus(), shown.Item(IDC_NAME));
        Click(shown, CaptionButton(shown, 2));
        EXPECT_TRUE(IsIconic(shown));
        ShowWindow(shown, SW_RESTORE);
        Click(shown, CaptionButton(shown, 0));
    };
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    EXPECT_EQ(dialog.cancelled, 0) << "the x does not ask OnCancel";
}

// While a window is dragged, Windows blocks the thread. So another thread moves the mouse.
void DragWindow(const CWnd& window, CPoint from, CPoint way)
{
    MoveMouse(window, from);
    CPoint end = from + way;
    ClientToScreen(window, &end);
    const CThread hand([=, thread = GetCurrentThreadId()](std::stop_token) {
        WaitUntil("the drag to begin", [=] {
            GUITHREADINFO info{sizeof info};
            return GetGUIThreadInfo(thread, &info) && info.flags & GUI_INMOVESIZE;
        });
        SetCursorPos(end.x, end.y);
        mouse_event(MOUSEEVENTF_LEFTUP, 0, 0, 0, 0);
    });
    PressMouse();
}

TYPED_TEST(SkinDialogs, MoveWithTheCaptionBand)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    const CPoint before = dialog.WindowRect().TopLeft(), way(40, 30);
    DragWindow(dialog, {60, 12}, way);
    EXPECT_EQ(dialog.WindowRect().TopLeft(), before + way);
    Drag(dialog, {60, 150}, CPoint(60, 150) + way);
    EXPECT_EQ(dialog.WindowRect().TopLeft(), before + way);
}

TYPED_TEST(SkinDialogs, TheFrameFollowsTheSize)
{
    SampleDialog dialog(IDD_BUTTONS);
    dialog.hideOnClose = true;
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    dialog.Move(CRect({100, 100}, {500, 300}));
    EXPECT_EQ(dialog.BottomBandRect().bottom, 300);
    Click(dialog, CaptionButton(dialog, 0));
    EXPECT_TRUE(dialog.Exists());
    EXPECT_FALSE(IsWindowVisible(dialog));
}

TYPED_TEST(SkinDialogs, TheFrameFollowsAlsoWhenTheDialogLaysItselfOut)
{
    struct Sized : SampleDialog
    {
        Sized() : SampleDialog(IDD_BUTTONS)
        {
            OnMessage(WM_SIZE, &Sized::OnSize);
            OnMessage(WM_SHOWWINDOW, &Sized::Ignore);
        }
        void OnSize() { size = ClientRect().Size(); }
        void Ignore() {}
        CSize size;
    } dialog;
    ASSERT_TRUE(dialog.Create());
    EXPECT_EQ(dialog.size.cx, dialog.ClientRect().Width()) << "the first size";
    dialog.Show();
    EXPECT_EQ(dialog.GetText(), dialog.title);
    dialog.Move(CRect({100, 100}, {500, 300}));
    EXPECT_EQ(dialog.size.cx, 500);
    ASSERT_NE(ChildWindowFromPoint(dialog, CaptionButton(dialog, 0)), HWND(dialog)) << "the x stays behind";
    Click(dialog, CaptionButton(dialog, 0));
    EXPECT_FALSE(dialog.Exists());
}

TYPED_TEST(SkinDialogs, AModalOneLocksTheWholeProgramWhichStillComesBackFromTheTaskBar)
{
    SampleDialog main(IDD_BUTTONS);
    ASSERT_TRUE(main.Create());
    main.Show();
    SampleDialog modeless(IDD_BUTTONS, main);
    ASSERT_TRUE(modeless.Create());
    modeless.Show();
    SampleDialog sibling(IDD_BUTTONS, main);
    ASSERT_TRUE(sibling.Create());
    sibling.Show();
    SampleDialog modal(IDD_BUTTONS, modeless);
    modal.whenShown = [&](SampleDialog& shown) {
        EXPECT_FALSE(IsWindowEnabled(main) || IsWindowEnabled(modeless) || IsWindowEnabled(sibling));
        Click(shown, CaptionButton(shown, 2));
        EXPECT_TRUE(IsIconic(main));
        main.Send(WM_SYSCOMMAND, SC_RESTORE);
        PumpMessages();
        EXPECT_FALSE(IsIconic(main));
        EXPECT_TRUE(IsWindowVisible(shown));
        EXPECT_FALSE(IsWindowEnabled(main));
        shown.EndDialog(IDOK);
    };
    modal.DoModal();
    EXPECT_TRUE(IsWindowEnabled(main) && IsWindowEnabled(modeless) && IsWindowEnabled(sibling));
}

// Windows hides the other windows of a minimised program until it comes back.
TYPED_TEST(SkinDialogs, AModalOneOfAMinimizedProgramAlsoLocksItsHiddenWindows)
{
    SampleDialog main(IDD_BUTTONS);
    ASSERT_TRUE(main.Create());
    main.Show();
    SampleDialog modeless(IDD_BUTTONS, main);
    ASSERT_TRUE(modeless.Create());
    modeless.Show();
    main.Send(WM_SYSCOMMAND, SC_MINIMIZE);
    ASSERT_FALSE(IsWindowVisible(modeless));
    SampleDialog modal(IDD_BUTTONS, main);
    modal.whenShown = [&](SampleDialog& shown) {
        main.Send(WM_SYSCOMMAND, SC_RESTORE);
        PumpMessages();
        EXPECT_TRUE(IsWindowVisible(modeless));
        EXPECT_FALSE(IsWindowEnabled(main) || IsWindowEnabled(modeless));
        shown.EndDialog(IDOK);
    };
    modal.DoModal();
    EXPECT_TRUE(IsWindowEnabled(main) && IsWindowEnabled(modeless));
}

TYPED_TEST(SkinDialogs, CutTextsAndLabelsOnTheBandsAreFaults)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    for (const int id : {IDC_PUSH, IDC_CHECK}) {
        CWnd& button = *CWnd::FromHandle(dialog.Item(id));
        const CRect place = button.RectInParent();
        const CClientDC dc(button);
        const SelectGuard font(dc, button.GetFont());
        button.SetText("Properties");
        button.Move(CRect(place.TopLeft(), CSize(dc.TextSize("Properties").cx + 8, place.Height())));
        EXPECT_TRUE(LayoutFaults(dialog).ends_with("does not show its whole text\n")) << id;
        button.Move(place);
    }
    CWnd label;
    ASSERT_TRUE(label.Create({.className = L"Static", .parent = dialog}));
    for (const CRect band : {dialog.CaptionRect(), dialog.BottomBandRect()}) {
        label.Move(CRect({4, int(band.top) + 4}, {20, 12}));
        EXPECT_TRUE(LayoutFaults(dialog).ends_with("lies on a band of the frame\n"));
    }
}

TYPED_TEST(SkinDialogs, WindowsOwnControlsAreDarkToo)
{
    SampleDialog dialog(IDD_STOCK_CONTROLS);
    ASSERT_TRUE(dialog.Create());
    CTabCtrl tabs;
    tabs.Subclass(dialog.Item(IDC_STOCK_TABS));
    for (const char* name : {"Basic", "Sound", "Keys"}) tabs.Add(name);
    SendMessageW(dialog.Item(IDC_STOCK_PROGRESS), PBM_SETPOS, 40, 0);
    SendMessageW(dialog.Item(IDC_STOCK_HOT_KEY), HKM_SETHOTKEY, MAKEWORD('R', HOTKEYF_CONTROL), 0);
    dialog.SetItemText(IDC_NAME, "Disabled");
    dialog.Show();
    this->host.TakePicture(dialog, "stockcontrols");
    for (int id = IDC_STOCK_TABS; id <= IDC_STOCK_HOT_KEY; ++id) {
        CRect rect;
        GetClientRect(dialog.Item(id), &rect);
        const CClientDC dc(dialog.Item(id));
        int light = 0, black = 0;
        for (int y = 0; y < rect.bottom; ++y)
            for (int x = 0; x < rect.right; ++x) {
                const int blue = GetBValue(GetPixel(dc, x, y));
                light += blue > 190;
                black += blue < 20;
            }
        EXPECT_LT(light + black * 20, rect.right * rect.bottom / 4) << id;
        EXPECT_TRUE(light > 0 || id == IDC_STOCK_PROGRESS) << id << " shows nothing";
    }
}

TYPED_TEST(SkinDialogs, DisabledControlsKeepTheSkin)
{
    SampleDialog dialog(IDD_STOCK_CONTROLS);
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    // Windows would use its own grey for these controls, and add a white shadow to the label.
    const SkinLook& look = this->host.Look();
    for (const int id : {IDC_STOCK_LABEL, IDC_NAME}) {
        dialog.SetItemText(id, "\u2588\u2588"); // full blocks
        const std::vector<COLORREF> pixels = ShownPixels(dialog.Item(id));
        EXPECT_GT(std::ranges::count(pixels, look.disabledTextColor), 20) << id;
        EXPECT_EQ(std::ranges::count(pixels, RGB(255, 255, 255)), 0) << id;
    }
    // After these messages, Windows draws its own frame. To remove it, the parent must paint again.
    for (const UINT message : {WM_ENABLE, WM_SETFONT, WM_UPDATEUISTATE}) {
        PumpMessages();
        SendMessageW(dialog.Item(IDC_STOCK_GROUP), message, 0, 0);
        EXPECT_TRUE(GetUpdateRect(dialog, nullptr, FALSE)) << message;
    }
}

TYPED_TEST(SkinDialogs, AMaximisedOneSparesTheTaskBar)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    CRect work;
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &work, 0);
    // Windows suggests this size on a screen with a task bar.
    MINMAXINFO limits{.ptMaxSize = {work.Width(), work.Height() + 40}};
    dialog.Send(WM_GETMINMAXINFO, 0, LPARAM(&limits));
    EXPECT_TRUE(CRect(CPoint(limits.ptMaxPosition), CSize(limits.ptMaxSize.x, limits.ptMaxSize.y)) == work);
}

TYPED_TEST(SkinDialogs, ControlsFitTheFrame)
{
    for (const int height : {60, 40}) {
        SampleDialog dialog(IDD_BUTTONS);
        dialog.bottomBandHeight = height;
        ASSERT_TRUE(dialog.Create());
        dialog.Show();
        this->host.TakePicture(dialog, "skindialog");
        EXPECT_EQ(LayoutFaults(dialog), "");
        const CRect band = dialog.BottomBandRect();
        EXPECT_EQ(band.Height(), dialog.Scale(height));
        CRect ok;
        GetWindowRect(dialog.Item(IDOK), &ok);
        EXPECT_NEAR(ok.Center().y - dialog.WindowRect().top, band.Center().y, 1);
    }
}

TYPED_TEST(SkinDialogs, ATitleIsTheWindowsName)
{
    SampleDialog dialog(IDD_BUTTONS);
    ASSERT_TRUE(dialog.Create());
    EXPECT_EQ(dialog.title, this->host.Look().productName);
    dialog.title = "Schriften und Farben 字体";
    dialog.Show();
    EXPECT_EQ(dialog.GetText(), "Schriften und Farben 字体");
}

TYPED_TEST(SkinDialogs, APageIsOnlyItsBackground)
{
    SampleDialog page(IDD_TOOLTIP);
    page.noCaption = true;
    ASSERT_TRUE(page.Create());
    EXPECT_EQ(GetWindow(page, GW_CHILD), nullptr);
    const CRect client = page.ClientRect();
    const CClientDC screen(nullptr);
    CMemoryDC dc(screen, client.Size());
    page.Send(WM_PRINTCLIENT, WPARAM(HDC(dc)), PRF_CLIENT);
    for (const CPoint point : {CPoint(0, 0), client.Center(), client.BottomRight() - CPoint(1, 1)})
        EXPECT_EQ(GetPixel(dc, point.x, point.y), this->host.Look().dialogColor);
    CPoint corner(3, 3);
    ClientToScreen(page, &corner);
    EXPECT_EQ(page.Send(WM_NCHITTEST, 0, MAKELPARAM(corner.x, corner.y)), HTCLIENT);
}

} // namespace
