// Texts as figures, so that they are drawn like any shape: smooth, turned and in any size.
#pragma once

#include "editor/effects/overlays/picturestyle.h"
#include "editor/effects/overlays/textfont.h"
#include "editor/effects/pixels/coverage.h"

struct TextLayout
{
    bool operator==(const TextLayout&) const = default;

    CString text;
    TextFont font;
    float emSize = 0;
    int width = 0, height = 0; // of the box that it is broken into and aligned in
    Anchor align = 0;
};
constexpr float pixelsOfPoint = 96.f / 72;

// The letters in a box at the origin, to be filled by the winding rule. A face that the machine lacks is
// replaced.
Figures TextOutline(const TextLayout& layout);
