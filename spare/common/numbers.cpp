#include "spare/common/numbers.h"

#include <cmath>
#include <cstdlib>
#include <ctime>

void SeedRandom(std::optional<int> seed)
{
    std::srand(seed ? unsigned(*seed) : unsigned(std::time(nullptr)));
}

int FloorPowerIndex(int value, int base)
{
    int index = -1;
    for (; value >= 1; value /= base) ++index;
    return index;
}

double PointDistance(int x1, int y1, int x2, int y2)
{
    return std::hypot(double(x2) - x1, double(y2) - y1);
}

bool RectContains(const RECT& inner, const RECT& outer)
{
    return inner.left >= outer.left && inner.right <= outer.right && inner.top >= outer.top &&
           inner.bottom <= outer.bottom;
}
