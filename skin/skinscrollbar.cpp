/*
 * Draws a scroll bar and turns mouse input into scroll messages. With a target, that window owns
 * the scroll state: ReadTarget copies it into limit, position and pageSize, and Tell sends the
 * target steps. Without one, the bar changes position itself. The layout is computed from these
 * three values each time it is needed, for painting as well as for hit testing, so they have to be
 * fresh before either. OnPaint notes what it has drawn in shown, and SyncWithTarget repaints only
 * if that has changed.
 */
#include "skin/skinscrollbar.h"

#include <windowsx.h>
#include <gdiplus.h>

#include "skin/shades.h"
#include "skin/skinhost.h"

namespace {
constexpr UINT_PTR RepeatTimer = 1;
// A held button waits 250 ms after the first step and then repeats about 20 times a second.
constexpr UINT FirstRepeat = 250, NextRepeat = 50; // milliseconds
} // namespace

// The colours are copied here, so the SkinHost must exist before any scroll bar, and later changes
// to its look need SetColors.
SkinScrollBar::SkinScrollBar(bool vertical)
    : trackColor(SkinHost::Get().Look().list.trackColor), thumbColor(SkinHost::Get().Look().list.thumbColor),
      vertical(vertical)
{
    OnMessage(WM_PAINT, &SkinScrollBar::OnPaint);
    OnMessage(WM_ERASEBKGND, &SkinScrollBar::OnEraseBackground);
    OnMessage(WM_LBUTTONDOWN, &SkinScrollBar::OnLButtonDown);
    // The second press of a fast pair arrives as a double click. Without this line it would not
    // scroll.
    OnMessage(WM_LBUTTONDBLCLK, &SkinScrollBar::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &SkinScrollBar::OnLButtonUp);
    // Ends the press as well when another window takes the capture and no button-up message
    // arrives.
    OnMessage(WM_CAPTURECHANGED, &SkinScrollBar::Release);
    OnMessage(WM_MOUSEMOVE, &SkinScrollBar::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &SkinScrollBar::OnMouseLeave);
    OnMessage(WM_MOUSEWHEEL, &SkinScrollBar::OnMouseWheel);
    OnMessage(WM_TIMER, &SkinScrollBar::OnTimer);
    OnMessage(WM_SETCURSOR, &SkinScrollBar::OnSetCursor);
    OnMessage(WM_ENABLE, &SkinScrollBar::OnEnable);
}

bool SkinScrollBar::Create(HWND parent)
{
    return CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, .parent = parent, .id = 0xFFFF});
}

void SkinScrollBar::SetColors(COLORREF track, COLORREF thumb)
{
    trackColor = track;
    thumbColor = thumb;
    Invalidate();
}

// Where everything lies.

CRect SkinScrollBar::Piece(int from, int to) const
{
    // The two values run along the bar. Across it, a piece fills the whole window.
    const CRect client = ClientRect();
    return vertical ? CRect(0, from, client.Width(), to) : CRect(from, 0, to, client.Height());
}

int SkinScrollBar::TrackEnd() const
{
    const CRect client = ClientRect();
    const int length = vertical ? client.Height() : client.Width();
    // Leaves room for the end arrow, and for one more square if corner is set. With squares of 16
    // pixels, a bar of 200 ends its track at 184 or 168. The maximum keeps the track from getting
    // a negative length in a tiny window.
    return std::max(TrackStart(), length - Scale(BarSize) * (corner ? 2 : 1));
}

int SkinScrollBar::ThumbLength() const
{
    const int track = TrackEnd() - TrackStart();
    // limit counts the possible positions, so pageSize + limit - 1 is the whole content. With 100
    // lines, a page of 10 and thus a limit of 91, a track of 200 pixels gives a thumb of 20.
    const int share = pageSize > 0 && limit > 0 ? MulDiv(track, pageSize, pageSize + limit - 1) : 0;
    return std::min(track, std::max(share, Scale(thumbSize)));
}

