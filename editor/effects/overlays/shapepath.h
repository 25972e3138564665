// Callouts: a shape given as path data (pathdata.h), with a picture and a text inside it.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/overlays/textfont.h"
#include "editor/effects/pixels/pixelimage.h"

// Fills and outlines the shape. The scale is the target's size over that of the sequence's frame.
void DrawShapePath(PixelImage& target, const FloatRect& rect, std::string_view path,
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
