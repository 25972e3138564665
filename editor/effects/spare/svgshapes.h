// Draws the shapes of SVG files, and outlines that keep their distance from an edge.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/pixels/pixelimage.h"
#include "framework/text.h"

// The path data of all shapes in the file, in the language of callout shapes. Empty when it cannot be read.
CStringArray LoadSvgShapeFile(const CString& path);
// Draws them one over the other; each fills the rectangle.
void DrawSvgElements(PixelImage& target, const FloatRect& rect, const CStringArray& paths,
                     const CalloutTextStyle& style);

// The edges of the rectangle to which points keep their distance when it changes.
enum PathAnchor
{
    AnchorRight = 0x1,
    AnchorLeft = 0x10,
    AnchorBottom = 0x100,
    AnchorTop = 0x1000
};
// Between the edges that are no anchors, points move in proportion. Without anchors, the edges that both
// rectangles share are the anchors.
FloatPoint MapPathPointAnchored(FloatPoint point, const FloatRect& from, const FloatRect& to,
                                int anchors = 0);
// Only the outline of a shape that was made for one rectangle, in another one.
void DrawPathOutline(PixelImage& target, std::string_view path, const FloatRect& from, const FloatRect& to,
                     const CalloutTextStyle& style, int anchors = 0);