int SkinScrollBar::ThumbPos() const
{
    // A dragged thumb follows the pointer smoothly instead of jumping between positions.
    if (pressed == Part::Thumb) return draggedThumb;
    const int travel = TrackEnd() - TrackStart() - ThumbLength();
    // The last position, limit - 1, puts the thumb at the end of its travel. With a limit of 91
    // and a travel of 180, position 45 lies 90 pixels down the track.
    return TrackStart() + (limit > 1 ? MulDiv(travel, std::clamp(position, 0, limit - 1), limit - 1) : 0);
}

CRect SkinScrollBar::PartRect(Part part) const
{
    const int thumb = ThumbPos();
    switch (part) {
    case Part::StartArrow:
        return Piece(0, TrackStart());
    case Part::BeforeThumb:
        return Piece(TrackStart(), thumb);
    case Part::Thumb:
        return Piece(thumb, thumb + ThumbLength());
    case Part::AfterThumb:
        return Piece(thumb + ThumbLength(), TrackEnd());
    case Part::EndArrow:
        return Piece(TrackEnd(), TrackEnd() + Scale(BarSize));
    default:
        return {};
    }
}

SkinScrollBar::Part SkinScrollBar::HitTest(const POINT& point) const
{
    // With a single position or a disabled bar no part is ever hit, so clicks and hovering have no
    // effect.
    if (limit > 1 && IsWindowEnabled(*this))
        for (const Part part :
             {Part::Thumb, Part::StartArrow, Part::EndArrow, Part::BeforeThumb, Part::AfterThumb})
            if (PartRect(part).Contains(point)) return part;
    return Part::None;
}

// Scrolling.

void SkinScrollBar::ReadTarget()
{
    if (!target || !target->Exists()) return;
    SCROLLINFO info{sizeof info, SIF_ALL};
    // If the window has no such scroll information, the zeros lead to a limit of 1, which means
    // that there is nothing to scroll.
    if (!GetScrollInfo(*target, vertical ? SB_VERT : SB_HORZ, &info)) info = {};
    pageSize = int(info.nPage);
    // A range of 0 to 99 with a page of 10 gives 91 positions, because the last page starts at 90.
    // Position is counted from 0 even if the range is not.
    limit = info.nMax - info.nMin - std::max(pageSize - 1, 0) + 1;
    position = info.nPos - info.nMin;
}

void SkinScrollBar::SyncWithTarget()
{
    ReadTarget();
    if (!(shown == Shown{limit, position, pageSize})) Invalidate();
}

void SkinScrollBar::Tell(int code, int thumbPosition)
{
    const UINT message = vertical ? WM_VSCROLL : WM_HSCROLL;
    const WPARAM step = MAKEWPARAM(code, thumbPosition);
    const HWND parent = GetParent(*this);
    if (target) {
        target->Send(message, step);
        // Sent after the target has handled the step, so the parent can already see the new state.
        if (!vertical) SendMessageW(parent, UWM_SCROLLBAR_STEP, 0, 0);
    }
    if (notifyParent) SendMessageW(parent, message, step, 0);
}

int SkinScrollBar::PositionAfter(int code) const
{
    // The codes for left and right have the same values as those for up and down, so both kinds of
    // bar can use them.
    const int distance = code == SB_LINELEFT || code == SB_LINERIGHT ? lineSize : pageSize;
    const bool back = code == SB_LINELEFT || code == SB_PAGELEFT;
    return std::max(0, back ? position - distance : std::min(position + distance, limit - 1));
}

// The last page counts as the end.
int SkinVScrollBar::PositionAfter(int code) const
{
    if (code != SB_LINEDOWN || pageSize <= 0) return SkinScrollBar::PositionAfter(code);
    if (position + 1 == limit || limit < pageSize) return position;
    // The last page may be shorter than the others. With a limit of 25 and a page of 10 it starts
    // at 20: a line down from 18 leads to 19, but from 19 it leads to 25.
    const int rest = limit % pageSize;
    const int last = limit - (rest > 0 ? rest : pageSize);
    return position + 1 >= last ? limit : position + 1;
}

void SkinScrollBar::Step(int code)
{
    // The target may have scrolled by other means since the last step.
    ReadTarget();
    const bool back = code == SB_LINELEFT || code == SB_PAGELEFT;
    if (target) {
        // The target works out its new position itself. The bar only holds back steps that would
        // go beyond an end.
        if (back ? position <= 0 : position >= limit - 1) return;
    } else {
        const int next = PositionAfter(code);
        if (next == position) return;
        position = next;
    }
    Tell(code);
    SyncWithTarget();
}

