/*
 * Shows one frame of a picture strip according to the flags hovered, pressed and checked, and
 * sends the parent a BN_CLICKED. The mouse handlers change the flags and invalidate, and OnPaint
 * picks the frame from them. The button never captures the mouse itself; a parent that gets the
 * forwarded messages may do so, and then has to call Release when the drag ends.
 */
#include "skin/controls/hoverimagebutton.h"

#include "skin/painting/background.h"

HoverImageButton::HoverImageButton()
{
    OnMessage(WM_PAINT, &HoverImageButton::OnPaint);
    OnMessage(WM_ERASEBKGND, &HoverImageButton::OnErase);
    OnMessage(WM_SETCURSOR, &HoverImageButton::OnSetCursor);
    OnMessage(WM_MOUSEMOVE, &HoverImageButton::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &HoverImageButton::OnMouseLeave);
    OnMessage(WM_LBUTTONDOWN, &HoverImageButton::OnLButtonDown);
    // The second press of a quick pair can arrive as a double click. Treated as a press, it also
    // toggles or sends a command.
    OnMessage(WM_LBUTTONDBLCLK, &HoverImageButton::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &HoverImageButton::OnLButtonUp);
    OnMessage(WM_DPICHANGED_AFTERPARENT, &HoverImageButton::FitToFrame);
}

bool HoverImageButton::Create(HWND parent, int id)
{
    hovered = pressed = checked = false; // a dialog that is opened again uses the same object
    return CWnd::Create({.parent = parent, .id = id});
}

void HoverImageButton::SetStrip(const SkinFrameStrip& newStrip)
{
    strip = &newStrip;
    FitToFrame();
}

void HoverImageButton::FitToFrame()
{
    // A button without a strip keeps the size it has.
    if (!strip) return;
    const CSize size(Scale(strip->FrameSize().cx), Scale(strip->FrameSize().cy));
    Move(CRect(RectInParent().TopLeft(), size));
}

void HoverImageButton::LoadStrip(int pictureId, int frameWidth, int frameHeight)
{
    auto loaded = std::make_unique<SkinFrameStrip>(pictureId, frameWidth, frameHeight);
    // The strip pointer changes first. The assignment below then destroys the previous own strip
    // when nothing points to it any more.
    SetStrip(*loaded);
    ownStrip = std::move(loaded);
}

int HoverImageButton::Frame() const
{
    // A toggling button shows frame 2 for its checked state alone, so a press that unchecks it is
    // visible at once. If the strip has only two frames, a pressed button falls back to frame 0.
    const int wanted = checked || (pressed && !toggles) ? 2 : hovered ? 1 : 0;
    return wanted < strip->FrameCount() ? wanted : 0;
}

void HoverImageButton::OnPaint()
{
    const CPaintDC dc(*this);
    DrawParentBackground(*this, dc);
    if (strip) strip->DrawFrame(dc, Frame(), ClientRect());
}

LRESULT HoverImageButton::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(cursor);
    return TRUE;
}

void HoverImageButton::OnMouseMove(UINT keys, CPoint point)
{
    if (!hovered) {
        TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
        // Windows sends WM_MOUSELEAVE only on request, and once per request. If the request fails,
        // hovered stays false and the next move tries again.
        hovered = TrackMouseEvent(&track);
        Invalidate();
    }
    Forward(WM_MOUSEMOVE, keys, point);
}

void HoverImageButton::Release()
{
    pressed = false;
    Invalidate();
}

// The parent may have captured the mouse to drag the button.
void HoverImageButton::OnMouseLeave()
{
    hovered = false;
    pressed = pressed && GetCapture() == GetParent(*this);
    Invalidate();
}

void HoverImageButton::OnLButtonDown(UINT keys, CPoint point)
{
    pressed = true;
    checked = toggles && !checked;
    Invalidate();
    if (commandOnPress) SendCommand();
    Forward(WM_LBUTTONDOWN, keys, point);
}

void HoverImageButton::OnLButtonUp(UINT keys, CPoint point)
{
    // The flag is cleared before the command is sent, because the parent may do lengthy work in
    // its handler. A release without a press here sends no command.
    const bool wasPressed = std::exchange(pressed, false);
    Invalidate();
    if (wasPressed && !commandOnPress) SendCommand();
    Forward(WM_LBUTTONUP, keys, point);
}

void HoverImageButton::SendCommand() const
{
    SendMessageW(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*this), BN_CLICKED),
                 LPARAM(HWND(*this)));
}

void HoverImageButton::Forward(UINT message, UINT keys, CPoint point) const
{
    if (!forwardsMouse) return;
    // The parent expects the point in its own client coordinates.
    MapWindowPoints(*this, GetParent(*this), &point, 1);
    SendMessageW(GetParent(*this), message, keys, MAKELPARAM(point.x, point.y));
}
