/*
 * Shows one line of text in a small window that hides itself by a timer. SetTipText fits the
 * window to the text, and ShowFor and ShowAt then use that size to find a place, so the text has
 * to be set first. The window lets the mouse through and paints its whole area itself.
 */
#include "skin/windows/tooltippopup.h"

#include "skin/skinhost.h"

namespace {

constexpr UINT_PTR HideTimer = 1;
constexpr int MarginX = 10, MarginY = 6;

} // namespace

TooltipPopup::TooltipPopup(HWND parent) : CDialog(SkinHost::Get().Look().tooltipTemplate, parent)
{
    const SkinLook& look = SkinHost::Get().Look();
    backColor = look.bottomBandColor;
    textColor = look.staticTextColor;
    OnMessage(WM_PAINT, &TooltipPopup::OnPaint);
    OnMessage(WM_ERASEBKGND, &TooltipPopup::OnErase);
    OnMessage(WM_MOUSEACTIVATE, &TooltipPopup::OnMouseActivate);
    OnMessage(WM_NCHITTEST, &TooltipPopup::OnHitTest);
    OnMessage(WM_TIMER, &TooltipPopup::HideTip);
}

void TooltipPopup::SetTipText(std::string_view tip)
{
    // The text is stored as the window text, from which OnPaint reads it again.
    SetText(tip);
    const CClientDC dc(*this);
    const SelectGuard font(dc, GetFont());
    const CSize size = dc.TextSize(tip);
    SetWindowPos(*this, nullptr, 0, 0, size.cx + 2 * Scale(MarginX), size.cy + 2 * Scale(MarginY),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Invalidate();
}

void TooltipPopup::SetTipColors(COLORREF back, COLORREF newText)
{
    backColor = back;
    textColor = newText;
    Invalidate();
}

void TooltipPopup::ShowAt(CPoint point, int milliseconds)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST), &monitor);
    const CSize size = WindowRect().Size();
    // Keeps one pixel free at the right and bottom edges. On a monitor that ends at 1920, a
    // tooltip of 200 starts at 1719 at most.
    const int left = std::min(point.x, monitor.rcMonitor.right - 1 - size.cx);
    const int top = std::min(point.y, monitor.rcMonitor.bottom - 1 - size.cy);
    // Must be checked before the next call makes the window visible, or the timer would never
    // start.
    if (!IsWindowVisible(*this)) SetTimer(*this, HideTimer, milliseconds, nullptr);
    SetWindowPos(*this, HWND_TOP, left, top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void TooltipPopup::ShowFor(const CRect& tool, int milliseconds)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromPoint(tool.Center(), MONITOR_DEFAULTTONEAREST), &monitor);
    // Includes the gap of one pixel to the tool. With a tooltip of 29, a tool from 1036 to 1060
    // and a monitor that ends at 1080, 1060 + 30 doesn't fit, so the tooltip starts at 1006.
    const int height = WindowRect().Height() + 1;
    const bool fitsBelow = tool.bottom + height < monitor.rcMonitor.bottom;
    ShowAt(CPoint(tool.left, fitsBelow ? tool.bottom + 1 : tool.top - height), milliseconds);
}

void TooltipPopup::HideTip()
{
    // Windows timers repeat until they are stopped. Stopping it also gives the next tooltip its
    // full time.
    KillTimer(*this, HideTimer);
    Show(false);
}

void TooltipPopup::OnPaint()
{
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    dc.FillSolidRect(client, backColor);
    dc.FrameRect(client, SkinHost::Get().Look().borderColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, textColor);
    dc.DrawText(GetText(), client, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
