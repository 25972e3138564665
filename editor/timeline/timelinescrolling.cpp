// Handles the scroll bars, the mouse wheel and the zoom, and follows the play position.
#include "editor/timeline/timelinewindow.h"

#include "editor/timeline/chosencolors.h"

namespace {

constexpr int LineStep = 20, WheelStep = 60, SmallestThumb = 24; // at 100% scaling

// The scroll bar counts in pixels. Its thumb shows the visible part.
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

// Returns the number of pixels to scroll.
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
    const TimelineColors colors = CurrentTimelineColors();
    for (SkinScrollBar* bar : std::initializer_list<SkinScrollBar*>{&hScrollBar, &vScrollBar}) {
        bar->notifyParent = true;
        bar->corner = false;
        bar->pageSize = 1; // defines the size of a page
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
    // The zoom slider sends the same message.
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
        // Touchpads send many small steps, which are added up.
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

// Centres the play position.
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

void TimelineWindow::OnRenderPosition()
{
    // Doesn't scroll while the user drags the play position.
    if (grip == Grip::None || grip == Grip::Element) FollowPlayHead();
}

void TimelineWindow::FollowPlayHead()
{
    // Edits also send this notice, but must not scroll away from the edited place.
    const int64_t before = std::exchange(shownPositionMs, project.PlayPosition());
    if (before == shownPositionMs) return;
    const CPoint scrolled = layout.ScrollPosition();
    if (grip == Grip::None) layout.Follow(shownPositionMs);
    if (layout.ScrollPosition() != scrolled) return ScrollBy(0, 0);

    CRect changed[]{layout.PlayHeadHandle(before), layout.PlayHeadHandle(shownPositionMs), layout.Readout()};
    changed[0].bottom = changed[1].bottom = layout.TrackArea().bottom;
    for (const CRect& rect : changed) InvalidateRect(*this, &rect, FALSE);
}