void SkinScrollBar::ScrollTo(int wanted)
{
    if (!target) {
        if (wanted == position) return;
        position = wanted;
        Tell(SB_THUMBTRACK, position);
        return;
    }
    // A target takes steps only: pages while they fit, then lines.
    while (position != wanted) {
        const int from = position;
        const bool back = wanted < from;
        const bool page = pageSize > 1 && std::abs(wanted - from) >= pageSize;
        Tell(page ? (back ? SB_PAGELEFT : SB_PAGERIGHT) : (back ? SB_LINELEFT : SB_LINERIGHT));
        ReadTarget();
        // Stops if the target did not move, and also if it went past the wanted position, as the
        // loop could otherwise run back and forth forever. From 0 to 25 with a page of 10, a
        // target that scrolls by whole pages and single lines gets two pages and five lines.
        if (position == from || (wanted < position) != back) break;
    }
}

void SkinScrollBar::DragTo(int pointer)
{
    const int travel = TrackEnd() - TrackStart() - ThumbLength();
    // dragOffset is the distance from the start of the thumb to the point where it was grabbed, so
    // the thumb doesn't jump under the pointer.
    const int moved = std::clamp(pointer - dragOffset - TrackStart(), 0, std::max(0, travel));
    draggedThumb = TrackStart() + moved;
    Invalidate();
    // The reverse of ThumbPos: with a travel of 180 and a limit of 91, 90 pixels give position 45.
    // Without travel there is nothing to divide by.
    if (travel > 0) ScrollTo(MulDiv(moved, limit - 1, travel));
    // Paints at once, since paint messages would otherwise wait behind the stream of mouse
    // messages.
    UpdateWindow(*this);
}

// The mouse.

void SkinScrollBar::StepPressedPart()
{
    switch (pressed) {
    case Part::StartArrow:
        Step(SB_LINELEFT);
        break;
    case Part::EndArrow:
        Step(SB_LINERIGHT);
        break;
    case Part::BeforeThumb:
        Step(SB_PAGELEFT);
        break;
    case Part::AfterThumb:
        Step(SB_PAGERIGHT);
        break;
    default:
        break;
    }
}

void SkinScrollBar::OnLButtonDown(UINT, CPoint point)
{
    ReadTarget();
    const Part part = HitTest(point);
    if (part == Part::None) return;
    mouse = point;
    // Has to come before pressed is set, because ThumbPos returns draggedThumb itself while the
    // thumb is pressed.
    draggedThumb = ThumbPos();
    dragOffset = Along(point) - draggedThumb;
    pressed = part;
    SetCapture(*this);
    Invalidate();
    if (part == Part::Thumb) return;
    // Starts before the first step, so that a Release during that step, for example because the
    // target takes the capture, also stops the timer.
    SetTimer(*this, RepeatTimer, FirstRepeat, nullptr);
    StepPressedPart();
}

void SkinScrollBar::OnTimer()
{
    // Setting a timer with the same id replaces it, which changes the first long wait into the
    // short one.
    SetTimer(*this, RepeatTimer, NextRepeat, nullptr);
    // Paging ends where the thumb has reached the pointer.
    if (HitTest(mouse) == pressed) StepPressedPart();
}

void SkinScrollBar::OnLButtonUp(UINT, CPoint)
{
    // ReleaseCapture sends WM_CAPTURECHANGED, which already calls Release. The second call then
    // finds nothing pressed and returns.
    if (GetCapture() == *this) ReleaseCapture();
    Release();
}

void SkinScrollBar::Release()
{
    if (pressed == Part::None) return;
    pressed = Part::None;
    KillTimer(*this, RepeatTimer);
    ReadTarget();
    // The thumb now leaves the place where it was dropped and goes to that of the actual position.
    Invalidate();
}

void SkinScrollBar::OnMouseMove(UINT, CPoint point)
{
    // OnTimer uses this point, as it gets none of its own.
    mouse = point;
    if (pressed == Part::Thumb) DragTo(Along(point));
    Hover(HitTest(point));
}

