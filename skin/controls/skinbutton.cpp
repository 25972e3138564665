/*
 * Draws and runs push buttons, check boxes and radio buttons, all as owner-drawn windows.
 * PreSubclassWindow reads the type from the window style and then replaces it, so this object
 * keeps the check and default states itself and answers the messages that ask for them. A click
 * ends in a BN_CLICKED, which comes back through OnNotified and changes the check of automatic
 * buttons. Painting starts in OnDrawItem, which passes the state flags through Paint to the
 * functions for the face, the mark and the text.
 */
#include "skin/controls/skinbutton.h"

#include "framework/wide.h"
#include "skin/painting/background.h"
#include "skin/painting/framepainter.h"
#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

// Sizes before scaling. MarkSize is also the size of the mark for a font height of 12.
constexpr int Radius = 3, MarkSize = 14, Gap = 6, ArrowWidth = 10;

// Returns whether the box or the circle is at the right, for a language that is written from right to left.
bool IsMirrored(const CWnd& button)
{
    return button.Style() & BS_RIGHTBUTTON;
}

} // namespace

SkinButton::SkinButton()
{
    const SkinLook& look = SkinHost::Get().Look();
    textColor = glyphPenColor = look.buttonTextColor;
    SetColors(look.button.bottom, look.pressedButton.top, look.activeButton.bottom, look.dialogColor);
    // Windows sends these two messages to the parent, which hands them back to the button.
    OnReflected(WM_DRAWITEM, &SkinButton::OnDrawItem);
    OnReflected(WM_COMMAND, &SkinButton::OnNotified);
    OnMessage(WM_ERASEBKGND, &SkinButton::OnErase);
    OnMessage(WM_GETDLGCODE, &SkinButton::OnGetDlgCode);
    OnMessage(WM_KEYDOWN, &SkinButton::OnKeyDown);
    OnMessage(WM_SETCURSOR, &SkinButton::OnSetCursor);
    OnMessage(WM_SETFOCUS, &SkinButton::OnSetFocus);
    OnMessage(WM_MOUSEMOVE, &SkinButton::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &SkinButton::OnMouseLeave);
    OnMessage(WM_LBUTTONDOWN, &SkinButton::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &SkinButton::OnLButtonUp);
    OnMessage(WM_LBUTTONDBLCLK, &SkinButton::OnDoubleClick);
    OnMessage(WM_CAPTURECHANGED, &SkinButton::OnCaptureChanged);
    OnMessage(BM_SETSTYLE, &SkinButton::OnSetStyle);
    OnMessage(BM_SETCHECK, &SkinButton::OnSetCheck);
    OnMessage(BM_GETCHECK, &SkinButton::OnGetCheck);
}

// Returns the previous colour, so that a caller can restore it. Inside the class this name hides
// the GDI function, which PaintText therefore calls with "::".
COLORREF SkinButton::SetTextColor(COLORREF color)
{
    Invalidate();
    return std::exchange(textColor, color);
}

void SkinButton::SetColors(COLORREF normalColor, COLORREF pressedColor, COLORREF hoverColor,
                           COLORREF disabledColor)
{
    // A gradient with two equal ends gives a flat surface.
    normal = {normalColor, normalColor};
    pressed = checkedFace = {pressedColor, pressedColor};
    hovered = {hoverColor, hoverColor};
    disabled = {disabledColor, disabledColor};
    Invalidate();
}

void SkinButton::SetGradient(const Gradient& rest, const Gradient& active)
{
    normal = rest;
    // The surface of a disabled button stays as it was.
    hovered = pressed = checkedFace = active;
    Invalidate();
}

// For Windows, every button is owner-drawn. So this object stores the type that the template contains.
void SkinButton::PreSubclassWindow()
{
    // The type has to be read before ChangeStyle below, because BS_OWNERDRAW takes the same bits.
    const DWORD type = Style() & BS_TYPEMASK;
    isDefault = type == BS_DEFPUSHBUTTON;
    buttonKind = type == BS_CHECKBOX || type == BS_AUTOCHECKBOX         ? CheckBox
                 : type == BS_RADIOBUTTON || type == BS_AUTORADIOBUTTON ? RadioButton
                                                                        : PushButton;
    // A dialog that is opened again uses the same object for the new window.
    checked = hover = held = false;
    // Buttons of the other types only notify their owner, which then sets the check itself.
    automatic = type == BS_AUTOCHECKBOX || type == BS_AUTORADIOBUTTON;
    pushLike = Style() & BS_PUSHLIKE;
    ChangeStyle(BS_TYPEMASK, BS_OWNERDRAW);
}

