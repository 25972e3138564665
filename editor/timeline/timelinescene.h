// Everything that is needed to paint the timeline.
#pragma once

#include "editor/effects/libraryentry.h"
#include "editor/project/content/filmsounds.h"
#include "editor/timeline/timelinecolors.h"
#include "editor/timeline/timelinelayout.h"

struct TimelineScene
{
    const TimelineLayout& layout;
    const ProjectContent& content;            // during a drag: with its result
    SoundSync& soundSync;                     // of this content
    SoundSync& soundSyncBefore;               // of the content before the drag, or the same
    const std::vector<LibraryEntry>& effects; // by id
    int currentTrack = -1;
    Element selection, cutItem;
    std::optional<TimeSpan> marks;
    int64_t playPositionMs = 0;
    std::optional<int64_t> tipMs; // at the mouse position on the ruler
    CRect dragOutline;
    TimelineColors colors;
};

// Limits drawing to the rectangle while an object of this class exists.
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