void SkinScrollBar::Hover(Part part)
{
    if (part == hovered) return;
    if (hovered == Part::None) {
        // Windows reports the leaving only once per request, so each entry needs a new one.
        TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
        TrackMouseEvent(&track);
    }
    hovered = part;
    Invalidate();
}

LRESULT SkinScrollBar::OnMouseWheel(WPARAM wParam, LPARAM lParam)
{
    if (!target) return Default(); // the parent's business
    target->Send(WM_MOUSEWHEEL, wParam, lParam);
    SyncWithTarget();
    return 0;
}

LRESULT SkinScrollBar::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    // TRUE ends the handling of the message, so nothing sets another cursor afterwards.
    return TRUE;
}

// Painting.

namespace {

// The far end of the greys, as seen from a colour.
COLORREF Opposite(COLORREF color)
{
    return Readable(color, color);
}

void FillRounded(const CDC& dc, const CRect& rect, COLORREF color)
{
    // The arcs are as wide as the shorter side, which makes the ends half circles. GDI+ puts pixel
    // centres at whole coordinates, so the shift by half a pixel lays the edges between pixels.
    const Gdiplus::REAL size = Gdiplus::REAL(std::min(rect.Width(), rect.Height()));
    const Gdiplus::REAL left = rect.left - 0.5f, top = rect.top - 0.5f, right = left + rect.Width() - size,
                        bottom = top + rect.Height() - size;
    Gdiplus::GraphicsPath path;
    path.AddArc(left, top, size, size, 180, 90);
    path.AddArc(right, top, size, size, 270, 90);
    path.AddArc(right, bottom, size, size, 0, 90);
    path.AddArc(left, bottom, size, size, 90, 90);
    path.CloseFigure();
    Gdiplus::Graphics graphics(dc);
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    const Gdiplus::SolidBrush brush(Gdiplus::Color(GetRValue(color), GetGValue(color), GetBValue(color)));
    graphics.FillPath(&brush, &path);
}

} // namespace

void SkinScrollBar::OnPaint()
{
    ReadTarget();
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), trackColor);
    DrawArrow(dc, Part::StartArrow);
    DrawArrow(dc, Part::EndArrow);
    if (limit > 1 && IsWindowEnabled(*this)) {
        const double shade = pressed == Part::Thumb ? 0.35 : hovered == Part::Thumb ? 0.18 : 0;
        const int margin = Scale(2);
        // The margin applies only across the bar. Along it, the thumb keeps the length that
        // HitTest uses.
        FillRounded(dc, PartRect(Part::Thumb).Shrunk(vertical ? margin : 0, vertical ? 0 : margin),
                    Mix(thumbColor, Opposite(trackColor), shade));
    }
    shown = {limit, position, pageSize};
}

void SkinScrollBar::DrawArrow(const CDC& dc, Part part) const
{
    const CRect rect = PartRect(part);
    const bool alive = limit > 1 && IsWindowEnabled(*this);
    // A pressed arrow stays highlighted even while the pointer is elsewhere.
    if (alive && (part == pressed || part == hovered))
        dc.FillSolidRect(rect, Mix(trackColor, Opposite(trackColor), part == pressed ? 0.3 : 0.12));
    const int wide = Scale(7), deep = Scale(4);
    const CSize size = vertical ? CSize(wide, deep) : CSize(deep, wide);
    const CPoint center = rect.Center();
    const bool start = part == Part::StartArrow;
    DrawChevron(dc, CRect(CPoint(center.x - size.cx / 2, center.y - size.cy / 2), size),
                vertical ? (start ? Pointing::Up : Pointing::Down)
                         : (start ? Pointing::Left : Pointing::Right),
                Mix(trackColor, Opposite(trackColor), alive ? 0.65 : 0.25), Scale(1));
}

// Widens the client area over the standard scroll bars. For a window from 0 to 200 whose client
// area runs from 2 to 181, the right edge becomes 198. Both rectangles need the same coordinate
// system, and a caption would count as part of the upper frame.
void GiveBarsToClient(const RECT& window, RECT& standard)
{
    // The frame is as wide on the right and below as it is on the left and above.
    standard.right = window.right - (standard.left - window.left);
    standard.bottom = window.bottom - (standard.top - window.top);
}
