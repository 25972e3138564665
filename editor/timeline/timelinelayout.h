// Calculates the places of everything in the timeline window, in client coordinates: the areas, the tracks,
// and the positions of times for the current zoom and scroll position.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "framework/geometry.h"

class TimelineLayout
{
public:
    static constexpr int LowestZoom = 1, NormalZoom = 10, HighestZoom = 19;

    int Scale(int pixels) const { return MulDiv(pixels, dpi, 96); }

    // The areas.
    CRect Toolbar() const;
    CRect Ruler() const;
    CRect Readout() const; // left of the ruler
    CRect HeaderColumn() const;
    CRect TrackArea() const;
    CRect HorizontalBar() const;
    CRect VerticalBar() const;
    // Includes the header and the track area. It may be outside the visible part.
    CRect Row(int track) const;
    int TrackAt(CPoint point) const; // -1 if there is none

    // Times. At the normal zoom level, the track area shows two minutes.
    double Zoom() const;
    double PixelsPerMs() const;
    int XOf(int64_t ms) const; // limited to a range slightly larger than the track area
    int64_t TimeAt(int x) const;
    TimeSpan VisibleSpan() const;

    // Items on the ruler and the tracks.
    CRect PlayHeadHandle(int64_t ms) const;
    CRect MarkInHandle(int64_t ms) const;
    CRect MarkOutHandle(int64_t ms) const;
    CRect ElementRect(const ProjectContent& content, const Element& element, int track) const;
    // Returns the part of an element where its end can be dragged.
    CRect EndHandle(const CRect& element) const;

    // Scrolling. The functions keep the position within its range.
    CSize ScrollRange() const;
    CPoint ScrollPosition() const { return scroll; }
    void ScrollTo(CPoint position);
    // Scrolls by pages until the time is visible.
    void Follow(int64_t ms);
    int ZoomLevel() const { return zoomLevel; }
    // Keeps this time at the position x, as far as scrolling allows.
    void SetZoomLevel(int level, int64_t anchorMs, int x);
    void SetSize(CSize size, int newDpi);
    void SetContent(const ProjectContent& content);

private:
    int Origin() const; // the position of time 0 without scrolling
    int PageWidth() const;
    int Offset(int64_t ms) const;

    CSize client;
    int dpi = 96;
    int trackCount = 0;
    int64_t timelineLengthMs = Sequence::ShortestTimelineMs;
    int zoomLevel = NormalZoom;
    CPoint scroll;
};
