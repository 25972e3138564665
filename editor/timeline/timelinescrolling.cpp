// What of the timeline is in sight: its bars, the wheel, the zoom, and following the play-head.
#include "editor/timeline/timelinewindow.h"

namespace {

constexpr int LineStep = 20, WheelStep = 60, SmallestThumb = 24; // unscaled pixels
constexpr WPARAM PlaybackStopped = 2;

// The bar counts pixels, and its thumb is as long as the share that is in sight.
void SyncBar(SkinScrollBar& bar, int position, int range, int page)
{
    const int unscaledTrack = MulDiv(page, 96, bar.Scale(96)) - 2 * SkinScrollBar::BarSize;
    const int thumb = std::max(SmallestThumb, MulDiv(unscaledTrack, page, std::max(page + range, 1)));
    if (std::exchange(bar.thumbSize, thumb) != thumb) bar.Invalidate();
    bar.limit = range + 1;
    bar.position = position;
    bar.SyncWithTarget();
    bar.Show(range > 0);
}

// The pixels by which a step of a bar moves.
int Way(WPARAM step, int position, int line, int page)
{
    switch (LOWORD(step)) {
    case SB_LINELEFT:
        return -line;
    case SB_LINERIGHT:
        return line;
    case SB_PAGELEFT:
        return -page;
    case SB_PAGERIGHT:
        return page;
    case SB_THUMBPOSITION:
        return int(step >> 16) - position;
    default:
        return 0;
    }
}

} // namespace

void TimelineWindow::CreateScrollBars()
{
    const TimelineColors colors;
    for (SkinScrollBar* bar : std::initializer_list<SkinScrollBar*>{&hScrollBar, &vScrollBar}) {
        bar->notifyParent = true;
        bar->corner = false;
        bar->pageSize = 1; // how far a page goes is said here
        bar->Create(*this);
        bar->SetColors(colors.ground, bar->thumbColor, colors.ground);
    }
}

void TimelineWindow::SyncScrollBars()
{
    const CPoint position = layout.ScrollPosition();
    SyncBar(hScrollBar, position.x, layout.ScrollRange().cx, layout.TrackArea().Width());
    SyncBar(vScrollBar, position.y, layout.ScrollRange().cy, layout.TrackArea().Height());
}

void TimelineWindow::ScrollBy(int x, int y)
{
    layout.ScrollTo(layout.ScrollPosition() + CPoint(x, y));
    SyncScrollBars();
    Invalidate();
}

LRESULT TimelineWindow::OnHScroll(WPARAM step, LPARAM control)
{
    // The zoom slider says the same message.
    if (!control)
        ScrollBy(Way(step, layout.ScrollPosition().x, Scale(LineStep), layout.TrackArea().Width()), 0);
    return 0;
}

LRESULT TimelineWindow::OnVScroll(WPARAM step, LPARAM)
{
    ScrollBy(0, Way(step, layout.ScrollPosition().y, Scale(LineStep), layout.TrackArea().Height()));
    return 0;
}

LRESULT TimelineWindow::OnMouseWheel(WPARAM wParam, LPARAM lParam)
{
    const int turn = GET_WHEEL_DELTA_WPARAM(wParam);
    CPoint point = CPoint::FromMessage(lParam);
    ScreenToClient(*this, &point);
    if (wParam & MK_CONTROL) {
        // A touchpad sends small parts of a notch.
        if ((zoomTurn > 0) != (turn > 0)) zoomTurn = 0;
        zoomTurn += turn;
        const int levels = zoomTurn / WHEEL_DELTA;
        zoomTurn %= WHEEL_DELTA;
        if (levels) layout.SetZoomLevel(layout.ZoomLevel() + levels, layout.TimeAt(point.x), point.x);
    } else if (wParam & MK_SHIFT || layout.ScrollRange().cy == 0)
        ScrollBy(-MulDiv(turn, Scale(WheelStep), WHEEL_DELTA), 0);
    else
        ScrollBy(0, -MulDiv(turn, layout.Row(0).Height(), WHEEL_DELTA));
    Refresh();
    return 0;
}

LRESULT TimelineWindow::OnZoomSlider(WPARAM, LPARAM level)
{
    ApplyZoom(int(level));
    return 0;
}

// The play-head comes to the middle.
void TimelineWindow::ApplyZoom(int level)
{
    if (level == layout.ZoomLevel()) return;
    layout.SetZoomLevel(level, shownPositionMs, layout.TrackArea().Center().x);
    Refresh();
}

void TimelineWindow::ShowRow(int track)
{
    if (track < 0) return;
    const CRect row = layout.Row(track), area = layout.TrackArea();
    ScrollBy(0, std::min(row.top - area.top, std::max(row.bottom - area.bottom, 0L)));
}

LRESULT TimelineWindow::OnRenderPosition(WPARAM state, LPARAM ms)
{
    // The play-head that the user holds stays in the user's hand.
    if (grip != Grip::None && grip != Grip::Element) return 0;
    project.playPositionMs = state == PlaybackStopped ? 0 : ms;
    FollowPlayHead();
    return 0;
}

void TimelineWindow::FollowPlayHead()
{
    // An edit says so too, and must not take the view away from where it was made.
    const int64_t before = std::exchange(shownPositionMs, project.playPositionMs);
    if (before == shownPositionMs) return;
    const CPoint scrolled = layout.ScrollPosition();
    if (grip == Grip::None) layout.Follow(shownPositionMs);
    if (layout.ScrollPosition() != scrolled) return ScrollBy(0, 0);

    CRect changed[]{layout.PlayHeadHandle(before), layout.PlayHeadHandle(shownPositionMs), layout.Readout()};
    changed[0].bottom = changed[1].bottom = layout.TrackArea().bottom;
    for (const CRect& rect : changed) InvalidateRect(*this, &rect, FALSE);
}
