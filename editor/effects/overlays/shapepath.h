// Callouts: a shape given as path data, with a picture and a text inside it.
//
// Path data is a list of segments between semicolons, each a letter and numbers between blanks: M moves, L, H
// and V draw lines (L with several points a polygon), C Bezier curves, S a curve through its points, A a
// rectangle, and a Z behind the last numbers closes. Small letters count from the current point. Each
// sub-path is stretched over the whole rectangle.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/overlays/textfont.h"
#include "editor/effects/pixels/coverage.h"

// Fills and outlines the shape, and returns its figures as they lie before the style's turn. The scale is the
// target's size over that of the sequence's frame.
Figures DrawShapePath(PixelImage& target, const FloatRect& rect, std::string_view path,
                      const CalloutTextStyle& style, float scale = 1);

struct CalloutContent
{
    CString text;
    TextFont font; // its height counts as points
    ColorRef textColor = 0;
    SharedImage picture;
};
// The shape with its picture and centred text, which are cut to it. With an empty path there is no shape, and
// they fill the rectangle: that is a callout of only a text or only a picture.
void DrawCallout(PixelImage& target, const FloatRect& rect, std::string_view path,
                 const CalloutTextStyle& style, const CalloutContent& content, float scale = 1);
