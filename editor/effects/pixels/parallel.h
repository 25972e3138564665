// Work on the rows of a picture, on all processors when it is large enough to gain by that.
#pragma once

#include <functional>

#include "editor/effects/pixels/geometry.h"

// Calls the work for bands of rows from `top` up to `bottom`, in any order and on any thread, and returns
// when all are done. A worker that is slow to start delays nothing: the caller takes its bands.
void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work);

// While it lives, the work of its thread stays on that thread. After each band `goOn` gets the percent of the
// area that are done; when it says false, the rest of the area is left out.
class BandWatch
{
public:
    explicit BandWatch(std::function<bool(int percent)> goOn);
    BandWatch(const BandWatch&) = delete;
    ~BandWatch();

    const std::function<bool(int percent)> goOn;
};

template<class Work>
void ForEachRow(const PixelRect& area, const Work& work)
{
    ForEachBand(area, [&work](int top, int bottom) {
        for (int y = top; y < bottom; ++y) work(y);
    });
}
