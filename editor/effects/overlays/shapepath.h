// Draws callouts: a shape from path data (see pathdata.h) with a picture and a text.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/overlays/textfont.h"
#include "editor/effects/pixels/pixelimage.h"

// Draws the filling and the outline. The scale is the target's size divided by the frame's size.
void DrawShapePath(PixelImage& target, const FloatRect& rect, std::string_view path,
                   const CalloutTextStyle& style, float scale = 1);

struct CalloutContent
{
    CString text;
    TextFont font; // its height is in points
    ColorRef textColor = 0;
    SharedImage picture;
};
// Draws the shape and clips its picture and its centred text to it. With an empty path, there is no shape,
// and the text or the picture fills the rectangle.
void DrawCallout(PixelImage& target, const FloatRect& rect, std::string_view path,
                 const CalloutTextStyle& style, const CalloutContent& content, float scale = 1);
