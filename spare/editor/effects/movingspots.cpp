#include "spare/editor/effects/movingspots.h"

void MoveBubble(Bubble& bubble, const PixelRect& area)
{
    const int radius = bubble.box.Width() / 2;
    const PixelRect room = area.Shrunk(radius);
    // Moves the centre along one axis.
    const auto step = [](int place, int& velocity, int low, int high) {
        const int from = high > low ? std::clamp(place, low, high) : (low + high) / 2;
        if (from + velocity < low || from + velocity > high) velocity = -velocity;
        return std::max(low, std::min(from + velocity, high));
    };
    const int x = step(bubble.box.left + radius, bubble.velocityX, room.left, room.right),
              y = step(bubble.box.top + radius, bubble.velocityY, room.top, room.bottom);
    bubble.box = bubble.box.Moved(x - radius - bubble.box.left, y - radius - bubble.box.top);
}

void AdvanceRings(std::vector<Ring>& rings, int drift)
{
    for (Ring& ring : rings) {
        const bool hasLanded = ring.y >= ring.endY;
        ring.x += drift;
        ring.y += 4;
        ring.width += hasLanded ? 2 : 0;
        ring.height += hasLanded ? 1 : 0;
    }
    std::erase_if(rings,
                  [](const Ring& ring) { return ring.y >= ring.endY && ring.width >= ring.widthLimit; });
}
