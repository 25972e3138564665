#include "editor/effects/pixels/parallel.h"

#include "common/system/parallel.h"

void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work)
{
    constexpr int pixelsOfBand = 1 << 14, bandsOfWorker = 4;
    if (area.IsEmpty()) return;
    const int rows = std::max(1, pixelsOfBand / area.Width());
    SplitRows(area.top, area.bottom, rows, area.Height() / rows / bandsOfWorker, work);
}
