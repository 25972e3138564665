// The font of a caption, a callout or the clock, with all properties of Windows' font dialog.
#pragma once

#include <cstdint>

#include "framework/text.h"

struct tagLOGFONTW;

struct FontMeasures
{
    bool operator==(const FontMeasures&) const = default;

    int32_t height = 0, width = 0, escapement = 0, orientation = 0, weight = 0;
    uint8_t italic = 0, underline = 0, strikeOut = 0, charSet = 0;
    uint8_t outPrecision = 0, clipPrecision = 0, quality = 0, pitchAndFamily = 0;
};

struct TextFont : FontMeasures
{
    // Without a face name, or with "System", returns "Times New Roman" with a height of 16. With another
    // name, only replaces a height of 0 by 16.
    TextFont Usable() const;
    bool operator==(const TextFont&) const = default;

    CString face;
};

struct StoredTextFont
{
    FontMeasures measures;
    char face[32] = {};
};
static_assert(sizeof(StoredTextFont) == 60);

StoredTextFont ToStored(const TextFont& font);
TextFont FromStored(const StoredTextFont& stored);

tagLOGFONTW ToLogFont(const TextFont& font);
TextFont FromLogFont(const tagLOGFONTW& font);
