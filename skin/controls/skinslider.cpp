/*
 * Draws a Windows slider in the program's look while the control itself keeps the range, the
 * position and the handling of keys and drags. The visible thumb is a child window laid over the
 * control's own thumb: FitThumb gives both the same length across the bar, and OnPaint moves the
 * child to wherever the control has put its thumb. Scroll notifications come back to OnScrolled
 * and reach the parent as UWM_SLIDER_POSITION. The slider's window must exist before the thumb is
 * created in it.
 */
#include "skin/controls/skinslider.h"

#include "skin/painting/background.h"
#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {
constexpr int TrackInset = 3, TrackHeight = 4;
}

SkinSlider::SkinSlider()
{
    OnMessage(WM_PAINT, &SkinSlider::OnPaint);
    OnMessage(WM_PRINTCLIENT, &SkinSlider::OnPrintClient);
    OnMessage(WM_ERASEBKGND, &SkinSlider::OnErase);
    OnMessage(WM_ENABLE, &SkinSlider::OnEnable);
    OnMessage(WM_LBUTTONDOWN, &SkinSlider::OnPress);
    OnMessage(WM_MOUSEWHEEL, &SkinSlider::OnMouseWheel);
    OnMessage(WM_SETCURSOR, &SkinSlider::OnSetCursor);
    OnMessage(WM_DPICHANGED_AFTERPARENT, &SkinSlider::OnScaleChanged);
    OnReflected(WM_HSCROLL, &SkinSlider::OnScrolled);
    OnReflected(WM_VSCROLL, &SkinSlider::OnScrolled);
}

LRESULT SkinSlider::OnEnable(WPARAM, LPARAM)
{
    // The colour of the filled part depends on whether the control is enabled.
    Invalidate();
    return Default();
}

void SkinSlider::CreateThumb(int pictureId, int frameWidth, int frameHeight)
{
    if (!CreateThumbWindow()) return;
    thumb.LoadStrip(pictureId, frameWidth, frameHeight);
    FitThumb();
}

void SkinSlider::CreateThumbFromStrip(const SkinFrameStrip& strip)
{
    if (!CreateThumbWindow()) return;
    thumb.SetStrip(strip);
    FitThumb();
}

// Returns true only when the window has just been created. A second call of CreateThumb therefore
// leaves the existing thumb and its pictures as they are.
bool SkinSlider::CreateThumbWindow()
{
    thumb.forwardsMouse = true;
    return !thumb.Exists() && thumb.Create(*this, 0);
}

// Gives the control's own, invisible thumb the size of ours. The control then handles dragging and scrolling
// by pages itself.
void SkinSlider::FitThumb()
{
    // Without TBS_FIXEDLENGTH, the control would choose the thumb length itself. WS_CLIPCHILDREN
    // keeps the painting of the bar off the thumb window.
    ChangeStyle(0, WS_CLIPCHILDREN | TBS_FIXEDLENGTH);
    const CSize size = thumb.ClientRect().Size();
    // The length of a thumb is measured across the bar, so it is the height of the picture on a
    // horizontal slider.
    Send(TBM_SETTHUMBLENGTH, Style() & TBS_VERT ? size.cx : size.cy);
    Send(WM_SIZE); // repositions the thumb
}

void SkinSlider::OnScaleChanged()
{
    if (!thumb.Exists()) return;
    // The thumb must have its new size first, because FitThumb measures it.
    thumb.FitToFrame();
    FitThumb();
    Invalidate();
}

void SkinSlider::SetThumbOffset(int offset)
{
    // The offset is stored unscaled and scaled at each use, so it stays right when the DPI
    // changes.
    thumbOffset = offset;
    Invalidate();
}

// Returns the centre of the control's own thumb, which is on the bar.
CPoint SkinSlider::NativeThumbCenter() const
{
    CRect own;
    Send(TBM_GETTHUMBRECT, 0, LPARAM(&own));
    return own.Center();
}

CRect SkinSlider::GetThumbRect() const
{
    const CSize size = thumb.ClientRect().Size();
    // A thumb of 20 x 20 around the centre (50, 15) has its corner at (40, 5). An offset replaces
    // only the coordinate across the bar; the one along it still follows the position.
    CPoint corner = NativeThumbCenter() - CPoint(size.cx / 2, size.cy / 2);
    if (thumbOffset) (Style() & TBS_VERT ? corner.x : corner.y) = Scale(*thumbOffset);
    return {corner, size};
}

void SkinSlider::SetValueLabel(HWND label)
{
    valueLabel = label;
    UpdateValueText();
}

void SkinSlider::UpdateValueText() const
{
    if (valueLabel) SetWindowTextW(valueLabel, std::to_wstring(Position()).c_str());
}

void SkinSlider::SetPosNotify(int position)
{
    SetPosition(position);
    // Windows sends no scroll notification when a program sets the position, so the parent is told
    // here.
    Notify();
}

void SkinSlider::Notify()
{
    SendMessageW(GetParent(*this), UWM_SLIDER_POSITION, notifyId, Position());
    // The label is written after the parent has handled the message, so it shows the right number
    // even if the parent has changed the position.
    UpdateValueText();
}

