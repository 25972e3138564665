// One line of large outlined text at the top left of a window, coloured from the left up to a position. The
// text is made of segments that each last for a length in the caller's units.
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
    // The pixels of text that are coloured: all of them for a position outside the segments.
    int SplitPoint(int position) const;

    // Over what the window shows, or without flicker on light grey. False outside the segments.
    bool DrawProgress(int position) const;
    bool DrawProgressBuffered(int position) const;

private:
    void Draw(const CDC& dc, int position) const;

    HWND window = nullptr;
    CFont font;
    std::vector<Segment> segments;
    int start = 0;
};
