/*
 * Derives the areas of the window from the ruler: the track area lies below it, and the header
 * column, scroll bars and rows follow from these two. Offset turns a time into a distance from
 * time 0, XOf adds the origin and subtracts the scroll position, and TimeAt reverses this for the
 * mouse. Changes of size, zoom or content end in ScrollTo, which limits the position to the new
 * range.
 */
#include "editor/timeline/timelinelayout.h"

#include <cmath>

namespace {

// At 100% scaling.
constexpr int ToolbarHeight = 36, RulerHeight = 34, RowHeight = 40, HeaderWidth = 118, BarSize = 12;
constexpr int Lead = 12; // space for the handles before time 0 and after the end
constexpr int HandleHeight = 16, HandleWidth = 11, MarkerSize = 10;
constexpr int LaneHeight = 16, TransitionHeight = 14, NarrowestBlock = 14, StackStep = 6, MostStacked = 3;

} // namespace

CRect TimelineLayout::Toolbar() const
{
    return {0, 0, int(client.cx), Scale(ToolbarHeight)};
}

CRect TimelineLayout::Ruler() const
{
    const int left = Scale(HeaderWidth), top = Scale(ToolbarHeight);
    // In a window narrower than the header column, the ruler gets the width 0 instead of a
    // negative one.
    return {left, top, std::max(left, int(client.cx) - Scale(BarSize)), top + Scale(RulerHeight)};
}

CRect TimelineLayout::Readout() const
{
    const CRect ruler = Ruler();
    return CRect(0, ruler.top, ruler.left, ruler.bottom);
}

CRect TimelineLayout::HeaderColumn() const
{
    const CRect area = TrackArea();
    return CRect(0, area.top, area.left, area.bottom);
}

CRect TimelineLayout::TrackArea() const
{
    const CRect ruler = Ruler();
    return CRect(ruler.left, ruler.bottom, ruler.right, std::max(ruler.bottom, client.cy - Scale(BarSize)));
}

CRect TimelineLayout::HorizontalBar() const
{
    const CRect area = TrackArea();
    return CRect(area.left, area.bottom, area.right, area.bottom + Scale(BarSize));
}

CRect TimelineLayout::VerticalBar() const
{
    const CRect area = TrackArea();
    return CRect(area.right, area.top, area.right + Scale(BarSize), area.bottom);
}

CRect TimelineLayout::Row(int track) const
{
    const CRect ruler = Ruler();
    const int top = ruler.bottom + track * Scale(RowHeight) - scroll.y;
    return CRect(0, top, ruler.right, top + Scale(RowHeight));
}

int TimelineLayout::TrackAt(CPoint point) const
{
    // Must come before the division, which rounds towards 0: a point slightly above the first row
    // would otherwise count as track 0.
    if (!TrackArea().Contains(point) && !HeaderColumn().Contains(point)) return -1;
    const int track = (point.y - Row(0).top) / Scale(RowHeight);
    return track < trackCount ? track : -1;
}

double TimelineLayout::Zoom() const
{
    // Level 11 gives 5 * (1 + 1) = 10 and level 9 gives 1/10. The ends of the range, 19 and 1,
    // give 50 and 1/50.
    const double factor = 5.0 * (std::abs(zoomLevel - NormalZoom) + 1);
    return zoomLevel == NormalZoom ? 1 : zoomLevel > NormalZoom ? factor : 1 / factor;
}

int TimelineLayout::Origin() const
{
    return Scale(HeaderWidth) + Scale(Lead);
}

int TimelineLayout::PageWidth() const
{
    // At least 1, because TimeAt divides by a scale made from this width and Follow divides by the
    // width itself.
    return std::max(1, Ruler().Width() - 2 * Scale(Lead));
}

double TimelineLayout::PixelsPerMs() const
{
    return PageWidth() * Zoom() / Sequence::ShortestTimelineMs;
}

int TimelineLayout::Offset(int64_t ms) const
{
    // The limit keeps the result within an int and leaves room to add the origin and subtract the
    // scroll position.
    return int(std::lround(std::clamp(ms * PixelsPerMs(), -1e9, 1e9)));
}

int TimelineLayout::XOf(int64_t ms) const
{
    // GDI doesn't draw shapes with very large coordinates.
    constexpr int Beyond = 10000;
    return std::clamp<int>(Origin() + Offset(ms) - scroll.x, -Beyond, client.cx + Beyond);
}

int64_t TimelineLayout::TimeAt(int x) const
{
    return std::llround((x - Origin() + scroll.x) / PixelsPerMs());
}

TimeSpan TimelineLayout::VisibleSpan() const
{
    return {TimeAt(Ruler().left), TimeAt(Ruler().right)};
}

CRect TimelineLayout::PlayHeadHandle(int64_t ms) const
{
    // The width is odd, so that the time is at the middle pixel. At 100%, half is 6 and the handle
    // covers 13 pixels, from 6 before to 6 after it.
    const int half = Scale(HandleWidth) / 2 + 1;
    return {CPoint(XOf(ms) - half, Ruler().top + Scale(2)), CSize(2 * half + 1, Scale(HandleHeight))};
}

