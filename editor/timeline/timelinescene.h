// All that one picture of the timeline shows.
#pragma once

#include "editor/timeline/timelinecolors.h"
#include "editor/timeline/timelinelayout.h"

struct TimelineScene
{
    const TimelineLayout& layout;
    const ProjectContent& content; // during a drag, as it would be after the release
    int currentTrack = -1;
    Element selection, cutItem;
    std::optional<TimeSpan> marks;
    int64_t playPositionMs = 0;
    std::optional<int64_t> tipMs; // under the mouse on the ruler
    CRect dragOutline;
    TimelineColors colors;
};

// Nothing is drawn outside the rectangle while it lives.
class ClipGuard
{
public:
    ClipGuard(HDC dc, const CRect& rect) : dc(dc), saved(SaveDC(dc))
    {
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    }
    ClipGuard(const ClipGuard&) = delete;
    ~ClipGuard() { RestoreDC(dc, saved); }

private:
    HDC dc;
    int saved;
};
