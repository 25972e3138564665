// Reduces pictures of the screen, fast enough for a recording.
#pragma once

#include <optional>

#include "media/frameconversion.h"
#include "recfile/overlays/dibcanvas.h"

class PictureScaler
{
public:
    // Copies the part of the screen to the upper left corner of the picture, in this size. Returns false if
    // it can't be captured.
    bool Grab(HDC screen, const CRect& part, const DibCanvas& picture, CSize size);

private:
    std::optional<DibCanvas> whole;
    FrameScaler scaler;
    FramePool pool;
};
