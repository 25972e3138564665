// Where everything lies in the timeline window, in pixels of its client area: the regions, the rows, and
// time along x at some zoom and scroll position.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "framework/geometry.h"

class TimelineLayout
{
public:
    static constexpr int LowestZoom = 1, NormalZoom = 10, HighestZoom = 19;

    int Scale(int pixels) const { return MulDiv(pixels, dpi, 96); }
    int HeightFor(int tracks) const;

    // The regions.
    CRect Toolbar() const;
    CRect Ruler() const;
    CRect Readout() const; // left of the ruler
    CRect HeaderColumn() const;
    CRect TrackArea() const;
    CRect HorizontalBar() const;
    CRect VerticalBar() const;
    // Across the header column and the track area. It may lie out of sight.
    CRect Row(int track) const;
    int TrackAt(CPoint point) const; // -1 when there is none

    // Time. At the normal zoom two minutes fill the track area.
    double Zoom() const;
    double PixelsPerMs() const;
    int XOf(int64_t ms) const; // not far beyond the track area, wherever the time lies
    int64_t TimeAt(int x) const;
    TimeSpan VisibleSpan() const;

    // What is on the ruler and the rows.
    CRect PlayHeadHandle(int64_t ms) const;
    CRect MarkInHandle(int64_t ms) const;
    CRect MarkOutHandle(int64_t ms) const;
    CRect ElementRect(const ProjectContent& content, const Element& element, int track) const;
    // The part of an element that drags its end.
    CRect EndHandle(const CRect& element) const;

    // Scrolling. Each keeps the position within its range.
    CSize ScrollRange() const;
    CPoint ScrollPosition() const { return scroll; }
    void ScrollTo(CPoint position);
    // Turns to the page that holds the time, unless it is in sight.
    void Follow(int64_t ms);
    int ZoomLevel() const { return zoomLevel; }
    // The time comes to lie at that x, as far as scrolling can bring it there.
    void SetZoomLevel(int level, int64_t anchorMs, int x);
    void SetSize(CSize size, int newDpi);
    void SetContent(const ProjectContent& content);

private:
    int Origin() const; // the x of time 0 before scrolling
    int PageWidth() const;
    int Offset(int64_t ms) const;

    CSize client;
    int dpi = 96;
    int trackCount = 0;
    int64_t timelineLengthMs = Sequence::ShortestTimelineMs;
    int zoomLevel = NormalZoom;
    CPoint scroll;
};
