// Processes the rows of a picture on all processors if it is large enough to benefit.
#pragma once

#include <functional>

#include "editor/effects/pixels/geometry.h"

// Calls the function for bands of rows from `top` up to `bottom`, in any order and on any thread. Returns
// when all are done. The caller takes part, so that slow workers delay nothing.
void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work);

// While an object of this class exists, its thread does all work alone. After each band, `onProgress` gets
// the progress of the area in percent. If it returns false, the rest of the area is skipped.
class BandWatch
{
public:
    explicit BandWatch(std::function<bool(int percent)> onProgress);
    BandWatch(const BandWatch&) = delete;
    ~BandWatch();

    const std::function<bool(int percent)> onProgress;
};

template<class Work>
void ForEachRow(const PixelRect& area, const Work& work)
{
    ForEachBand(area, [&work](int top, int bottom) {
        for (int y = top; y < bottom; ++y) work(y);
    });
}
