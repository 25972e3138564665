// Places the handles of a rectangle, and reads the points of a shape.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <vector>

#include "framework/geometry.h"
#include "framework/text.h"

enum RectEdge
{
    TopEdge,
    BottomEdge,
    LeftEdge,
    RightEdge
};
// Returns the square handle in the middle of an edge.
CRect EdgeHandleRect(const RECT& rect, int side, int edge);

// Reads the points of a text like "10 20 30 40" and adds the base to each. A single number is used for both
// coordinates, and a missing last y is 0. There is always at least one point.
std::vector<Gdiplus::PointF> ParsePointList(std::string_view text, std::string_view delimiter, float baseX,
                                            float baseY);