// All ways to press the button lead to this function before the owner is notified.
LRESULT SkinButton::OnNotified(WPARAM wParam, LPARAM)
{
    // A click on a radio button can only check it, while a check box changes to the opposite.
    if (HIWORD(wParam) == BN_CLICKED && automatic) Check(buttonKind == RadioButton || !checked);
    return 0;
}

LRESULT SkinButton::OnGetDlgCode(WPARAM, LPARAM)
{
    if (buttonKind == CheckBox) return DLGC_BUTTON;
    // DLGC_WANTARROWS brings the arrow keys to OnKeyDown instead of the dialog. DLGC_RADIOBUTTON
    // is also how Group recognises its members.
    if (buttonKind == RadioButton) return DLGC_BUTTON | DLGC_RADIOBUTTON | DLGC_WANTARROWS;
    return DLGC_BUTTON | (isDefault ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
}

// The dialog changes the default button when the focus moves.
LRESULT SkinButton::OnSetStyle(WPARAM wParam, LPARAM)
{
    // The style isn't passed on to Windows, since it would replace BS_OWNERDRAW and end the own
    // drawing.
    if (buttonKind == PushButton) isDefault = (wParam & BS_TYPEMASK) == BS_DEFPUSHBUTTON;
    Invalidate();
    return 0;
}

// Goes back to the nearest sibling with WS_GROUP, or to the first sibling, and collects the radio
// buttons from there up to the next WS_GROUP. With the siblings A, B, C and D, where A and C have
// the style, B gets A and B, and D gets C and D.
std::vector<HWND> SkinButton::Group() const
{
    const auto begins = [](HWND control) { return GetWindowLongPtrW(control, GWL_STYLE) & WS_GROUP; };
    HWND first = *this;
    while (!begins(first) && GetWindow(first, GW_HWNDPREV)) first = GetWindow(first, GW_HWNDPREV);
    std::vector<HWND> group;
    for (HWND next = first; next && (next == first || !begins(next)); next = GetWindow(next, GW_HWNDNEXT))
        if (SendMessageW(next, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON) group.push_back(next);
    return group;
}

LRESULT SkinButton::OnSetCheck(WPARAM wParam, LPARAM)
{
    // Values other than BST_UNCHECKED count as checked, including BST_INDETERMINATE.
    SetCheckQuiet(wParam != BST_UNCHECKED);
    // The messages sent below uncheck the others, so their handlers return here and the group
    // isn't walked again.
    if (buttonKind != RadioButton || !checked) return 0;
    for (const HWND other : Group())
        if (other != *this) {
            SendMessageW(other, BM_SETCHECK, BST_UNCHECKED, 0);
            SetWindowLongPtrW(other, GWL_STYLE, GetWindowLongPtrW(other, GWL_STYLE) & ~WS_TABSTOP);
        }
    ChangeStyle(0, WS_TABSTOP); // Tab moves to the selected button of the group
    return 0;
}

void SkinButton::SetCheckQuiet(bool check)
{
    // A push button ignores a request to be checked.
    checked = check && buttonKind != PushButton;
    Invalidate();
}

LRESULT SkinButton::OnKeyDown(WPARAM wParam, LPARAM)
{
    if (buttonKind == RadioButton && (wParam == VK_LEFT || wParam == VK_UP)) {
        GoToNeighbour(-1);
        return 0;
    }
    if (buttonKind == RadioButton && (wParam == VK_RIGHT || wParam == VK_DOWN)) {
        GoToNeighbour(1);
        return 0;
    }
    return Default();
}

// Moves the focus to the next usable radio button of the group and clicks it, so the owner is
// notified as after a mouse click.
void SkinButton::GoToNeighbour(int step)
{
    std::vector<HWND> group = Group();
    // The button itself is kept even if it is hidden or disabled. So the search below finds it,
    // and the count isn't zero.
    std::erase_if(group, [this](HWND other) {
        return other != *this && (!IsWindowVisible(other) || !IsWindowEnabled(other));
    });
    const int count = int(group.size()), own = int(std::ranges::find(group, HWND(*this)) - group.begin());
    // Adding the count keeps the number from becoming negative: with three buttons, a step of -1
    // from 0 gives (0 - 1 + 3) % 3 = 2. A step of 1 from 2 leads back to 0.
    const HWND next = group[(own + step + count) % count];
    SetFocus(next);
    SendMessageW(next, BM_CLICK, 0, 0);
}

LRESULT SkinButton::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(cursor);
    return TRUE;
}

void SkinButton::OnMouseMove(UINT, CPoint point)
{
    if (!hover) {
        TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
        // If the request for WM_MOUSELEAVE fails, hover stays false and the next move repeats it.
        hover = TrackMouseEvent(&track);
        Invalidate();
    }
    // While the button is held, it looks pressed only as long as the mouse is over it.
    if (held)
        Send(BM_SETSTATE, ClientRect().Contains(point));
    else
        Default();
}

void SkinButton::OnMouseLeave()
{
    hover = false;
    Invalidate();
}

// In a dialog without other controls, Windows would set the focus to a button that Tab skips.
void SkinButton::OnSetFocus()
{
    if (takesFocus || Style() & WS_TABSTOP)
        Default();
    else
        SetFocus(GetParent(*this));
}

void SkinButton::OnLButtonDown(UINT, CPoint)
{
    // The standard handling would take the keyboard focus. Without takesFocus, the press is
    // followed here with an own capture, and the focus stays where it is.
    if (takesFocus) {
        Default();
        return;
    }
    SetCapture(*this);
    held = true;
    Send(BM_SETSTATE, TRUE);
}

void SkinButton::OnLButtonUp(UINT, CPoint point)
{
    if (!held) {
        Default();
        return;
    }
    // This triggers OnCaptureChanged at once, which clears held and the pressed look. So the
    // button is already at rest when the owner handles the command, perhaps with a dialog. A
    // release outside the button sends nothing.
    ReleaseCapture();
    if (ClientRect().Contains(point))
        SendMessageW(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*this), BN_CLICKED),
                     LPARAM(HWND(*this)));
}

