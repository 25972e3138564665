// The outline, filling, rotation, transparency and flips of a callout.
#pragma once

#include "editor/effects/pixels/pixel.h"

// Projects store the numbers, so add new values only at the end.
enum CalloutGradient : int32_t
{
    GradientHorizontal,
    GradientVertical,
    GradientCenterToEdge,
    GradientEdgeToCenter
};

struct CalloutTextStyle
{
    bool operator==(const CalloutTextStyle&) const = default;

    int8_t noBorder = 0;
    int8_t borderWidth = 0; // pixels of the sequence's frame; 0 is drawn as 1
    ColorRef borderColor = 0;
    int8_t noFill = 0;
    ColorRef fillColor = 0;
    int32_t gradientType = GradientHorizontal;
    ColorRef fillColor2 = 0;
    int32_t fillKind = 0;                         // 0: one colour; above 0: a gradient
    int32_t rotation = 0;                         // degrees, clockwise
    int8_t transparency = 0;                      // percent
    int32_t flipHorizontal = 0, flipVertical = 0; // of the picture in the callout
};

// Bytes 144 to 207 of a stored callout.
struct StoredCalloutTextStyle
{
    int8_t noBorder = 0, borderWidth = 0, reserved1[2] = {};
    ColorRef borderColor = 0;
    int8_t noFill = 0, reserved2[3] = {};
    ColorRef fillColor = 0;
    int32_t gradientType = 0;
    ColorRef fillColor2 = 0;
    int32_t fillKind = 0, rotation = 0;
    int8_t reserved3[21] = {}, transparency = 0, reserved4[2] = {};
    int32_t flipHorizontal = 0, flipVertical = 0;
};
static_assert(sizeof(StoredCalloutTextStyle) == 64);

StoredCalloutTextStyle ToStored(const CalloutTextStyle& style);
CalloutTextStyle FromStored(const StoredCalloutTextStyle& stored);
