/*
 * Implements a scroll bar window that draws itself and turns mouse input into scroll messages. A
 * press is matched to a part by HitTest; arrows and track go through Step, the thumb through
 * DragTo, and both end in Scroll, which sends the messages and then reads the result back. With a
 * target, limit and position are only copies, so ReadTarget must run before code that relies on
 * them. The layout isn't stored: each rectangle is computed from the client size, the position
 * and, during a drag, the mouse.
 */
#include "skin/controls/skinscrollbar.h"

#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {
constexpr UINT_PTR RepeatTimer = 1;
// The first delay is longer, so that a short click makes a single step. OnTimer then switches to
// the shorter one.
constexpr UINT FirstRepeat = 250, NextRepeat = 50; // milliseconds
} // namespace

// The arrows start in the colour of the track. This relies on trackColor being declared before
// arrowColor, because members are initialised in that order.
SkinScrollBar::SkinScrollBar(bool vertical)
    : corner(vertical), trackColor(SkinHost::Get().Look().list.trackColor),
      thumbColor(SkinHost::Get().Look().list.thumbColor), arrowColor(trackColor), vertical(vertical)
{
    OnMessage(WM_PAINT, &SkinScrollBar::OnPaint);
    OnMessage(WM_ERASEBKGND, &SkinScrollBar::OnEraseBackground);
    OnMessage(WM_LBUTTONDOWN, &SkinScrollBar::OnLButtonDown);
    // In a window class with CS_DBLCLKS, the second of two quick clicks arrives as a double click.
    // Without this line, it would be lost.
    OnMessage(WM_LBUTTONDBLCLK, &SkinScrollBar::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &SkinScrollBar::OnLButtonUp);
    // Another window can take the capture during a press. Then no button-up message arrives here,
    // so this ends the press instead.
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

void SkinScrollBar::SetColors(COLORREF track, COLORREF thumb, COLORREF arrow)
{
    trackColor = track;
    thumbColor = thumb;
    arrowColor = arrow;
    Invalidate();
}

// Layout.

int SkinScrollBar::Length() const
{
    const CRect client = ClientRect();
    return vertical ? client.Height() : client.Width();
}

CRect SkinScrollBar::Piece(int from, int to) const
{
    const CRect client = ClientRect();
    return vertical ? CRect(0, from, client.Width(), to) : CRect(from, 0, to, client.Height());
}

int SkinScrollBar::TrackEnd() const
{
    // At 100%, a bar of 200 pixels ends its track at 188, or at 176 if the corner is left free. On
    // a very short bar, the track is empty rather than negative.
    return std::max(TrackStart(), Length() - Scale(BarSize) * (corner ? 2 : 1));
}

int SkinScrollBar::ThumbTravel() const
{
    return std::max(0, TrackEnd() - TrackStart() - Scale(thumbSize));
}

int SkinScrollBar::ThumbPos() const
{
    const int travel = ThumbTravel();
    // During a drag, the thumb follows the mouse instead of the position, so it moves by pixels
    // even if there are only a few positions.
    if (IsDragging()) return std::clamp(Along(mouse) - dragOffset, TrackStart(), TrackStart() + travel);
    const int last = LastPosition();
    // With a track start of 12, a travel of 152 and position 5 of 10, the thumb is at 12 + 76 =
    // 88. The clamp is needed because position can be `limit`, which is beyond the last position.
    return TrackStart() + (last > 0 ? MulDiv(travel, std::clamp(position, 0, last), last) : 0);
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
        return Piece(thumb, thumb + Scale(thumbSize));
    case Part::AfterThumb:
        return Piece(thumb + Scale(thumbSize), TrackEnd());
    case Part::EndArrow:
        return Piece(TrackEnd(), TrackEnd() + Scale(BarSize));
    default:
        return {};
    }
}

SkinScrollBar::Part SkinScrollBar::HitTest(const POINT& point) const
{
    // A bar with nothing to scroll, or a disabled one, has no parts, so it can't be hovered or
    // pressed. The thumb is tested first because it overlaps the end arrow when the track is too
    // short for it.
    if (IsAlive())
        for (const Part part :
             {Part::Thumb, Part::StartArrow, Part::EndArrow, Part::BeforeThumb, Part::AfterThumb})
            if (PartRect(part).Contains(point)) return part;
    return Part::None;
}

// Scrolling.