LRESULT SkinButton::OnCaptureChanged(WPARAM, LPARAM)
{
    // This also ends a press when another window takes the capture, and then no command is sent.
    if (!std::exchange(held, false)) return Default();
    Send(BM_SETSTATE, FALSE);
    return 0;
}

LRESULT SkinButton::OnDrawItem(WPARAM, LPARAM lParam)
{
    const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
    const CRect rect = item.rcItem;
    // The parts are drawn on top of each other in memory and copied in one step, so the button
    // doesn't flicker.
    const CMemoryDC dc(item.hDC, rect.Size());
    const SelectGuard font(dc, GetFont());
    DrawParentBackground(*this, dc);
    SetBkMode(dc, TRANSPARENT);
    UINT state = item.itemState;
    // Windows hides the focus mark until the user works with the keyboard.
    if (Send(WM_QUERYUISTATE) & UISF_HIDEFOCUS) state &= ~ODS_FOCUS;
    Paint(dc, rect, state);
    BitBlt(item.hDC, 0, 0, rect.Width(), rect.Height(), dc, 0, 0, SRCCOPY);
    return TRUE;
}

void SkinButton::Paint(const CDC& dc, const CRect& rect, UINT state) const
{
    if (HasFace()) {
        PaintFace(dc, rect, state);
        PaintText(dc, rect, state);
    } else {
        PaintMark(dc, rect, state);
        // Without the selected flag, the text beside a mark doesn't shift while the button is
        // pressed.
        PaintText(dc, rect, state & ~ODS_SELECTED);
    }
}

