/*
 * Paints a picture button and runs its mouse and keyboard behaviour on top of FlatButton. Messages
 * reach WindowProc first, which opens and closes the tooltip and handles arrow keys and focus,
 * then passes the rest on. Create clears takesFocus, and this flag also marks a button as part of
 * a tool bar for ButtonsOf and WindowProc. Paint lays down the surface first, then the arrow, the
 * picture and the label. Sizes are kept in pixels at 100% and scaled where they are used.
 */
#include "skin/controls/toolbutton.h"

#include "skin/painting/picture.h"
#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int Radius = 4, Margin = 10, Gap = 6, LabelHeight = 18, ArrowWidth = 14;
constexpr int TipMilliseconds = 2000;

// The high bit of the key state means "pressed", which makes the signed result negative.
bool IsDown(int key)
{
    return GetKeyState(key) < 0;
}

// The order is that of the child windows, so it also decides where the arrow keys go. Children
// without a ToolButton object fail the cast and are left out.
std::vector<ToolButton*> ButtonsOf(HWND bar)
{
    std::vector<ToolButton*> buttons;
    for (HWND child = GetWindow(bar, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (const auto button = dynamic_cast<ToolButton*>(CWnd::FromHandle(child));
            button && !button->takesFocus)
            buttons.push_back(button);
    return buttons;
}

// Moves the focus within a tool bar. From then on, Tab comes back to that button.
void MoveAlongBar(ToolButton& from, int step)
{
    std::vector<ToolButton*> buttons = ButtonsOf(GetParent(from));
    // The button itself stays in the list even if it is hidden or disabled. Otherwise the search
    // for its position would find nothing.
    std::erase_if(buttons, [&](ToolButton* button) {
        return button != &from && (!IsWindowVisible(*button) || !IsWindowEnabled(*button));
    });
    const int count = int(buttons.size()), own = int(std::ranges::find(buttons, &from) - buttons.begin());
    // Adding count keeps the sum from going negative, so the ends wrap around: with 5 buttons, one
    // step back from 0 gives (0 - 1 + 5) % 5 = 4.
    ToolButton& next = *buttons[(own + step + count) % count];
    // Remove first, then add. If no other button can be reached, both are the same one, and it
    // must keep its tab stop.
    from.ChangeStyle(WS_TABSTOP, 0);
    next.ChangeStyle(0, WS_TABSTOP);
    SetFocus(next);
}

} // namespace

// Tab goes to one button of each tool bar, and the arrow keys to the others.
bool ToolButton::Create(HWND parent, int command, const CString& label)
{
    takesFocus = false;
    // This must be asked before the window exists, or the button would count itself. Just the
    // first one starts as a tab stop.
    const bool isFirst = ButtonsOf(parent).empty();
    return CWnd::Create({.className = L"BUTTON",
                         .text = label,
                         .style = WS_CHILD | WS_VISIBLE | (isFirst ? WS_TABSTOP : 0u),
                         .parent = parent,
                         .id = command});
}

void ToolButton::LoadPicture(int pictureId, int size)
{
    SetPicture(LoadImageFromResource(pictureId), size);
}

void ToolButton::SetPicture(ImagePtr newPicture, int size)
{
    picture = std::move(newPicture);
    // The size stays unscaled, because measuring and painting scale it themselves.
    pictureSize = size;
    Invalidate();
}

void ToolButton::SetChosen(bool newChosen)
{
    if (std::exchange(chosen, newChosen) != newChosen) Invalidate();
}

int ToolButton::LabelWidth() const
{
    const CClientDC dc(*this);
    // A new device context has the system's default font, which would give a different width.
    const SelectGuard font(dc, GetFont());
    return dc.TextSize(GetText()).cx;
}

int ToolButton::WidthWithLabel() const
{
    // The text is measured in real pixels, so only the rest is scaled. At 100%, a picture of 16
    // with an arrow adds 20 + 16 + 6 + 14 = 56 to the label.
    return LabelWidth() +
           Scale(2 * Margin + (picture ? pictureSize + Gap : 0) + (dropArrow ? ArrowWidth : 0));
}

bool ToolButton::ShowsWholeText() const
{
    // Paint lets a label beside the picture run up to the right edge or the arrow, so the right
    // margin isn't needed.
    const int needed = labelPlace == Beside ? WidthWithLabel() - Scale(Margin) : LabelWidth();
    return labelPlace == NoLabel || needed <= ClientRect().Width();
}

CPoint ToolButton::DropPoint() const
{
    const CRect rect = WindowRect();
    return {int(rect.left), int(rect.bottom) + 1};
}

LRESULT ToolButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    const bool isInBar = !takesFocus;
    // The test comes before the base class sees the message, so the tip opens when the mouse
    // enters and not at each further move.
    if (message == WM_MOUSEMOVE && !IsHovered()) ShowTip();
    if (message == WM_MOUSELEAVE || message == WM_LBUTTONDOWN) popup.reset();
    // Without this flag, a dialog would use the arrow keys itself to go to another control.
    if (isInBar && message == WM_GETDLGCODE)
        return FlatButton::WindowProc(message, wParam, lParam) | DLGC_WANTARROWS;
    // The codes of Left, Up, Right and Down follow each other, so this range is exactly the four
    // arrow keys.
    if (isInBar && message == WM_KEYDOWN && wParam >= VK_LEFT && wParam <= VK_DOWN) {
        MoveAlongBar(*this, wParam == VK_LEFT || wParam == VK_UP ? -1 : 1);
        return 0;
    }
    // Windows also sets the focus to the first tab stop when the program becomes active. Then the space bar
    // would press this button instead of starting the playback.
    if (isInBar && message == WM_SETFOCUS && !IsDown(VK_TAB) && !IsDown(VK_LEFT) && !IsDown(VK_RIGHT) &&
        !IsDown(VK_UP) && !IsDown(VK_DOWN)) {
        // MoveAlongBar gets past this because its arrow key is still down when the focus arrives.
        SetFocus(GetParent(*this));
        return 0;
    }
    return FlatButton::WindowProc(message, wParam, lParam);
}

