// The area of an effect in percent of the frame. For a zoom, the area and the rate depend on each other: the
// rate is the share of the frame that the area takes. So setting one also sets the other.
#pragma once

#include <cmath>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/project/content/companions.h"

constexpr int closestZoomRate = 5;

template<class Field, class Value>
void SetZoomField(EffectEntry& zoom, Field ZoomSettings::*field, Value value)
{
    ZoomSettings settings = zoom.params.As<ZoomSettings>();
    settings.*field = value;
    zoom.params.Store(settings);
}

// Returns the part inside the frame, because the clip may have been cropped.
inline PixelRect AreaOf(const EffectEntry& entry)
{
    const auto& [left, top, right, bottom] = entry.rect;
    if (entry.rect.IsEmpty()) return {0, 0, 100, 100};
    const int fromX = std::clamp(left, 0, 99), fromY = std::clamp(top, 0, 99);
    return {fromX, fromY, std::clamp(right, fromX + 1, 100), std::clamp(bottom, fromY + 1, 100)};
}

inline int ZoomRateOf(const EffectEntry& entry)
{
    return std::min(AreaOf(entry).Width(), 100);
}

inline void SetArea(EffectEntry& entry, const PixelRect& area)
{
    if (area == AreaOf(entry)) return;
    entry.rect = area;
    if (entry.effectId == EffectId::Zoom) SetZoomField(entry, &ZoomSettings::rate, ZoomRateOf(entry));
}

inline void SetArea(EffectEntry& entry, const FloatRect& area)
{
    const auto whole = [](float percent) { return int(std::lround(percent)); };
    const int width = whole(area.width), height = whole(area.height);
    SetArea(entry, PixelRect::At(std::min(whole(area.x), 100 - width), std::min(whole(area.y), 100 - height),
                                 width, height));
}

// Keeps the centre of the area, as far as the edges of the frame allow.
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
