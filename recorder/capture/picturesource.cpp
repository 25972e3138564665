#include "recorder/capture/picturesource.h"

#include <algorithm>
#include <cmath>

PictureSource::Result ScreenSource::Grab(const DibCanvas& picture)
{
    if (IsGone()) return Gone;
    Watch();
    if (GetTickCount64() < shownFrom) return Unavailable;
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

void ScreenSource::Watch()
{
    const ULONGLONG now = GetTickCount64();
    if (window && !window->IsOnScreen()) shownFrom = now + TimeToFadeIn;
}

// A window that is pushed over the edge of the screen keeps its scale, which depends on the largest part that
// was visible since it got its size. It also keeps its place in the picture, unless a visible part would be
// cut off.
void ScreenSource::Follow(const CRect& whole, const CRect& seen)
{
    const CRect part = seen.Moved(-whole.left, -whole.top);
    if (std::exchange(followedSize, whole.Size()) != whole.Size()) {
        largestSeen = {};
        corner = part.TopLeft();
    }
    largestSeen = {std::max(int(largestSeen.cx), part.Width()), std::max(int(largestSeen.cy), part.Height())};
    scale = std::min({1.0, double(area.Width()) / largestSeen.cx, double(area.Height()) / largestSeen.cy});
    const CSize fitting(int(std::lround(area.Width() / scale)), int(std::lround(area.Height() / scale)));
    corner = {std::clamp(int(corner.x), int(part.right - fitting.cx), int(part.left)),
              std::clamp(int(corner.y), int(part.bottom - fitting.cy), int(part.top))};
    shown = CRect(corner, fitting).Common(CRect({}, whole.Size())).Moved(whole.left, whole.top);
    area = {shown.TopLeft(), area.Size()};
}
