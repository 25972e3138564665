// Bubbles and rings that move from one picture to the next.
#pragma once

#include <vector>

#include "editor/effects/pixels/pixelimage.h"

struct Bubble
{
    Pixel color = opaqueWhite;
    PixelRect box; // a square
    int velocityX = 1, velocityY = 1;
};
// Moves the bubble by its velocity, and reverses it at the edges of the area.
void MoveBubble(Bubble& bubble, const PixelRect& area);

struct Ring
{
    int x = 0, y = 0, endY = 0; // falls to endY and then grows
    int width = 1, height = 1, widthLimit = 5;
};
// Removes rings that have reached their maximum size.
void AdvanceRings(std::vector<Ring>& rings, int drift);
