#include "recorder/capture/picturesource.h"

#include <algorithm>
#include <cmath>

PictureSource::Result ScreenSource::Grab(const DibCanvas& picture)
{
    if (IsGone()) return Gone;
    if (window && !window->IsOnScreen()) return Unavailable;
    const CRect whole = window          ? window->Area()
                        : followsScreen ? PrimaryScreenRect()
                                        : area,
                seen = VirtualScreenRect().Common(whole);
    if (seen.IsEmpty()) return Unavailable;
    if (window || followsScreen) Follow(whole.Size(), seen);
    const CRect all({}, area.Size()),
        place(seen.TopLeft() - area.TopLeft(),
              CSize(std::clamp(int(std::lround(seen.Width() * scale)), 1, all.Width()),
                    std::clamp(int(std::lround(seen.Height() * scale)), 1, all.Height())));
    if (!(place == all)) CDC(picture).FillSolidRect(all, RGB(0, 0, 0));
    // Creates a device context for each picture, because an older one doesn't include new monitors. The copy
    // contains transparent windows. With CAPTUREBLT, the mouse pointer would flicker.
    const CClientDC screen(nullptr);
    const bool copied = scale < 1 ? scaler.Grab(screen, seen, picture, place.Size())
                                  : BitBlt(picture, place.left, place.top, place.Width(), place.Height(),
                                           screen, seen.left, seen.top, SRCCOPY);
    return copied ? Grabbed : Unavailable;
}

// A window that is pushed over the edge of the screen keeps its scale. So that depends on the largest part
// that was visible since the window got its size.
void ScreenSource::Follow(CSize whole, const CRect& seen)
{
    if (std::exchange(followedSize, whole) != whole) largestSeen = {};
    largestSeen = {std::max(int(largestSeen.cx), seen.Width()), std::max(int(largestSeen.cy), seen.Height())};
    area = {seen.TopLeft(), area.Size()};
    shown = seen;
    scale = std::min({1.0, double(area.Width()) / largestSeen.cx, double(area.Height()) / largestSeen.cy});
}
