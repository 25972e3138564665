// Sets the colours of the recorder. Surfaces are lighter at the bottom, and thin lines separate the areas.
#pragma once

#include "skin/skinlook.h"

inline void SetRecorderColors(SkinLook& look)
{
    look.caption = {RGB(44, 44, 44), RGB(84, 84, 84)};
    look.bottomBandColor = RGB(52, 52, 52);
    look.bandLineColor = RGB(112, 112, 112);
    look.button = {RGB(132, 132, 132), RGB(84, 84, 84)};
    look.activeButton = {RGB(150, 150, 150), RGB(98, 98, 98)};
}
