// Converts texts to outlines, so that they are drawn like any shape: smooth, rotated and in any size.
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
    int width = 0, height = 0; // of the box in which the text is wrapped and aligned
    Anchor align = 0;
};
constexpr float pixelsOfPoint = 96.f / 72;

// Returns the outlines of the letters for a box at the origin. Fill them with the winding rule. A missing
// font is replaced.
Figures TextOutline(const TextLayout& layout);
