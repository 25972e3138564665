// The rectangle of an effect, in percent of the frame. A zoom is its rectangle: its rate says how much of the
// frame that takes, so whatever sets one of them sets the other.
#pragma once

#include <cmath>

#include "editor/project/content/companions.h"

constexpr int zoomRateOffset = 0, zoomTiltOffset = 4, closestZoomRate = 5;

inline PixelRect AreaOf(const EffectEntry& entry)
{
    return entry.rect.IsEmpty() ? PixelRect{0, 0, 100, 100} : entry.rect;
}

inline int ZoomRateOf(const EffectEntry& entry)
{
    return std::min(AreaOf(entry).Width(), 100);
}

inline void SetArea(EffectEntry& entry, const PixelRect& area)
{
    if (area == AreaOf(entry)) return;
    entry.rect = area;
    if (entry.effectId == zoomEffectId) entry.params.Set(zoomRateOffset, ZoomRateOf(entry));
}

inline void SetArea(EffectEntry& entry, const FloatRect& area)
{
    const auto whole = [](float percent) { return int(std::lround(percent)); };
    const int width = whole(area.width), height = whole(area.height);
    SetArea(entry, PixelRect::At(std::min(whole(area.x), 100 - width), std::min(whole(area.y), 100 - height),
                                 width, height));
}

// About the area's middle, as far as the frame's edges allow.
inline void SetZoomRate(EffectEntry& entry, int rate)
{
    rate = std::clamp(rate, closestZoomRate, 100);
    if (rate == ZoomRateOf(entry)) return;
    const PixelRect old = AreaOf(entry);
    const auto start = [&](int from, int length) {
        return std::clamp(from + length / 2 - rate / 2, 0, 100 - rate);
    };
    SetArea(entry, PixelRect::At(start(old.left, old.Width()), start(old.top, old.Height()), rate, rate));
}