CRect TimelineLayout::MarkInHandle(int64_t ms) const
{
    // Ends where the mark-out handle of the same time begins, so the two don't overlap even if the
    // marks are very close.
    return MarkOutHandle(ms).Moved(-Scale(HandleWidth), 0);
}

CRect TimelineLayout::MarkOutHandle(int64_t ms) const
{
    return {CPoint(XOf(ms), Ruler().top + Scale(2 + HandleHeight)),
            CSize(Scale(HandleWidth), Scale(HandleHeight - 2))};
}

CRect TimelineLayout::ElementRect(const ProjectContent& content, const Element& element, int track) const
{
    const TimeSpan span = content.SpanOf(element);
    const int left = XOf(span.startMs), right = XOf(span.endMs);
    const CRect row = Row(track).Shrunk(0, Scale(3));
    const int blockEnd = std::max(right, left + Scale(NarrowestBlock));
    switch (element.kind) {
    case ElementKind::Marker:
        return {CPoint(left - Scale(MarkerSize) / 2, Ruler().bottom - Scale(MarkerSize + 2)),
                CSize(Scale(MarkerSize), Scale(MarkerSize))};
    case ElementKind::Item:
        return CRect(left, row.top, std::max(right, left + 1), row.bottom);
    case ElementKind::Transition:
        // A short transition is widened to the left, because its right edge must stay at its end
        // time.
        return CRect(std::min(left, right - Scale(NarrowestBlock)), row.top, right,
                     row.top + Scale(TransitionHeight));
    case ElementKind::EffectEntry: {
        // Effects that start at the same time are drawn with an offset, so that each can be clicked.
        const std::vector<EffectEntry>& entries = content.sequence.tracks[element.track].effectSet.entries;
        const auto covers = [&](size_t i) {
            return i < entries.size() && XOf(entries[i].startMs) < left + Scale(NarrowestBlock) / 2;
        };
        // Counts the following entries that start almost at the same place, up to three. Of five
        // entries at one time, the last stays at the bottom, and the others are raised by 1, 2, 3
        // and 3 steps.
        int above = 0;
        while (above < MostStacked && covers(element.index + above + 1)) ++above;
        return CRect(left, row.bottom - Scale(LaneHeight), blockEnd, row.bottom)
            .Moved(0, -above * Scale(StackStep));
    }
    default:
        return CRect(left, row.top + Scale(3), blockEnd, row.bottom - Scale(3));
    }
}

CRect TimelineLayout::EndHandle(const CRect& element) const
{
    // At most half of the element, so that a narrow one can still be grabbed elsewhere to move it.
    const int width = std::min(Scale(8), element.Width() / 2);
    return CRect(element.right - width, element.top, element.right, element.bottom);
}

CSize TimelineLayout::ScrollRange() const
{
    // Adds half a page after the end of a long project, so that the user can add clips there.
    const int beyondPage = Offset(timelineLengthMs) - PageWidth();
    // If a page has 1000 pixels and the project needs 1500, the range is 500 + 500 = 1000.
    return {beyondPage > 0 ? beyondPage + PageWidth() / 2 : 0,
            std::max(0, trackCount * Scale(RowHeight) - TrackArea().Height())};
}

void TimelineLayout::ScrollTo(CPoint position)
{
    const CSize range = ScrollRange();
    scroll = CPoint(std::clamp(position.x, 0L, range.cx), std::clamp(position.y, 0L, range.cy));
}

void TimelineLayout::Follow(int64_t ms)
{
    const int x = Offset(ms);
    // Goes to the start of the page that contains the time: with pages of 1000 pixels, x = 2300
    // scrolls to 2000.
    if (x < scroll.x || x > scroll.x + PageWidth()) ScrollTo(CPoint(x - x % PageWidth(), scroll.y));
}

void TimelineLayout::SetZoomLevel(int level, int64_t anchorMs, int x)
{
    zoomLevel = std::clamp(level, LowestZoom, HighestZoom);
    // This is XOf solved for the scroll position. The new zoom level must be set before, because
    // Offset uses it.
    ScrollTo(CPoint(Origin() + Offset(anchorMs) - x, scroll.y));
}

void TimelineLayout::SetSize(CSize size, int newDpi)
{
    // Must be read before the size and dpi change, because TimeAt depends on both. The time at the
    // origin then stays there, as far as the range allows.
    const int64_t firstMs = TimeAt(Origin());
    client = size;
    dpi = newDpi;
    ScrollTo(CPoint(Offset(firstMs), scroll.y));
}

void TimelineLayout::SetContent(const ProjectContent& content)
{
    trackCount = content.sequence.TrackCount();
    // Captions and other records may be after the last clip and must be visible there.
    timelineLengthMs = content.sequence.GetTimelineLength();
    const auto reach = [&](ElementKind kind, int track) {
        for (int i = 0; i < content.Count(kind, track); ++i)
            timelineLengthMs = std::max(timelineLengthMs, content.SpanOf({kind, i, track}).endMs);
    };
    using enum ElementKind;
    for (const ElementKind kind : {Caption, Callout, CursorEffect, QuizItem, Marker}) reach(kind, -1);
    for (int track = 0; track < trackCount; ++track) reach(EffectEntry, track);
    // The range may have become smaller, so the old position is limited again.
    ScrollTo(scroll);
}
