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
        OnCommand(5, &Parent::First);
        OnCommand(5, &Parent::Second);
        OnMessage(WM_CLOSE, &Parent::DeleteSelf);
    }
    int first = 0, second = 0;

private:
    void First() { ++first; }
    void Second() { ++second; }
    void DeleteSelf() { delete this; }
};

TEST(Wnd, LaterHandlerTakesThePlaceOfAnEarlierOne)
{
    Parent parent;
    ASSERT_TRUE(parent.Create({.style = WS_OVERLAPPEDWINDOW, .rect = {0, 0, 200, 100}}));
    CButton button;
    ASSERT_TRUE(button.Create(
        {.className = L"BUTTON", .text = "Press", .rect = {0, 0, 80, 20}, .parent = parent, .id = 5}));
    button.Send(BM_CLICK);
    EXPECT_EQ(parent.first, 0);
    EXPECT_EQ(parent.second, 1);
    parent.Send(WM_COMMAND, MAKEWPARAM(5, 1)); // an accelerator
    EXPECT_EQ(parent.second, 2);
}

TEST(Wnd, HandlerMayDeleteTheWindow)
{
    auto* const window = new Parent;
    ASSERT_TRUE(window->Create({.style = WS_OVERLAPPEDWINDOW}));
    const HWND handle = *window;
    SendMessageW(handle, WM_CLOSE, 0, 0);
    EXPECT_FALSE(IsWindow(handle));
    EXPECT_EQ(CWnd::FromHandle(handle), nullptr);
}

class Painter : public CWnd
{
public:
    Painter() { OnMessage(WM_PAINT, &Painter::Paint); }

private:
    void Paint()
    {
        const CPaintDC dc(*this);
        dc.FillSolidRect(ClientRect(), RGB(10, 20, 30));
        dc.FillSolidRect({40, 40, 60, 60}, RGB(200, 100, 50));
    }
};

TEST(Wnd, PaintsOnlyThePartThatNeedsIt)
{
    Painter window;
    ASSERT_TRUE(window.Create(
        {.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = {50, 50, 250, 250}}));
    HandleMessages();
    const CRect part(30, 30, 50, 50);
    InvalidateRect(window, &part, FALSE);
    HandleMessages();
    const CClientDC dc(window);
    EXPECT_EQ(GetPixel(dc, 45, 45), RGB(200, 100, 50));
    EXPECT_EQ(GetPixel(dc, 55, 55), RGB(200, 100, 50));
    EXPECT_EQ(GetPixel(dc, 100, 100), RGB(10, 20, 30));
}

} // namespace
