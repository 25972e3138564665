// Handles the mouse in the timeline: pressing, dragging and releasing.
#include "editor/timeline/timelinewindow.h"

#include "editor/project/content/mainpictures.h"
#include "editor/project/contentcopies.h"
#include "editor/timeline/hittests.h"

namespace {

constexpr UINT DragScrollInterval = 40; // milliseconds
constexpr int TipMilliseconds = 2000;
constexpr int CutReach = 2; // how far before a cut a click still means the cut

CPoint OnScreen(HWND window, CPoint point)
{
    ClientToScreen(window, &point);
    return point;
}

} // namespace

// The mark handles can be hit only while SelectedPart returns something. The play-head is tested
// first and so wins where handles overlap.
TimelineWindow::Grip TimelineWindow::HandleAt(CPoint point) const
{
    if (!layout.Ruler().Contains(point)) return Grip::None;
    if (layout.PlayHeadHandle(shownPositionMs).Contains(point)) return Grip::PlayHead;
    if (const auto marks = commands.SelectedPart()) {
        if (layout.MarkInHandle(marks->startMs).Contains(point)) return Grip::MarkIn;
        if (layout.MarkOutHandle(marks->endMs).Contains(point)) return Grip::MarkOut;
    }
    return Grip::None;
}

Element TimelineWindow::ElementAt(CPoint point) const
{
    return ElementAtPoint(layout, project.Content(), project.Selection(), point);
}

bool TimelineWindow::IsOnEndHandle(const Element& element, CPoint point) const
{
    const ProjectContent& content = project.Content();
    return content.CanSetEnd(element) &&
           layout.EndHandle(layout.ElementRect(content, element, layout.TrackAt(point))).Contains(point);
}

// A point on the ruler has no track, so a marker there can't be dragged.
bool TimelineWindow::CanDrag(const Element& element, CPoint point) const
{
    return element && element.kind != ElementKind::Transition && layout.TrackAt(point) >= 0 &&
           !project.Content().LockOf(element);
}

// Pressing.

void TimelineWindow::SelectAtPoint(CPoint point)
{
    if (const int track = layout.TrackAt(point); track >= 0) Select(ElementAt(point), track);
}

void TimelineWindow::Select(Element element, int track)
{
    // Set even if no element was hit, so that a click on an empty place still tells the project
    // which track is meant.
    element.track = track;
    const auto selected = [this] { return std::pair(project.CurrentTrackIndex(), project.Selection()); };
    const auto before = selected();
    project.Select(element);
    // A page may have several selected rows, and now only this one is meant.
    if (selected() == before) project.NotifyViews(UWM_SELECTION_CHANGED);
}

void TimelineWindow::BeginGrip(Grip taken, CPoint point)
{
    SetCapture(*this);
    // The timer continues scrolling while the mouse is held still beyond the edge, when no mouse
    // messages arrive.
    SetTimer(*this, DragTimer, DragScrollInterval, nullptr);
    grip = taken;
    pressPoint = mousePoint = point;
}

void TimelineWindow::OnLButtonDown(UINT, CPoint point)
{
    // Ignores the button while another one is dragging. Otherwise the press would overwrite `drag`
    // in the middle of that operation.
    if (grip != Grip::None) return;
    SetFocus(*this);
    const Element element = ElementAt(point);
    if (element.kind == ElementKind::Marker) {
        project.Select(element);
        project.NotifyViews(UWM_SHOW_TASK_PAGE, 0, MarkersTaskPage);
    } else if (const Grip handle = HandleAt(point); handle != Grip::None) {
        // Must come before DragTo, which decides by `grip` what to move.
        BeginGrip(handle, point);
        // A click beside the play-head means that place. But a click on it must not change the frame.
        if (handle == Grip::PlayHead && (point.x != layout.XOf(shownPositionMs) || CutAt(point.x, 0)))
            DragTo(point);
    } else if (layout.Ruler().Contains(point)) {
        BeginGrip(Grip::PlayHead, point);
        DragTo(point);
    } else {
        // Checks this before the selection, which may scroll the row.
        const bool draggable = CanDrag(element, point);
        // Only the kind, the element and the grabbed time are known yet. DragElementTo sets the
        // current time and track once the mouse has moved far enough.
        drag = {IsOnEndHandle(element, point) ? TimelineDrag::MoveEnd : TimelineDrag::Move, element,
                layout.TimeAt(point.x)};
        SelectAtPoint(point);
        if (draggable) BeginGrip(Grip::Element, point);
    }
}

