/*
 * Turns mouse input on a horizontal track into a fraction from 0 to 1 and paints the result. A
 * press captures the mouse, and OnMove then reports the fraction under the pointer through
 * onChoose. The stored fraction changes only in SetFraction, so the bar follows a drag only if the
 * owner passes the value back. Both Paint overrides get their filled part from FilledTo, so they
 * agree with the track that the mouse uses.
 */
#include "editor/preview/fractionbars.h"

#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int Margin = 8, TipMilliseconds = 2000;

} // namespace

FractionBar::FractionBar()
{
    OnMessage(WM_PAINT, &FractionBar::OnPaint);
    OnMessage(WM_LBUTTONDOWN, &FractionBar::OnPress);
    OnMessage(WM_LBUTTONDBLCLK, &FractionBar::OnPress);
    OnMessage(WM_MOUSEMOVE, &FractionBar::OnMove);
    OnMessage(WM_LBUTTONUP, &FractionBar::OnRelease);
    OnMessage(WM_MOUSELEAVE, &FractionBar::OnLeave);
    for (const UINT message : {WM_SIZE, WM_ENABLE, WM_CAPTURECHANGED})
        OnMessage(message, &FractionBar::Invalidate);
}

void FractionBar::SetFraction(double newFraction)
{
    // Compares pixels instead of fractions, so frequent small changes during playback cause no
    // needless painting.
    const int before = FilledTo();
    fraction = std::clamp(newFraction, 0.0, 1.0);
    if (FilledTo() != before) Invalidate();
}

CRect FractionBar::TrackRect() const
{
    return ClientRect().Shrunk(Scale(Margin), 0);
}

int FractionBar::FilledTo() const
{
    const CRect track = TrackRect();
    return track.left + int(std::lround(track.Width() * fraction));
}

COLORREF FractionBar::FillColor() const
{
    const SkinLook& look = SkinHost::Get().Look();
    return IsWindowEnabled(*this) ? Shade(look.accentColor, IsHot() ? 20 : 0) : EmptyColor();
}

COLORREF FractionBar::EmptyColor()
{
    return Shade(SkinHost::Get().Look().panelColor, 40);
}

void FractionBar::OnPaint()
{
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), SkinHost::Get().Look().panelColor);
    if (!TrackRect().IsEmpty()) Paint(dc);
}

void FractionBar::OnPress(UINT keys, CPoint point)
{
    // The parent gets the focus, so that its keys work after a click.
    SetFocus(GetParent(*this));
    SetCapture(*this);
    popup.reset();
    OnMove(keys, point);
}

void FractionBar::OnMove(UINT, CPoint point)
{
    const CRect track = TrackRect();
    // An empty track must not get here, because its width is the divisor.
    if (GetCapture() == *this && !track.IsEmpty())
        return onChoose(std::clamp(double(point.x - track.left) / track.Width(), 0.0, 1.0));
    // Windows reports leaving once per request, so OnLeave resets hovered and the next move asks
    // again.
    if (std::exchange(hovered, true)) return;
    TRACKMOUSEEVENT leaving{sizeof leaving, TME_LEAVE, *this};
    TrackMouseEvent(&leaving);
    Invalidate();
    if (tip.empty() || !popup.emplace(GetAncestor(*this, GA_ROOT)).Create()) return;
    popup->SetTipText(tip);
    popup->ShowFor(WindowRect(), TipMilliseconds);
}

void FractionBar::OnRelease()
{
    if (GetCapture() == *this) ReleaseCapture();
}

void FractionBar::OnLeave()
{
    hovered = false;
    popup.reset();
    Invalidate();
}

void PositionBar::Paint(const CDC& dc) const
{
    const int half = Scale(2), radius = Scale(IsHot() ? 7 : 6), middle = ClientRect().Center().y;
    const CRect track(TrackRect().left, middle - half, TrackRect().right, middle + half);
    // A negative shrink grows the empty rectangle at the filled end into a square with sides of
    // twice the radius.
    const CRect thumb = CRect(CPoint(FilledTo(), middle), CSize()).Shrunk(-radius);
    const COLORREF thumbColor = SkinHost::Get().Look().staticTextColor;
    SmoothGraphics graphics(dc, ClientRect());
    graphics.FillRoundRect(track, half, {EmptyColor(), EmptyColor()});
    if (!IsWindowEnabled(*this)) return;
    graphics.FillRoundRect(CRect(track.left, track.top, FilledTo() + half, track.bottom), half,
                           {FillColor(), FillColor()});
    graphics.FillRoundRect(thumb, radius, {thumbColor, thumbColor});
}

void VolumeBar::Paint(const CDC& dc) const
{
    const CRect volumeBars = TrackRect().Shrunk(0, ClientRect().Height() / 4);
    // The last bar needs no gap after it. At 100% scaling, a width of 48 gives (48 + 5 - 3) / 5 =
    // 10 bars, and the last one ends exactly at 9 * 5 + 3 = 48.
    const int width = Scale(3), step = width + Scale(2), count = (volumeBars.Width() + step - width) / step;
    for (int i = 0; i < count; ++i) {
        const int left = volumeBars.left + i * step,
                  height = width + (volumeBars.Height() - width) * (i + 1) / count;
        dc.FillSolidRect(CRect(left, volumeBars.bottom - height, left + width, volumeBars.bottom),
                         left < FilledTo() ? FillColor() : EmptyColor());
    }
}
