// Reduces pictures of the screen, fast enough for a recording.
#pragma once

#include <optional>

#include "media/frameconversion.h"
#include "recfile/overlays/dibcanvas.h"

class PictureScaler
{
public:
    // Copies the part of the screen to this place in the picture. Returns false if it can't be captured.
    bool Grab(HDC screen, const CRect& part, const DibCanvas& picture, const CRect& place);

private:
    std::optional<DibCanvas> whole;
    FrameScaler scaler;
    FramePool pool;
};