void SkinScrollBar::ReadTarget()
{
    if (!target || !target->Exists()) return;
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS};
    // After a failure, the zeros give a limit of 1, so the last position is 0 and the bar is
    // inactive.
    if (!GetScrollInfo(*target, vertical ? SB_VERT : SB_HORZ, &info)) info = {};
    // The last page needs no positions of its own: a range of 0 to 99 with a page of 10 gives the
    // limit 91 and the last position 90. Page sizes of 0 and 1 both subtract nothing.
    limit = info.nMax - info.nMin + 1 - std::max(int(info.nPage) - 1, 0);
    position = info.nPos - info.nMin;
}

void SkinScrollBar::SyncWithTarget()
{
    ReadTarget();
    if (!(shown == Shown{LastPosition(), position})) Invalidate();
}

int SkinScrollBar::LastPosition() const
{
    if (target || !vertical || pageSize <= 0) return std::max(limit - 1, 0);
    // The last position is the start of the last page. With pages of 10, it is 20 for 25 lines and
    // 10 for 20 lines, where the last page is full.
    const int rest = limit % pageSize;
    return limit - (rest > 0 ? rest : pageSize);
}

int SkinScrollBar::NextPosition(int code) const
{
    // From the end position `limit`, a step starts at the last position: with 25 lines and pages
    // of 10, a line back leads from 25 to 19.
    const int now = std::min(position, LastPosition());
    const int page = target ? 1 : pageSize; // the target window knows the size of its pages
    // The codes for up and down have the same values as those for left and right, so this serves
    // vertical bars too.
    switch (code) {
    case SB_LINELEFT:
        return now - 1;
    case SB_LINERIGHT:
        return now + 1;
    case SB_PAGELEFT:
        return now - page;
    default:
        return now + page;
    }
}

void SkinScrollBar::Step(int code)
{
    ReadTarget();
    Scroll(NextPosition(code), code);
}

void SkinScrollBar::Scroll(int next, int code)
{
    const int last = LastPosition();
    next = std::clamp(next, 0, last);
    // Nothing is sent at the ends of the range, or while a drag stays within the same position.
    if (next == std::min(position, last)) return;
    // Only a vertical bar without a target can have a last position below limit - 1. With 25 lines
    // and pages of 10, reaching 20 stores 25.
    position = next == last && last < limit - 1 ? limit : next;

    const UINT message = vertical ? WM_VSCROLL : WM_HSCROLL;
    const WPARAM step = code == SB_THUMBPOSITION ? WPARAM(next) << 16 | code : code;
    const HWND parent = GetParent(*this);
    if (target) {
        target->Send(message, step);
        if (!vertical) SendMessageW(parent, UWM_SCROLLBAR_STEP, 0, 0);
    }
    if (notifyParent) SendMessageW(parent, message, step, 0);
    // The target decides how far it really scrolls, so its own position replaces the one that was
    // assumed above.
    SyncWithTarget();
}

void SkinScrollBar::DragTo(CPoint point)
{
    // ThumbPos derives the thumb from this point, so it must be set before the position is
    // calculated. With a travel of 152 and a last position of 90, a thumb 76 pixels into the track
    // gives 45.
    mouse = point;
    Invalidate();
    ReadTarget();
    if (const int travel = ThumbTravel())
        Scroll(MulDiv(ThumbPos() - TrackStart(), LastPosition(), travel), SB_THUMBPOSITION);
}

// Mouse.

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
    // This must come before `pressed` is set. Once the thumb counts as pressed, ThumbPos itself
    // uses dragOffset.
    dragOffset = Along(point) - ThumbPos();
    pressed = part;
    SetCapture(*this);
    Invalidate();
    if (part == Part::Thumb) return;
    // The timer starts before the step, because handlers of the step may take the capture away.
    // Release then stops the timer; if it were started afterwards, it would go on without a press.
    SetTimer(*this, RepeatTimer, FirstRepeat, nullptr);
    StepPressedPart();
}

void SkinScrollBar::OnTimer()
{
    // Setting a timer with the same id replaces it, which changes the interval after the first
    // tick.
    SetTimer(*this, RepeatTimer, NextRepeat, nullptr);
    // Scrolling by pages stops when the thumb reaches the mouse.
    if (HitTest(mouse) == pressed) StepPressedPart();
}