void TimelineWindow::OnRButtonDown(UINT, CPoint point)
{
    if (grip != Grip::None) return;
    SetFocus(*this);
    drag = {TimelineDrag::Copy, ElementAt(point), layout.TimeAt(point.x)};
    SelectAtPoint(point);
    // Unlike the left button, this doesn't check the lock of the clip: copying leaves the source
    // unchanged, and TimelineDrag::Apply checks the lock of the target track.
    if (drag.element.kind == ElementKind::Item) BeginGrip(Grip::Element, point);
}

void TimelineWindow::OnDoubleClick(UINT keys, CPoint point)
{
    // Opens the properties only if the element under the mouse is the selected one. Any other
    // double-click acts as a normal press, so fast clicking on handles or the ruler still works.
    if (const Element element = ElementAt(point); element && element == project.Selection())
        Run(ID_CLIP_EDIT);
    else
        OnLButtonDown(keys, point);
}

// Moving.

void TimelineWindow::OnMouseMove(UINT, CPoint point)
{
    if (grip == Grip::None) return Hover(point);
    // Windows also sends this message when the mouse hasn't moved. Such messages must not start a
    // drag or move the play-head after a simple click.
    if (std::exchange(mousePoint, point) != point) DragTo(point);
}

void TimelineWindow::DragTo(CPoint point)
{
    // Beyond the edge, the time at the edge counts. OnDragTimer scrolls to reach later or earlier
    // times.
    point.x = std::clamp(point.x, layout.Ruler().left, layout.Ruler().right);
    if (grip == Grip::Element) return DragElementTo(point);

    int64_t ms = project.FrameTimeAt(std::clamp<int64_t>(layout.TimeAt(point.x), 0, project.GetDuration()));
    // Moves the play position together with the mark, so that the preview shows the first or last picture.
    if (grip == Grip::MarkIn && commands.SelectedPart()) {
        // Leaves at least 1 ms between the marks. The position is then read back from
        // SelectedPart, because MoveMarkIn can refuse the change.
        commands.MoveMarkIn(std::min(ms, commands.SelectedPart()->endMs - 1));
        ms = commands.SelectedPart()->startMs;
    } else if (grip == Grip::MarkOut && commands.SelectedPart()) {
        commands.MoveMarkOut(std::max(ms, commands.SelectedPart()->startMs + 1));
        ms = commands.SelectedPart()->endMs;
    }
    // Moves the play-head to the first frame at or after the cut. The limit is needed for a cut at
    // the end of the project, where no frame may follow.
    if (grip == Grip::PlayHead)
        if (const auto cut = CutAt(point.x, layout.Scale(CutReach)))
            ms = std::min(project.GetCurrentSequence().FirstFrameFrom(*cut), project.GetDuration());
    tipMs = ms;
    Invalidate();
    if (ms != project.PlayPosition()) project.SetPlayPosition(ms);
}

// A pixel stands for many frames, or a cut is between two frames. If the user clicks on a cut, the play-head
// must not stop at the frame before it, because a new clip would then be inserted before the previous one.
// So a click up to `reach` pixels before a cut also means it.
std::optional<int64_t> TimelineWindow::CutAt(int x, int reach) const
{
    const Sequence& sequence = project.GetCurrentSequence();
    const int64_t clickedMs = layout.TimeAt(x),
                  frameMs = project.FrameTimeAt(std::max<int64_t>(clickedMs, 0));
    // The current track has priority. The main picture track at the clicked time is searched only
    // if the current one has no cut here.
    for (const int track : {project.CurrentTrackIndex(), MainPictures(sequence).TrackAt(clickedMs)}) {
        std::optional<int64_t> nearest;
        const auto consider = [&](int64_t ms) {
            const int distance = layout.XOf(ms) - x;
            // The first test accepts a cut at this pixel or up to `reach` pixels to the right. The
            // second accepts one between the frame's start and the clicked time: if the frame
            // starts at 1000 and the click means 1030, a cut at 1010 counts, however many pixels
            // lie between.
            const bool isClicked = (distance >= 0 && distance <= reach) || (frameMs < ms && ms <= clickedMs);
            if (isClicked && (!nearest || std::abs(ms - clickedMs) < std::abs(*nearest - clickedMs)))
                nearest = ms;
        };
        if (const Track* row = sequence.GetTrack(track))
            for (const TimelineItem& item : row->items) {
                consider(item.startMs);
                consider(item.EndMs());
            }
        if (nearest) return nearest;
    }
    return {};
}

