/*
 * Checks how a window object passes messages to its handlers: which handler wins, what happens
 * when a handler deletes the object, and what is dropped once the window closes or is being
 * destroyed. It also covers partial painting and the default font. Posted calls and paint messages
 * run only when HandleMessages is called, so the tests call it before they look at the results.
 */
#include "framework/wnd.h"

#include <gtest/gtest.h>

#include "framework/controls.h"
#include "tests/support/picture.h"

namespace {

class Parent : public CWnd
{
public:
    Parent()
    {
        // Both handlers are registered for the same id on purpose: the second has to take the
        // place of the first, not run after it.
        OnCommand(5, &Parent::First);
        OnCommand(5, &Parent::Second);
        OnMessage(WM_CLOSE, &Parent::DeleteSelf);
    }
    int first = 0, second = 0;

private:
    void First() { ++first; }
    void Second() { ++second; }
    // Only for windows made with new. After this call, the code that dispatched the message must
    // not touch the object any more.
    void DeleteSelf() { delete this; }
};

TEST(Wnd, LaterHandlerReplacesAnEarlierOne)
{
    Parent parent;
    ASSERT_TRUE(parent.Create({.style = WS_OVERLAPPEDWINDOW, .rect = {0, 0, 200, 100}}));
    CButton button;
    ASSERT_TRUE(button.Create(
        {.className = L"BUTTON", .text = "Press", .rect = {0, 0, 80, 20}, .parent = parent, .id = 5}));
    // The button answers by sending WM_COMMAND to its parent, which leads to the handler of id 5.
    button.Send(BM_CLICK);
    EXPECT_EQ(parent.first, 0);
    EXPECT_EQ(parent.second, 1);
    parent.Send(WM_COMMAND, MAKEWPARAM(5, 1)); // like an accelerator key
    EXPECT_EQ(parent.second, 2);
}

TEST(Wnd, HandlerMayDeleteTheWindow)
{
    auto* const window = new Parent;
    ASSERT_TRUE(window->Create({.style = WS_OVERLAPPEDWINDOW}));
    // Copied now, as the object no longer exists after WM_CLOSE.
    const HWND handle = *window;
    SendMessageW(handle, WM_CLOSE, 0, 0);
    EXPECT_FALSE(IsWindow(handle));
    EXPECT_EQ(CWnd::FromHandle(handle), nullptr);
}

TEST(Wnd, DropsPostedCallsWhenItCloses)
{
    CWnd window;
    std::vector<int> calls;
    ASSERT_TRUE(window.Create({.style = WS_OVERLAPPEDWINDOW}));
    window.Post([&] { calls.push_back(1); });
    // Drops the first call, which is still queued. The second is posted without a window and is
    // dropped too. Neither may turn up in the window that the same object creates next.
    window.Destroy();
    window.Post([&] { calls.push_back(2); });
    ASSERT_TRUE(window.Create({.style = WS_OVERLAPPEDWINDOW}));
    window.Post([&] { calls.push_back(3); });
    HandleMessages();
    EXPECT_EQ(calls, std::vector{3});
}

// While it is destroyed, it still gets notifications: from a list about each deleted row, and from an edit
// box that loses the focus.
class Listener : public CWnd
{
public:
    // The counter belongs to the test, so it can still be read after the window is gone. The row
    // and the focus set up here are what causes notifications during destruction.
    explicit Listener(int& heard) : heard(heard)
    {
        OnNotify(1, LVN_DELETEITEM, &Listener::Hear);
        OnNotify(1, LVN_DELETEALLITEMS, &Listener::Hear);
        OnControl(2, EN_KILLFOCUS, &Listener::Hear);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 200, 100}});
        list.Create({.className = WC_LISTVIEWW, .style = WS_CHILD | LVS_REPORT, .parent = *this, .id = 1});
        list.AddRow({"a row"});
        edit.Create({.className = L"EDIT", .rect = {0, 0, 50, 20}, .parent = *this, .id = 2});
        SetFocus(edit);
    }

private:
    void Hear() { ++heard; }
    int& heard;
    CListCtrl list;
    CWnd edit;
};

TEST(Wnd, IgnoresNotificationsWhileItIsDestroyed)
{
    int heard = 0;
    {
        const Listener window(heard);
        EXPECT_EQ(heard, 0);
    }
    // The members and the derived part of the object are destroyed before the base class, so a
    // handler called that late would use an object that no longer exists.
    EXPECT_EQ(heard, 0);
}

class Painter : public CWnd
{
public:
    Painter() { OnMessage(WM_PAINT, &Painter::Paint); }

private:
    void Paint()
    {
        // Painting is clipped to the invalid part, so the handler can always draw everything.
        const CPaintDC dc(*this);
        dc.FillSolidRect(ClientRect(), RGB(10, 20, 30));
        dc.FillSolidRect({40, 40, 60, 60}, RGB(200, 100, 50));
    }
};

TEST(Wnd, PaintsOnlyThePartThatNeedsIt)
{
    Painter window;
    // Topmost, so that no other window covers the pixels that are read below.
    ASSERT_TRUE(window.Create(
        {.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = {50, 50, 250, 250}}));
    HandleMessages();
    // Overlaps the square from 40 to 60 only partly: (45, 45) is painted again, while (55, 55) and
    // (100, 100) must keep what the first painting left.
    const CRect part(30, 30, 50, 50);
    InvalidateRect(window, &part, FALSE);
    HandleMessages();
    const CClientDC dc(window);
    EXPECT_EQ(GetPixel(dc, 45, 45), RGB(200, 100, 50));
    EXPECT_EQ(GetPixel(dc, 55, 55), RGB(200, 100, 50));
    EXPECT_EQ(GetPixel(dc, 100, 100), RGB(10, 20, 30));
}

} // namespace

TEST(Wnd, APlainOneHasAFontAndItsChildrenInheritIt)
{
    CWnd window, child;
    ASSERT_TRUE(window.Create({.style = WS_POPUP}));
    ASSERT_TRUE(child.Create({.className = L"Static", .parent = window}));
    // Neither window was given a font. If the child had none, the name would stay empty and the
    // comparison would fail.
    LOGFONTW font{};
    GetObjectW(child.GetFont(), sizeof font, &font);
    EXPECT_STREQ(font.lfFaceName, L"Segoe UI");
}
