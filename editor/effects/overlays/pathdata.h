// Reads the path data of callout shapes.
//
// It is a list of segments, separated by semicolons. Each consists of a letter and numbers: M moves; L, H and
// V draw lines; C draws Bezier curves; S draws a curve through its points; A draws a rectangle; Z closes the
// path. Small letters use coordinates relative to the current point.
#pragma once

#include <string_view>

#include "editor/effects/pixels/coverage.h"

// Every M starts a new part of the shape. Each part, including its control points and the origin, is scaled
// to the whole rectangle.
std::vector<Figures> ShapeParts(std::string_view path, const FloatRect& rect);

// Only tests and unused code call this.

// Returns the area in the path's own coordinates that is scaled to the rectangle, for each part.
std::vector<FloatRect> MeasurePathBounds(std::string_view path);