void TimelineWindow::DragElementTo(CPoint point)
{
    const CPoint way = point - pressPoint;
    // Small movements still count as a click. Only a copy can change the track, so for the other
    // kinds vertical movement doesn't start a drag. Once started, the drag continues even if the
    // mouse returns to where it was pressed.
    if (!dragged && !IsDrag(drag.kind == TimelineDrag::Copy ? way : CPoint(way.x, 0))) return;
    drag.timeMs = layout.TimeAt(point.x);
    drag.track = drag.kind == TimelineDrag::Copy ? layout.TrackAt(point) : project.CurrentTrackIndex();
    // Each step starts again from the project's content. Applying the drag to the result of the
    // previous step would add up the movements, and the index in drag.element might then mean
    // another clip.
    if (dragged)
        dragged->content = project.Content(); // reuses the memory
    else
        dragged.emplace().content = CopyContent(project.Content());
    dragged->outline = {};
    dragged->element = drag.Apply(dragged->content);
    if (dragged->element) {
        const TimeSpan span = dragged->content.SpanOf(dragged->element);
        tipMs = drag.kind == TimelineDrag::MoveEnd ? span.endMs : span.startMs;
    }
    // While a clip jumps between the possible places, its outline follows the mouse.
    if (drag.element.kind == ElementKind::Item && drag.kind != TimelineDrag::MoveEnd && drag.track >= 0) {
        // Uses the span in the unchanged project, moved by the distance of the mouse, and not the
        // place that Apply has found.
        const TimeSpan span = project.Content().SpanOf(drag.element);
        dragged->outline = layout.ElementRect(project.Content(), drag.element, drag.track);
        dragged->outline.left = layout.XOf(span.startMs + drag.timeMs - drag.grabTimeMs);
        dragged->outline.right = layout.XOf(span.endMs + drag.timeMs - drag.grabTimeMs) - 1;
    }
    if (drag.kind == TimelineDrag::Copy)
        SetCursor(LoadCursorW(nullptr, dragged->element ? IDC_SIZEALL : IDC_NO));
    Invalidate();
}

LRESULT TimelineWindow::OnTimer(WPARAM timer, LPARAM)
{
    if (timer == DragTimer) OnDragTimer();
    if (timer == ReportTimer) {
        KillTimer(*this, ReportTimer);
        PostMessageW(*this, UWM_SAVE_REPORT, 0, 0); // timers also run while a command waits for a disk
    }
    if (timer == DropTimer) {
        // When the work has ended, the timer is stopped but Refresh still runs once more, so the
        // final state is shown.
        if (!drops.IsBusy()) KillTimer(*this, DropTimer);
        Refresh();
    }
    return 0;
}

// Dragging beyond the edge of the tracks scrolls the timeline.
void TimelineWindow::OnDragTimer()
{
    const CRect area = layout.TrackArea();
    const int beyond = mousePoint.x - std::clamp(mousePoint.x, area.left, area.right - 1);
    if (grip == Grip::None || !beyond) return;
    // Scrolls faster the further away the mouse is. At 100%, 10 pixels left of the area give -10 -
    // 8 = -18 pixels per tick.
    ScrollBy(beyond + (beyond < 0 ? -Scale(8) : Scale(8)), 0);
    // The mouse may not have moved, but after scrolling it is at another time, so the drag must be
    // calculated again.
    DragTo(mousePoint);
}

// Releasing.

