// Draws the shapes of SVG files, and outlines that keep their distance from an edge.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/pixels/pixelimage.h"
#include "framework/text.h"

// Returns the path data of all shapes in the format of callout shapes, or nothing if the file is unreadable.
CStringArray LoadSvgShapeFile(const CString& path);
// Draws them on top of each other. Each fills the rectangle.
void DrawSvgElements(PixelImage& target, const FloatRect& rect, const CStringArray& paths,
                     const CalloutTextStyle& style);

// The edges of the rectangle from which points keep their distance when it is resized.
enum PathAnchor
{
    AnchorRight = 0x1,
    AnchorLeft = 0x10,
    AnchorBottom = 0x100,
    AnchorTop = 0x1000
};
// In the directions without an anchor, points move proportionally. Without any anchors, the common edges of
// both rectangles are used.
FloatPoint MapPathPointAnchored(FloatPoint point, const FloatRect& from, const FloatRect& to,
                                int anchors = 0);
// Draws only the outline of a shape. Its path has coordinates in the rectangle `from` and is scaled to `to`.
void DrawPathOutline(PixelImage& target, std::string_view path, const FloatRect& from, const FloatRect& to,
                     const CalloutTextStyle& style, int anchors = 0);
