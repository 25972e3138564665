// How an item of an upper video track is shown: motion, mask, colour key, shadow, border, turn and flips.
#pragma once

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"
#include "framework/text.h"

// One of nine places, row by row: 0 is left top, 4 the centre, 8 right bottom.
using Anchor = int32_t;

// A shadow or a border. It is stored as it is.
struct OutlineStyle
{
    bool operator==(const OutlineStyle&) const = default;

    int8_t distance = 0;     // pixels, up to 30: the border's width, the shadow's offset; 0 is none
    int8_t blur = 0;         // pixels, up to 10
    int8_t transparency = 0; // percent
    int8_t reserved = 0;
    ColorRef color = 0, secondColor = 0; // the border's gradient; the shadow has only the first
    Anchor direction = 0;                // where the shadow falls, where the gradient begins
};

struct MaskSelection
{
    bool operator==(const MaskSelection&) const = default;

    CString name;                   // a key of the mask library; empty is none
    PixelRect rect{0, 0, 100, 100}; // percent of the item
};

struct PictureStyle
{
    bool operator==(const PictureStyle&) const = default;

    CString motionName; // a key of the motion library; empty is none
    MaskSelection mask;
    ColorRef keyColor = 0;
    int8_t keyLevel = 0; // 0 to 100; 0 keys nothing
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
    OutlineStyle shadow; // its unused second colour holds the four sides of the mask, a byte each
    OutlineStyle border;
    int32_t quarterTurns = 0, flipHorizontal = 0, flipVertical = 0;
};
static_assert(sizeof(StoredPictureStyle) == 140);

StoredPictureStyle ToStored(const PictureStyle& style);
PictureStyle FromStored(const StoredPictureStyle& stored);
