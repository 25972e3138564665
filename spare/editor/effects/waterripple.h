// Simulates waves on water over a picture, with two height maps of which the page selects one.
#pragma once

#include <array>
#include <vector>

#include "editor/effects/pixels/randomnumbers.h"
#include "editor/effects/pixels/pixelimage.h"

class WaterRipple
{
public:
    WaterRipple(int width, int height);
    void Clear();

    // Draws the picture through the surface. Both pictures must have the size of the water. The outermost
    // pixels of the destination don't change.
    void Draw(const PixelImage& source, PixelImage& destination) const;
    // Draws the picture and then moves the waves.
    void Render(const PixelImage& source, PixelImage& destination);

    void Propagate(int page);
    void PropagateWide(int page);
    void Smooth(int page);

    // Except for the cone, a negative coordinate stands for a random one.
    void AddDrop(int x, int y, int radius, int depth, int page);
    void SetBox(int x, int y, int radius, int value, int page);
    void AddCone(int x, int y, int radius, int depth, int page);
    void AddSineDrop(int x, int y, int radius, int depth, int page);

    int HeightAt(int x, int y, int page) const { return maps[page & 1][y * width + x]; }

    bool lit = true; // slopes change the brightness of the picture
    int dampingShift = 5;

private:
    template<class Function>
    void Step(int page, int margin, const Function& next);
    template<class Function>
    void Disturb(int x, int y, int radius, int page, const Function& change);
    int Place(int given, int radius, int size);
    int Damped(int value) const { return value - (value >> dampingShift); }

    int width, height, currentPage = 0;
    std::array<std::vector<int>, 2> maps;
    RandomNumbers random{0};
};
