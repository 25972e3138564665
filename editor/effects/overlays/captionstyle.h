// The text of a caption and its look. The initial values are those of a new caption.
#pragma once

#include "editor/effects/overlays/picturestyle.h"
#include "editor/effects/overlays/textfont.h"
#include "editor/effects/pixels/pixelimage.h"

struct CaptionStyle
{
    bool operator==(const CaptionStyle&) const = default;

    CString text;
    TextFont font;                         // the height is in pixels of the sequence's frame
    FloatRect displayRect{10, 80, 80, 10}; // percent of the frame
    int32_t outlineWidth = 0;              // 0 is the thinnest line
    ColorRef outlineColor = 0xFFFFFF, textColor = 0xFFFFFF;
    int32_t transparency = 0; // of the box, percent; 100 means no box
    int32_t backColor = 0;    // a ColorRef; negative means no box
    int32_t canvasValue = 0;  // used by the preview
    Anchor align = 3;
    CString motionName, styleName; // keys of a caption motion and a caption style; empty means none
    // These members aren't stored.
    SharedImage fillTexture, backImage;
    PixelRect backImageRect; // percent of the frame
};

// The stored form without the text, which follows it.
struct StoredCaptionStyle
{
    uint32_t textAddress = 0, reserved1 = 0, textureAddress = 0;
    StoredTextFont font;
    FloatRect displayRect;
    int32_t outlineWidth = 0;
    ColorRef outlineColor = 0;
    uint8_t reserved2[56] = {};
    ColorRef textColor = 0;
    int32_t reserved3 = 0, transparency = 0;
    uint8_t reserved4[88] = {};
    int32_t backColor = 0;
    uint8_t reserved5[44] = {};
    PixelRect backImageRect;
    int32_t canvasValue = 0, align = 0, reserved6 = 0;
    int32_t motionIndex = 0; // ignored, because the name decides
    char motionName[40] = {};
    int32_t styleIndex = 0;
    char styleName[40] = {};
    uint32_t motionAddress = 0, styleAddress = 0, reserved7 = 0;
};
static_assert(sizeof(StoredCaptionStyle) == 428 && offsetof(StoredCaptionStyle, backColor) == 252 &&
              offsetof(StoredCaptionStyle, align) == 320);

StoredCaptionStyle ToStored(const CaptionStyle& style);
CaptionStyle FromStored(const StoredCaptionStyle& stored);
