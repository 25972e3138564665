/*
 * Paints a group box as five filled strips, with a gap in the top line for the title. The area
 * inside the frame is left alone, so whatever changes the title or the state must also have the
 * parent repaint the place.
 */
#include "skin/controls/groupbox.h"

#include "skin/skinhost.h"

GroupBox::GroupBox()
{
    OnMessage(WM_PAINT, &GroupBox::OnPaint);
    OnMessage(WM_ERASEBKGND, &GroupBox::OnErase);
    for (const UINT message : {WM_SETTEXT, WM_SETFONT, WM_ENABLE, WM_UPDATEUISTATE})
        OnMessage(message, &GroupBox::OnChange);
}

// With WS_EX_TRANSPARENT, the parent also paints the area under the control.
void GroupBox::PreSubclassWindow()
{
    SetWindowLongPtrW(*this, GWL_EXSTYLE, GetWindowLongPtrW(*this, GWL_EXSTYLE) | WS_EX_TRANSPARENT);
}

void GroupBox::OnPaint()
{
    const SkinLook& look = SkinHost::Get().Look();
    PAINTSTRUCT paint;
    const CDC dc(BeginPaint(*this, &paint));
    const SelectGuard font(dc, GetFont());
    const CString text = GetText();
    const CRect client = ClientRect();
    // An untitled box still gets a height here, so its top line lies Scale(4) or so below the
    // upper edge, about where a small title would put it.
    const CSize size = text.empty() ? CSize(0, Scale(8)) : dc.TextSize(text);
    const int line = std::max(1, Scale(1)), top = size.cy / 2, left = Scale(8), gap = Scale(4);
    // At scale 1, a title 50 wide in a box 200 wide ends at min(8 + 50 + 8, 192) = 66, and the
    // text gets 12 to 62. A longer title stops at 192 and is cut with an ellipsis.
    const int textEnd =
        text.empty() ? left : std::min(left + int(size.cx) + 2 * gap, int(client.right) - left);
    dc.FillSolidRect({0, top, text.empty() ? int(client.right) : left, top + line}, look.borderColor);
    dc.FillSolidRect({textEnd, top, int(client.right), top + line}, look.borderColor);
    dc.FillSolidRect({0, top, line, int(client.bottom)}, look.borderColor);
    dc.FillSolidRect({int(client.right) - line, top, int(client.right), int(client.bottom)},
                     look.borderColor);
    dc.FillSolidRect({0, int(client.bottom) - line, int(client.right), int(client.bottom)}, look.borderColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, IsWindowEnabled(*this) ? look.staticTextColor : look.disabledTextColor);
    dc.DrawText(text, {left + gap, 0, textEnd - gap, int(size.cy)}, DT_SINGLELINE | DT_END_ELLIPSIS);
    EndPaint(*this, &paint);
}

// After these messages, Windows draws its own frame without WM_PAINT.
LRESULT GroupBox::OnChange(WPARAM, LPARAM)
{
    // Windows must store the new text, font or state first, because the repaint reads them.
    const LRESULT result = Default();
    const CRect place = RectInParent();
    RedrawWindow(GetParent(*this), &place, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return result;
}