void TimelineWindow::OnLButtonUp(UINT, CPoint)
{
    // Releasing the left button doesn't end a copy, which belongs to the right button.
    if (grip != Grip::Element || drag.kind != TimelineDrag::Copy) FinishDrag();
}

void TimelineWindow::OnRButtonUp(UINT, CPoint point)
{
    // Ignores the right button during a drag with the left one. Without any grip it goes on,
    // because a right click beside the clips must also open a menu.
    if (grip != Grip::None && (grip != Grip::Element || drag.kind != TimelineDrag::Copy)) return;
    // Must be read before FinishDrag, which clears `dragged`. After a drag no menu appears, even
    // if the clip couldn't be placed.
    const bool wasDrag = dragged.has_value();
    FinishDrag();
    if (wasDrag) return;
    if (layout.HeaderColumn().Contains(point) || layout.Readout().Contains(point))
        ShowMenu(IDR_TRACK_MAN, OnScreen(*this, point));
    else if (layout.TrackArea().Contains(point))
        ShowMenu(IDR_COMMON_EDIT, OnScreen(*this, point));
}

void TimelineWindow::FinishDrag()
{
    const bool lands = dragged && dragged->element;
    // Releases the mouse and stops the timer before the project is changed, because Drop may show
    // a message to the user. `lands` must be read before this, and Drop gets a copy of `drag`,
    // which a new press can't change.
    EndGrip();
    if (lands) commands.Drop(TimelineDrag(drag));
}

void TimelineWindow::EndGrip()
{
    // Clears the grip first, because ReleaseCapture sends WM_CAPTURECHANGED before it returns. If
    // that leads here again, the second call does nothing.
    if (std::exchange(grip, Grip::None) == Grip::None) return;
    KillTimer(*this, DragTimer);
    if (GetCapture() == *this) ReleaseCapture();
    if (dragged) RecycleContent(std::move(dragged->content));
    dragged.reset();
    tipMs.reset();
    Invalidate();
}

// Moving without a pressed button.

void TimelineWindow::Hover(CPoint point)
{
    if (grip != Grip::None) return;
    const bool onRuler = layout.Ruler().Contains(point);
    std::optional<int64_t> ms;
    if (onRuler) {
        ms = std::max<int64_t>(layout.TimeAt(point.x), 0);
        // Windows reports the leaving only once for each request, so it is requested again with
        // each movement on the ruler.
        TRACKMOUSEEVENT leaving{sizeof leaving, TME_LEAVE, *this};
        TrackMouseEvent(&leaving);
    }
    if (std::exchange(tipMs, ms) != ms) Invalidate();

    const Element marker = onRuler ? ElementAt(point) : Element{};
    // Keeps the tip as it is while the mouse stays on the same marker. Otherwise it would be
    // created again with each movement.
    if (std::exchange(hoveredMarker, marker) == marker) return;
    markerTip.reset();
    if (!marker || !markerTip.emplace(GetAncestor(*this, GA_ROOT)).Create()) return;
    markerTip->SetTipText(project.Content().markers[marker.index].name);
    markerTip->ShowAt(OnScreen(*this, CPoint(point.x, layout.Ruler().bottom + Scale(12))), TipMilliseconds);
}

LRESULT TimelineWindow::OnSetCursor(WPARAM window, LPARAM)
{
    // The message also arrives for child windows, and FALSE lets them have their own cursor.
    if (HWND(window) != *this) return FALSE;
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    const Element element = ElementAt(point);
    const wchar_t* cursor = drops.IsBusy() ? IDC_APPSTARTING : IDC_ARROW;
    // The order matters: handles come before the body of an element, because an end handle lies
    // within it. The move cursor appears only over the selected element, although a press on
    // another one can drag it too.
    if (element.kind == ElementKind::Marker)
        cursor = IDC_HAND;
    else if (HandleAt(point) != Grip::None || (CanDrag(element, point) && IsOnEndHandle(element, point)))
        cursor = IDC_SIZEWE;
    else if (CanDrag(element, point) && element == project.Selection())
        cursor = IDC_SIZEALL;
    SetCursor(LoadCursorW(nullptr, cursor));
    return TRUE;
}
