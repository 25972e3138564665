// Reads the path data that callout shapes are written in.
//
// It is a list of segments between semicolons, each a letter and numbers between blanks: M moves, L, H and V
// draw lines (L with several points a polygon), C Bezier curves, S a curve through its points, A a rectangle,
// and Z closes. Small letters count from the current point.
#pragma once

#include <string_view>

#include "editor/effects/pixels/coverage.h"

// Every M begins a sub-path. Each, with its control points and the origin, is stretched over the whole
// rectangle.
Figures ShapeFigures(std::string_view path, const FloatRect& rect);
