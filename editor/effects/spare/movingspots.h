// Bubbles and rings that move from one picture to the next.
#pragma once

#include <vector>

#include "editor/effects/pixels/pixelimage.h"

struct Bubble
{
    Pixel color = opaqueWhite;
    PixelRect box; // as wide as high
    int velocityX = 1, velocityY = 1;
};
// Moves on by the velocity, and turns back at the edges of the area.
void MoveBubble(Bubble& bubble, const PixelRect& area);

struct Ring
{
    int x = 0, y = 0, endY = 0; // falls until there, and grows then
    int width = 1, height = 1, widthLimit = 5;
};
// Those that have grown to their limit go.
void AdvanceRings(std::vector<Ring>& rings, int drift);
