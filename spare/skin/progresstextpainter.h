// Draws one line of large outlined text at the top left of a window, and colours it from the left up to a
// position. The text consists of segments, each with a length in the caller's unit.
#pragma once

#include <optional>
#include <vector>

#include "framework/dc.h"
#include "framework/font.h"

class ProgressTextPainter
{
public:
    struct Segment
    {
        CString text;
        int length;
    };
    struct Place
    {
        size_t segment;
        int offset;
    };

    ProgressTextPainter();

    void SetWindow(HWND newWindow) { window = newWindow; }
    void SetSegments(std::vector<Segment> newSegments, int newStart);
    std::optional<Place> FindSegment(int position) const;
    // Returns how many pixels of the text are coloured. A position outside the segments colours all of them.
    int SplitPoint(int position) const;

    // Draws over the window's content, or without flicker on light grey. Returns false outside the segments.
    bool DrawProgress(int position) const;
    bool DrawProgressBuffered(int position) const;

private:
    void Draw(const CDC& dc, int position) const;

    HWND window = nullptr;
    CFont font;
    std::vector<Segment> segments;
    int start = 0;
};