void SkinButton::PaintFace(const CDC& dc, const CRect& rect, UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const bool down = state & ODS_SELECTED, off = state & ODS_DISABLED, focused = state & ODS_FOCUS;
    // A quiet button at rest shows only its text or symbol on the background of the parent.
    if (quiet && !down && !checked && !hover && !focused) return;
    SmoothGraphics graphics(dc, rect);
    // The first state that applies wins. A checked button under the mouse, for example, keeps its
    // checked surface.
    graphics.FillRoundRect(rect, Scale(Radius),
                           off       ? disabled
                           : down    ? pressed
                           : checked ? checkedFace
                           : hover   ? hovered
                                     : normal);
    graphics.DrawRoundRect(rect, Scale(Radius), isDefault && !off ? look.accentColor : look.buttonEdgeColor,
                           Scale(1));
    // The focus ring is drawn last and twice as wide, so it covers the edge.
    if (focused) graphics.DrawRoundRect(rect, Scale(Radius), look.accentColor, Scale(2));
}

// Returns the size of the symbol, which grows with the font.
int SkinButton::MarkExtent(int height) const
{
    LOGFONTW font{};
    GetObjectW(GetFont(), sizeof font, &font);
    // The height in a LOGFONT can be negative, hence std::abs. At scale 1, a height of -12 gives
    // 14 and one of -24 gives 28, but never more than the height of the button.
    return std::min<int>(height, std::max<int>(Scale(MarkSize), std::abs(font.lfHeight) * MarkSize / 12));
}

// Draws the box of a check box or the circle of a radio button.
void SkinButton::PaintMark(const CDC& dc, const CRect& rect, UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const int size = MarkExtent(rect.Height()), top = rect.Center().y - size / 2;
    const CRect mark({int(IsMirrored(*this) ? rect.right - size : rect.left), top}, {size, size});
    // A radius of half the size turns the square into a circle.
    const int radius = buttonKind == RadioButton ? size / 2 : Scale(Radius);
    // Hides the gradient member of the same name in this function.
    const bool disabled = state & ODS_DISABLED;
    SmoothGraphics graphics(dc, mark);
    graphics.FillRoundRect(mark, radius,
                           checked && !disabled     ? look.checkedButton
                           : (state & ODS_SELECTED) ? look.pressedButton
                                                    : Gradient{look.bottomBandColor, look.bottomBandColor});
    graphics.DrawRoundRect(
        mark, radius, state & ODS_FOCUS || (hover && !disabled) ? look.accentColor : look.disabledTextColor,
        state & ODS_FOCUS ? Scale(2) : Scale(1));
    const COLORREF color = disabled ? look.disabledTextColor : look.buttonTextColor;
    // Maps fractions of the mark to pixels, so the tick grows with it. In a mark of size 14, x =
    // 0.5 is 7 pixels from its left edge.
    const auto at = [&](float x, float y) {
        return Gdiplus::PointF(mark.left + size * x, mark.top + size * y);
    };
    if (checked && buttonKind == CheckBox) {
        graphics.DrawLine(color, size / 7.0f, {at(0.24f, 0.52f), at(0.43f, 0.71f), at(0.77f, 0.3f)});
    } else if (checked) {
        // With a size of 14, 14 * 3 / 10 = 4 pixels go on each side, which leaves a dot of 6.
        const CRect dot = mark.Shrunk(size * 3 / 10);
        graphics.FillRoundRect(dot, dot.Width() / 2, {color, color});
    }
}

CRect SkinButton::IconRect(const CRect& rect) const
{
    // The icon is a square with a margin of Scale(4) above and below: 24 in a button of height 32
    // at scale 1. It is centred if there is no text.
    const int size = rect.Height() - Scale(8);
    const int left = GetText().empty() ? int(rect.Center().x) - size / 2 : int(rect.left) + Scale(Gap);
    return CRect({left, int(rect.top) + Scale(4)}, {size, size});
}

// Returns the space that the symbol, the icon and the arrow leave.
CRect SkinButton::TextRect(CRect rect) const
{
    const int mark = HasFace() ? 0 : MarkExtent(rect.Height()) + Scale(Gap);
    (IsMirrored(*this) ? rect.right : rect.left) += IsMirrored(*this) ? -mark : mark;
    if (iconImage) rect.left = IconRect(rect).right;
    // At scale 1, a button 100 wide with a face and no icon leaves 6 to 94, and with an arrow 6 to
    // 84. PaintText puts the arrow right behind that end, from 84 to 94.
    if (HasFace()) rect = rect.Shrunk(Scale(Gap), 0);
    if (dropArrow) rect.right -= Scale(ArrowWidth);
    return rect;
}

