#include "editor/timeline/timelinewindow.h"

#include "editor/timeline/resource.h"

TimelineWindow::TimelineWindow(TimelineProject& project) : CDialog(IDD_TIMELINE), project(project) {}

int TimelineWindow::HeightFor(int tracks) const
{
    return Scale(82 + 40 * tracks);
}

void TimelineWindow::RemoveFromTimeline()
{
    project.Remove(project.Selection());
}

void TimelineWindow::SplitAtPlayHead()
{
    if (project.GetCurrentItem()) project.SplitTrackAt(project.CurrentTrack(), project.playPositionMs);
}
