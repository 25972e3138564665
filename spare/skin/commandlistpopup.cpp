#include "spare/skin/commandlistpopup.h"

#include "skin/painting/gradient.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int Side = 10, Top = 20, ButtonHeight = 30, Step = 40, Bottom = 50, Radius = 5;

}

CommandListPopup::CommandListPopup(HWND parent) : CDialog(SkinHost::Get().Look().commandListTemplate, parent)
{
    OnMessage(WM_PAINT, &CommandListPopup::OnPaint);
    OnMessage(WM_ERASEBKGND, &CommandListPopup::OnErase);
    OnMessage(WM_GETDLGCODE, &CommandListPopup::OnGetDlgCode);
    OnMessage(WM_SHOWWINDOW, &CommandListPopup::OnShowWindow);
    OnMessage(WM_KEYDOWN, &CommandListPopup::OnKeyDown);
    OnMessage(WM_MOUSEMOVE, &CommandListPopup::OnMouseMove);
    OnMessage(WM_LBUTTONDOWN, &CommandListPopup::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &CommandListPopup::OnLButtonUp);
}

bool CommandListPopup::OnInitDialog()
{
    marked = -1;
    const int height =
        entries.empty() ? Scale(Bottom) : ButtonRect(int(entries.size()) - 1).bottom + Scale(Bottom);
    Move(CRect(position, {ClientRect().Width(), height}));
    return true;
}

CRect CommandListPopup::ButtonRect(int index) const
{
    const int top = Scale(Top + index * Step);
    return {Scale(Side), top, int(ClientRect().right) - Scale(Side), top + Scale(ButtonHeight)};
}

int CommandListPopup::ButtonAt(CPoint point) const
{
    for (int i = 0; i < int(entries.size()); ++i)
        if (ButtonRect(i).Contains(point)) return i;
    return -1;
}

void CommandListPopup::Mark(int index)
{
    if (std::exchange(marked, index) != index) Invalidate();
}

void CommandListPopup::Choose(int index)
{
    SendToTarget(entries[index].command);
    EndDialog(IDOK);
}

// Captures the mouse to detect clicks outside the window.
LRESULT CommandListPopup::OnShowWindow(WPARAM wParam, LPARAM)
{
    if (wParam) SetCapture(*this);
    GetCursorPos(&mouse);
    ScreenToClient(*this, &mouse);
    return Default();
}

LRESULT CommandListPopup::OnKeyDown(WPARAM wParam, LPARAM)
{
    const int count = int(entries.size());
    if (wParam == VK_DOWN && count) Mark((marked + 1) % count);
    if (wParam == VK_UP && count) Mark((std::max(marked, 0) + count - 1) % count);
    if (wParam == VK_SPACE && marked >= 0) Choose(marked);
    return 0;
}

// Windows also sends this message when the mouse rests. Then the selection by the arrow keys must not change.
void CommandListPopup::OnMouseMove(UINT, CPoint point)
{
    if (!(std::exchange(mouse, point) == point)) Mark(ButtonAt(point));
}

void CommandListPopup::OnLButtonDown(UINT, CPoint point)
{
    if (!ClientRect().Contains(point)) EndDialog(IDCANCEL);
}

void CommandListPopup::OnLButtonUp(UINT, CPoint point)
{
    if (const int index = ButtonAt(point); index >= 0) Choose(index);
}

void CommandListPopup::OnPaint()
{
    const SkinLook& look = SkinHost::Get().Look();
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    FillGradient(dc, client, look.caption);
    dc.FrameRect(client, look.borderColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.buttonTextColor);
    for (int i = 0; i < int(entries.size()); ++i) {
        const CRect rect = ButtonRect(i);
        {
            SmoothGraphics graphics(dc, rect);
            graphics.FillRoundRect(rect, Scale(Radius), i == marked ? look.activeButton : look.button);
            graphics.DrawRoundRect(rect, Scale(Radius), i == marked ? look.accentColor : look.buttonEdgeColor,
                                   Scale(1));
        }
        dc.DrawText(entries[i].text, rect.Shrunk(Scale(Radius), 0),
                    DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    }
}
