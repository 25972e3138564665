// The colours of the timeline. The background is that of the program, and each kind of element has its own
// hue.
#pragma once

#include "skin/painting/shades.h"
#include "skin/skinhost.h"

struct TimelineColors
{
    const SkinLook& look = SkinHost::Get().Look();

    COLORREF toolbar = look.panelColor;
    COLORREF ruler = Shade(look.fieldColor, -4), tick = Shade(look.fieldColor, 46);
    COLORREF header = look.bottomBandColor, currentHeader = Mix(header, look.list.selectionColor, 0.45);
    COLORREF ground = Shade(look.fieldColor, -14); // below the last track
    COLORREF row = Shade(look.fieldColor, -8), currentRow = Shade(look.fieldColor, 2);
    COLORREF line = Shade(look.fieldColor, -22);
    COLORREF text = look.staticTextColor, quietText = Mix(text, look.disabledTextColor, 0.7);
    COLORREF accent = look.accentColor;

    COLORREF playHead = RGB(255, 106, 92);
    COLORREF selection = RGB(255, 255, 255);
    COLORREF marker = RGB(57, 176, 176), selectedMarker = RGB(150, 226, 70);

    COLORREF film = RGB(56, 108, 160), picture = RGB(104, 92, 164), sound = RGB(48, 124, 92);
    COLORREF outOfSyncSound = RGB(160, 84, 40);
    COLORREF transition = RGB(176, 122, 36), effect = RGB(150, 72, 140);
    COLORREF caption = RGB(156, 112, 44), callout = RGB(168, 78, 78);
    COLORREF cursor = RGB(44, 122, 132), quiz = RGB(112, 128, 48);
};
