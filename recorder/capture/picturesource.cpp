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
    if (window || followsScreen) Follow(whole, seen);
    const auto scaled = [this](const CPoint& point) {
        return CPoint(int(std::lround((point.x - area.left) * scale)),
                      int(std::lround((point.y - area.top) * scale)));
    };
    const CPoint from = scaled(seen.TopLeft()), to = scaled(seen.BottomRight());
    const CRect all({}, area.Size()), place(from.x, from.y, to.x, to.y);
    if (place.IsEmpty()) return Unavailable; // less than a pixel can be seen
    if (!(place == all)) CDC(picture).FillSolidRect(all, RGB(0, 0, 0));
    // Creates a device context for each picture, because an older one doesn't include new monitors. The copy
    // contains transparent windows. With CAPTUREBLT, the mouse pointer would flicker.
    const CClientDC screen(nullptr);
    const bool copied = scale < 1 ? scaler.Grab(screen, seen, picture, place)
                                  : BitBlt(picture, place.left, place.top, place.Width(), place.Height(),
                                           screen, seen.left, seen.top, SRCCOPY);
    return copied ? Grabbed : Unavailable;
}

// A window that is pushed over the edge of the screen keeps its scale and its place in the picture. So they
// depend on all parts of it that were visible since it got its size.
void ScreenSource::Follow(const CRect& whole, const CRect& seen)
{
    const CRect part = seen.Moved(-whole.left, -whole.top);
    if (std::exchange(followedSize, whole.Size()) != whole.Size()) allSeen = part;
    UnionRect(&allSeen, &allSeen, &part);
    shown = allSeen.Moved(whole.left, whole.top);
    area = {shown.TopLeft(), area.Size()};
    scale = std::min({1.0, double(area.Width()) / shown.Width(), double(area.Height()) / shown.Height()});
}
