#include "common/text/numbers.h"

#include <objbase.h>
#include <cmath>
#include <cstdlib>
#include <ctime>

CString NewGuidString()
{
    GUID id;
    if (FAILED(CoCreateGuid(&id))) return {};
    CString text = Format("%08lX-%04X-%04X-", id.Data1, id.Data2, id.Data3);
    for (int i = 0; i < 8; ++i) text += Format(i == 2 ? "-%02X" : "%02X", id.Data4[i]);
    return text;
}

void SeedRandom(std::optional<int> seed)
{
    std::srand(seed ? unsigned(*seed) : unsigned(std::time(nullptr)));
}

int RandomInRange(int low, int high)
{
    return high <= low ? low : low + std::rand() % (high - low + 1);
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