void SkinScrollBar::OnLButtonUp(UINT, CPoint)
{
    // ReleaseCapture already causes a call of Release through WM_CAPTURECHANGED. The second call
    // returns early, and matters only if the capture was elsewhere.
    if (GetCapture() == *this) ReleaseCapture();
    Release();
}

void SkinScrollBar::Release()
{
    if (pressed == Part::None) return;
    pressed = Part::None;
    KillTimer(*this, RepeatTimer);
    // After a drag, the thumb jumps from the mouse to the place of the actual position, which must
    // be current for that.
    ReadTarget();
    Invalidate();
}

void SkinScrollBar::OnMouseMove(UINT, CPoint point)
{
    if (IsDragging()) DragTo(point);
    // This is also stored while an arrow or the track is held. The repetition pauses when the
    // mouse leaves the pressed part, and continues when it returns.
    mouse = point;
    Hover(HitTest(point));
}

void SkinScrollBar::Hover(Part part)
{
    if (part == hovered) return;
    // Windows reports the leaving of the mouse once per request, so a new request is made whenever
    // hovering begins.
    if (hovered == Part::None) {
        TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
        TrackMouseEvent(&track);
    }
    hovered = part;
    Invalidate();
}

LRESULT SkinScrollBar::OnMouseWheel(WPARAM wParam, LPARAM lParam)
{
    if (!target) return Default(); // handled by the parent
    target->Send(WM_MOUSEWHEEL, wParam, lParam);
    SyncWithTarget();
    return 0;
}

LRESULT SkinScrollBar::OnSetCursor(WPARAM, LPARAM)
{
    if (cursor) SetCursor(cursor);
    return cursor != nullptr;
}

// Painting.

namespace {

// Returns black or white, whichever contrasts more with the colour.
COLORREF Opposite(COLORREF color)
{
    return Readable(color, color);
}

} // namespace

void SkinScrollBar::OnPaint()
{
    ReadTarget();
    const CPaintDC dc(*this);
    DrawTrack(dc);
    DrawArrow(dc, Part::StartArrow);
    DrawArrow(dc, Part::EndArrow);
    if (IsAlive()) DrawThumb(dc);
    // SyncWithTarget compares with these values, and so repaints only if the picture is out of
    // date.
    shown = {LastPosition(), position};
}

void SkinScrollBar::DrawTrack(const CDC& dc) const
{
    // The background isn't erased, so this must cover the whole client area, including the free
    // corner.
    dc.FillSolidRect(ClientRect(), trackColor);
}

void SkinScrollBar::DrawArrow(const CDC& dc, Part part) const
{
    const CRect rect = PartRect(part);
    const double shade = !IsAlive() ? 0 : part == pressed ? 0.3 : part == hovered ? 0.12 : 0;
    dc.FillSolidRect(rect, Mix(arrowColor, Opposite(arrowColor), shade));
    const Pointing pointing = part == Part::StartArrow ? (vertical ? Pointing::Up : Pointing::Left)
                                                       : (vertical ? Pointing::Down : Pointing::Right);
    DrawChevron(dc, rect.Center(), pointing, Scale(3), GlyphColor());
}

COLORREF SkinScrollBar::GlyphColor() const
{
    return Mix(arrowColor, Opposite(arrowColor), IsAlive() ? 0.65 : 0.25);
}

void SkinScrollBar::DrawThumb(const CDC& dc) const
{
    const double shade = IsDragging() ? 0.35 : hovered == Part::Thumb ? 0.18 : 0;
    const COLORREF color = Mix(thumbColor, Opposite(trackColor), shade);
    // The thumb is narrowed only across the bar. Its length must stay the one that ThumbTravel and
    // HitTest use.
    const CRect rect = PartRect(Part::Thumb).Shrunk(Scale(vertical ? 2 : 0), Scale(vertical ? 0 : 2));
    SmoothGraphics(dc, rect).FillRoundRect(rect, std::min(rect.Width(), rect.Height()) / 2, {color, color});
}

LRESULT GiveBarsToClient(LPARAM lParam, const std::function<LRESULT()>& standard)
{
    // Depending on wParam, lParam points to a RECT or to NCCALCSIZE_PARAMS, which begins with one,
    // so the cast fits both.
    RECT& area = *reinterpret_cast<RECT*>(lParam);
    const RECT window = area;
    const LRESULT result = standard();
    area = window;
    return result;
}