void ToolButton::ShowTip()
{
    if (tip.empty() || !popup.emplace(GetAncestor(*this, GA_ROOT)).Create()) return;
    popup->SetTipText(tip);
    popup->ShowFor(WindowRect(), TipMilliseconds);
}

void ToolButton::Paint(const CDC& dc, const CRect& rect, UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const bool grey = state & ODS_DISABLED;
    const COLORREF color = grey ? look.disabledTextColor : glyphPenColor;
    PaintPlate(dc, rect, state);
    // The contents of a pressed button move down a little, while its surface stays in place.
    CRect place = state & ODS_SELECTED ? rect.Moved(0, Scale(1)) : rect;
    if (dropArrow) {
        place.right -= Scale(ArrowWidth);
        // The mark sits on the edge of the remaining place for a label beside the picture, and
        // further right otherwise: in a button 100 wide, at 86 or at 90.
        const int middle = place.right + Scale(labelPlace == Beside ? 0 : ArrowWidth / 3);
        DrawChevron(dc, CPoint(middle, place.Center().y), Pointing::Down, Scale(3), color);
    }
    const int size = picture ? Scale(pictureSize) : 0;
    // This centres the picture. The label places below change just the coordinates that differ.
    CPoint corner = place.Center() - CPoint(size / 2, size / 2);
    UINT format = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;
    if (labelPlace == Beside) {
        corner.x = place.left + Scale(Margin);
        place.left = corner.x + (picture ? size + Scale(Gap) : 0);
    } else if (labelPlace == Below) {
        // The picture moves up to make room for the label. A picture of 48 at 100% gives 18 + 8 =
        // 26, so it moves up by 13 - 1 = 12.
        const int height = Scale(LabelHeight) + size / 6;
        corner.y -= height / 2 - Scale(1);
        place.top = corner.y + size;
        place.bottom = place.top + height;
        format |= DT_CENTER;
    }
    if (picture) PaintPicture(dc, corner, grey);
    if (labelPlace == NoLabel) return;
    ::SetTextColor(dc, color);
    dc.DrawText(GetText(), place, format);
}

void ToolButton::PaintPlate(const CDC& dc, const CRect& rect, UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    // Disabled wins over pressed, and pressed over hovered.
    const int light = state & ODS_DISABLED ? 0 : state & ODS_SELECTED ? -10 : IsHovered() ? 22 : 0;
    const bool focused = state & ODS_FOCUS;
    if (!plate && !chosen && !light && !focused) return;
    // Without a plate of its own, the button shades the colour that is already behind it. This has
    // to be read before the picture covers the middle.
    const COLORREF ground = GetPixel(dc, rect.Center().x, rect.Center().y);
    const Gradient face = chosen ? look.checkedButton : plate.value_or(Gradient{ground, ground});
    SmoothGraphics graphics(dc, rect);
    graphics.FillRoundRect(rect, Scale(Radius), {Shade(face.top, light), Shade(face.bottom, light)});
    if (focused) graphics.DrawRoundRect(rect, Scale(Radius), look.accentColor, Scale(1));
}

void ToolButton::PaintPicture(const CDC& dc, CPoint corner, bool grey) const
{
    const CRect place(corner, CSize(Scale(pictureSize), Scale(pictureSize)));
    (grey ? DrawGreyPicture : DrawPicture)(dc, *picture, place);
}