// Handles the notifications of the control about the mouse and the keys.
LRESULT SkinSlider::OnScrolled(WPARAM wParam, LPARAM)
{
    if (LOWORD(wParam) == TB_ENDTRACK) thumb.Release();
    // A key press reports its step and then the end of tracking, so the parent can receive the
    // same position twice.
    if (LOWORD(wParam) != TB_THUMBPOSITION) Notify(); // another notification follows at the end of a drag
    return 0;
}

// After the jump, the thumb is under the mouse, so the control starts to drag it.
void SkinSlider::OnPress(UINT keys, CPoint point)
{
    CRect channel, own;
    Send(TBM_GETCHANNELRECT, 0, LPARAM(&channel));
    Send(TBM_GETTHUMBRECT, 0, LPARAM(&own));
    // The control only drags its own thumb, which stays on the bar.
    if (!own.Contains(point) && GetThumbRect().Contains(point)) {
        // The click is moved to the nearest point of the control's own thumb: if that spans 40 to
        // 50, a click at 53 becomes 49, because the right edge is outside. The message comes back
        // to this method, where the point is now inside, so it goes on to Default.
        Send(WM_LBUTTONDOWN, keys,
             MAKELPARAM(std::clamp(point.x, own.left, own.right - 1),
                        std::clamp(point.y, own.top, own.bottom - 1)));
        return;
    }
    const int room = channel.Width() - own.Width();
    if (jumpsToClick && room > 0 && !own.Contains(point)) {
        const int low = int(Send(TBM_GETRANGEMIN)), high = int(Send(TBM_GETRANGEMAX));
        // Puts the centre of the thumb under the mouse. With a channel from 10 to 220 and a thumb
        // 10 wide, room is 200; a click at 65 gives place 50, which is position 25 in a range of 0
        // to 100.
        const int place = std::clamp<int>(point.x - channel.left - own.Width() / 2, 0, room);
        SetPosNotify(low + MulDiv(place, high - low, room));
    }
    // After a click on a slider that Tab skips, the arrow keys still belong to the control before.
    const HWND focus = GetFocus();
    Default();
    // If no window of this thread had the focus, the slider keeps it.
    if (!(Style() & WS_TABSTOP) && focus) SetFocus(focus);
}

LRESULT SkinSlider::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(cursor);
    return TRUE;
}

void SkinSlider::OnPaint()
{
    // The control moves its own thumb without telling the child window, so the child catches up
    // here. It is moved without any drawing, and the whole slider is invalidated before BeginPaint
    // so that the old place is painted over too.
    const CRect place = GetThumbRect();
    if (thumb.Exists() && !(place == thumb.RectInParent())) {
        SetWindowPos(thumb, nullptr, place.left, place.top, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOCOPYBITS | SWP_NOREDRAW);
        Invalidate();
    }
    {
        const CPaintDC dc(*this);
        Paint(dc);
    }
    // The thumb was moved without a redraw, so it is painted now, after the bar's device context
    // has been closed.
    thumb.Invalidate();
    UpdateWindow(thumb);
}

LRESULT SkinSlider::OnPrintClient(WPARAM wParam, LPARAM)
{
    Paint(CDC(HDC(wParam)));
    return 0;
}

void SkinSlider::Paint(const CDC& dc) const
{
    DrawParentBackground(*this, dc);
    // A vertical slider shows only the background and its thumb.
    if (Style() & TBS_VERT) return;
    const SkinLook& look = SkinHost::Get().Look();
    const CPoint middle = NativeThumbCenter();
    const CRect client = ClientRect();
    const CRect track(CPoint(Scale(TrackInset), middle.y - Scale(TrackHeight) / 2),
                      CSize(client.Width() - 2 * Scale(TrackInset), Scale(TrackHeight)));
    PaintBar(dc, track, trackImage, look.buttonEdgeColor);
    // Drawn over the track from the same left edge to the centre of the thumb, which hides the end
    // of the filled part.
    PaintBar(dc, {int(track.left), int(track.top), int(middle.x), int(track.bottom)}, fillImage,
             IsWindowEnabled(*this) ? look.accentColor : look.disabledTextColor);
    // Windows sets UISF_HIDEFOCUS until the keyboard is used, so the ring doesn't appear after
    // mouse clicks alone.
    if (GetFocus() == *this && !(Send(WM_QUERYUISTATE) & UISF_HIDEFOCUS)) {
        const CRect ring = track.Shrunk(-Scale(2));
        SmoothGraphics(dc, ring).DrawRoundRect(ring, ring.Height() / 2, look.accentColor, Scale(1));
    }
}

void SkinSlider::PaintBar(const CDC& dc, const CRect& rect, Gdiplus::Image* image, COLORREF color) const
{
    // A slider narrower than its two insets leaves nothing to draw.
    if (rect.IsEmpty()) return;
    if (image)
        DrawPicture(dc, *image, rect);
    else
        SmoothGraphics(dc, rect).FillRoundRect(rect, rect.Height() / 2, {color, color});
}
