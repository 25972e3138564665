#include "spare/editor/effects/waterripple.h"

#include <cmath>

#include "editor/effects/pixels/filters/pixelloops.h"

WaterRipple::WaterRipple(int width, int height) : width(std::max(width, 0)), height(std::max(height, 0))
{
    Clear();
}

void WaterRipple::Clear()
{
    for (std::vector<int>& map : maps) map.assign(size_t(width) * height, 0);
}

void WaterRipple::Draw(const PixelImage& source, PixelImage& destination) const
{
    const PixelRect inner = PixelRect{0, 0, width, height}.Shrunk(1).Common(destination.Bounds());
    ForEachRow(inner, [&](int y) {
        for (int x = inner.left; x < inner.right; ++x) {
            const int across = HeightAt(x, y, 0) - HeightAt(x + 1, y, 0),
                      down = HeightAt(x, y, 0) - HeightAt(x, y + 1, 0);
            const int fromX = x + (across >> 3), fromY = y + (down >> 3), shade = lit ? across : 0;
            if (!source.Bounds().Contains(fromX, fromY)) continue;
            const Pixel pixel = source.At(fromX, fromY);
            destination.Row(y)[x] =
                EachChannel(pixel, [&](auto channel) { return ClampByte(channel(pixel) - shade); });
        }
    });
}

void WaterRipple::Render(const PixelImage& source, PixelImage& destination)
{
    Draw(source, destination);
    Propagate(currentPage);
    currentPage ^= 1;
}

// The function gets a cell and a way to add the old values at an offset and its three rotations.
template<class Function>
void WaterRipple::Step(int page, int margin, const Function& next)
{
    for (int y = margin; y < height - margin; ++y)
        for (int x = margin; x < width - margin; ++x) {
            const auto around = [&](int a, int b) {
                return HeightAt(x + a, y + b, ~page) + HeightAt(x - b, y + a, ~page) +
                       HeightAt(x - a, y - b, ~page) + HeightAt(x + b, y - a, ~page);
            };
            int& cell = maps[page & 1][y * width + x];
            cell = next(cell, around);
        }
}

void WaterRipple::Propagate(int page)
{
    Step(page, 1, [&](int cell, auto around) { return Damped(((around(1, 0) + around(1, 1)) >> 2) - cell); });
}

void WaterRipple::PropagateWide(int page)
{
    Step(page, 2, [&](int cell, auto around) {
        const int sum =
            around(1, 1) + 2 * around(1, 0) + (around(2, 0) >> 1) + ((around(2, 1) + around(1, 2)) >> 2);
        return Damped((sum >> 3) - cell);
    });
}

void WaterRipple::Smooth(int page)
{
    Step(page, 1, [](int cell, auto around) { return (((around(1, 0) + around(1, 1)) >> 3) + cell) >> 1; });
}

// The function gets a cell and the square of its distance.
template<class Function>
void WaterRipple::Disturb(int x, int y, int radius, int page, const Function& change)
{
    const PixelRect box =
        PixelRect{x, y, x, y}.Shrunk(-radius).Common(PixelRect{0, 0, width, height}.Shrunk(1));
    for (int row = box.top; row < box.bottom; ++row)
        for (int column = box.left; column < box.right; ++column)
            change(maps[page & 1][row * width + column], (column - x) * (column - x) + (row - y) * (row - y));
}

int WaterRipple::Place(int given, int radius, int size)
{
    return given >= 0 ? given : random.Between(radius + 1, size - radius - 1);
}

void WaterRipple::AddDrop(int x, int y, int radius, int depth, int page)
{
    Disturb(Place(x, radius, width), Place(y, radius, height), radius, page,
            [&](int& cell, int squared) { cell += squared < radius * radius ? depth : 0; });
}

void WaterRipple::SetBox(int x, int y, int radius, int value, int page)
{
    Disturb(Place(x, radius, width), Place(y, radius, height), radius, page,
            [&](int& cell, int) { cell = value; });
}

void WaterRipple::AddCone(int x, int y, int radius, int depth, int page)
{
    Disturb(x, y, radius, page, [&](int& cell, int squared) {
        cell += int(std::max(0.0, radius - std::sqrt(squared)) * (depth / 64));
    });
}

void WaterRipple::AddSineDrop(int x, int y, int radius, int depth, int page)
{
    Disturb(Place(x, radius, width), Place(y, radius, height), radius, page, [&](int& cell, int squared) {
        if (squared >= radius * radius) return;
        const float scale = 1024.f / float(radius);
        const int angle = int(std::sqrt(double(squared) * (scale * scale)));
        cell += int(int64_t((std::cos(double(angle)) + 65535) * depth) >> 19);
    });
}
