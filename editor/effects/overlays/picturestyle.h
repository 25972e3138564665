// The look of an item on a video track: motion, mask, colour key, shadow, border, rotation and flips.
#pragma once

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"
#include "framework/text.h"

// One of nine places, row by row: 0 is top left, 4 the centre, and 8 bottom right.
using Anchor = int32_t;

// A shadow or a border. Projects store it in this layout.
struct OutlineStyle
{
    bool operator==(const OutlineStyle&) const = default;

    int8_t distance = 0;     // pixels, at most 30: border width or shadow offset; 0 means none
    int8_t blur = 0;         // pixels, at most 10
    int8_t transparency = 0; // percent
    int8_t reserved = 0;
    ColorRef color = 0, secondColor = 0; // the gradient of the border; a shadow has only the first one
    Anchor direction = 0;                // of the shadow, or the start of the gradient
};

struct MaskSelection
{
    bool operator==(const MaskSelection&) const = default;

    CString name;                   // key of a mask; empty means none
    PixelRect rect{0, 0, 100, 100}; // percent of the item
};

struct PictureStyle
{
    bool operator==(const PictureStyle&) const = default;

    CString motionName; // key of a motion; empty means none
    MaskSelection mask;
    ColorRef keyColor = 0;
    int8_t keyLevel = 0; // 0 to 100; 0 makes nothing transparent
    OutlineStyle shadow, border;
    int32_t quarterTurns = 0; // 0 to 3, clockwise
    int32_t flipHorizontal = 0, flipVertical = 0;
};

struct StoredPictureStyle
{
    char motionName[40] = {};
    uint32_t motionAddress = 0;
    char maskName[40] = {};
    uint32_t maskAddress = 0;
    ColorRef keyColor = 0;
    int8_t keyLevel = 0, reserved[3] = {};
    OutlineStyle shadow; // Its second colour contains the four edges of the mask, one in each byte.
    OutlineStyle border;
    int32_t quarterTurns = 0, flipHorizontal = 0, flipVertical = 0;
};
static_assert(sizeof(StoredPictureStyle) == 140);

StoredPictureStyle ToStored(const PictureStyle& style);
PictureStyle FromStored(const StoredPictureStyle& stored);
