#include "recorder/capture/picturesource.h"

#include <algorithm>
#include <cmath>

PictureSource::Result ScreenSource::Grab(const DibCanvas& picture)
{
    CRect seen = VirtualScreenRect();
    if (window) {
        if (!window->Exists()) return Gone;
        if (!window->IsOnScreen()) return Unavailable;
        seen = seen.Common(window->Area());
        if (seen.IsEmpty()) return Unavailable;
        area = {seen.TopLeft(), area.Size()};
        scale = std::min({1.0, double(area.Width()) / seen.Width(), double(area.Height()) / seen.Height()});
    } else {
        seen = seen.Common(area);
        if (seen.IsEmpty()) return Unavailable;
    }
    const CRect all({}, area.Size()),
        place(seen.TopLeft() - area.TopLeft(),
              CSize(int(std::lround(seen.Width() * scale)), int(std::lround(seen.Height() * scale))));
    if (!(place == all)) CDC(picture).FillSolidRect(all, RGB(0, 0, 0));
    // Creates a device context for each picture, because an older one doesn't include new monitors. The copy
    // contains transparent windows. With CAPTUREBLT, the mouse pointer would flicker.
    const CClientDC screen(nullptr);
    SetStretchBltMode(picture, HALFTONE);
    const bool copied = scale < 1
                            ? StretchBlt(picture, place.left, place.top, place.Width(), place.Height(),
                                         screen, seen.left, seen.top, seen.Width(), seen.Height(), SRCCOPY)
                            : BitBlt(picture, place.left, place.top, place.Width(), place.Height(), screen,
                                     seen.left, seen.top, SRCCOPY);
    return copied ? Grabbed : Unavailable;
}