// Measures the text without drawing it; the caller must have selected the font. A single line
// ignores the width and can come out wider, which is how ShowsWholeText notices that it doesn't
// fit.
static CSize TextSize(const CWnd& button, const CDC& dc, int width)
{
    CRect text(0, 0, width, 0);
    const UINT lines = button.Style() & BS_MULTILINE ? DT_WORDBREAK : DT_SINGLELINE;
    DrawTextW(dc, Wide(button.GetText()).c_str(), -1, &text, DT_CALCRECT | lines);
    return text.Size();
}

bool SkinButton::ShowsWholeText() const
{
    if (glyph != NoGlyph || GetText().empty()) return true;
    const CClientDC dc(*this);
    // A new DC has the system font, which would give the wrong size.
    const SelectGuard font(dc, GetFont());
    const CRect room = TextRect(ClientRect());
    const CSize needed = TextSize(*this, dc, room.Width());
    return needed.cx <= room.Width() && needed.cy <= room.Height();
}

void SkinButton::PaintText(const CDC& dc, CRect rect, UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const COLORREF color = state & ODS_DISABLED ? look.disabledTextColor
                           : HasFace()          ? textColor
                                                : look.staticTextColor;
    if (state & ODS_SELECTED) rect = rect.Moved(Scale(1), Scale(1));
    // A glyph takes the place of the text, the icon and the arrow.
    if (glyph != NoGlyph)
        return PaintGlyph(dc, rect, state & ODS_DISABLED ? look.disabledTextColor : glyphPenColor);
    const CString text = GetText();
    // The icon is placed in the full rectangle, so this has to come before TextRect narrows it.
    if (iconImage) (state & ODS_DISABLED ? DrawGreyPicture : DrawPicture)(dc, *iconImage, IconRect(rect));
    rect = TextRect(rect);
    if (dropArrow)
        FramePainter(color).DrawDropMark(
            dc, CRect(rect.right, rect.top, rect.right + Scale(ArrowWidth), rect.bottom));
    ::SetTextColor(dc, color);
    // The text of check boxes and radio buttons starts beside the mark, whatever the alignment in
    // the style.
    const bool left = leftAligned || !HasFace() || (Style() & BS_CENTER) == BS_LEFT;
    UINT format = IsMirrored(*this) ? DT_RIGHT : left ? DT_LEFT : DT_CENTER;
    if (Send(WM_QUERYUISTATE) & UISF_HIDEACCEL) format |= DT_HIDEPREFIX;
    const int height = TextSize(*this, dc, rect.Width()).cy;
    // Wrapped text that is too high for the button is drawn as a single line with an ellipsis
    // instead.
    if (Style() & BS_MULTILINE && height <= rect.Height()) {
        // DT_VCENTER works only for single lines, so wrapped text is centred by hand. A height of
        // 20 in a room of 30 starts 5 lower.
        rect.top += (rect.Height() - height) / 2;
        dc.DrawText(text, rect, format | DT_WORDBREAK);
    } else {
        dc.DrawText(text, rect, format | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    }
}

void SkinButton::PaintGlyph(const CDC& dc, const CRect& rect, COLORREF color) const
{
    const FramePainter painter(color, Scale(glyphPenWidth) * 0.8f, glyphPenStyle);
    switch (glyph) {
    // PaintText has already ruled this case out.
    case NoGlyph:
        break;
    case TwoBoxes:
        return painter.DrawTwoBoxes(dc, rect);
    case Cross:
        return painter.DrawCross(dc, rect);
    case Bar:
        return painter.DrawMinus(dc, rect);
    case Box:
        return painter.DrawBox(dc, rect);
    case ArrowLeft:
        return painter.DrawArrow(dc, rect, FramePainter::Left);
    case ArrowRight:
        return painter.DrawArrow(dc, rect, FramePainter::Right);
    case ArrowUp:
        return painter.DrawArrow(dc, rect, FramePainter::Up);
    case ArrowDown:
        return painter.DrawArrow(dc, rect, FramePainter::Down);
    case BentRight:
        return painter.DrawBentArrow(dc, rect, FramePainter::Right);
    case BentLeft:
        return painter.DrawBentArrow(dc, rect, FramePainter::Left);
    case DropMark:
        return painter.DrawDropMark(dc, rect);
    }
}
