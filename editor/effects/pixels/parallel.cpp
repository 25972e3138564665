/*
 * Cuts an area into bands of rows and passes them to SplitRows. While a BandWatch exists on the
 * calling thread, a thread-local pointer leads to it, and the bands run there from top to bottom
 * until its function returns false.
 */
#include "editor/effects/pixels/parallel.h"

#include "common/system/parallel.h"

namespace {

thread_local const BandWatch* watch = nullptr;

void WorkUnderWatch(const PixelRect& area, int rows, const std::function<void(int top, int bottom)>& work)
{
    bool continues = true;
    for (int top = area.top; top < area.bottom && continues; top += rows) {
        const int bottom = std::min(top + rows, area.bottom);
        work(top, bottom);
        continues = watch->onProgress((bottom - area.top) * 100 / area.Height());
    }
}

} // namespace

BandWatch::BandWatch(std::function<bool(int percent)> onProgress) : onProgress(std::move(onProgress))
{
    watch = this;
}

BandWatch::~BandWatch()
{
    watch = nullptr;
}

void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work)
{
    constexpr int pixelsOfBand = 1 << 14, bandsOfWorker = 4;
    if (area.IsEmpty()) return;
    // A width of 1000 gives bands of 16 rows. Areas wider than 16384 pixels still need one row.
    const int rows = std::max(1, pixelsOfBand / area.Width());
    if (watch) return WorkUnderWatch(area, rows, work);
    SplitRows(area.top, area.bottom, rows, area.Height() / rows / bandsOfWorker, work);
}
