// The font of a caption, a callout or the clock: all that the font dialog of Windows tells.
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
    // What is drawn: a font without a face, or with "System", is "Times New Roman" of height 16.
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

// The installed font that is meant: files hold 31 bytes of a name, which is less than many have in other
// scripts. The name itself when there is none.
CString InstalledFace(const CString& face);

tagLOGFONTW ToLogFont(const TextFont& font);
TextFont FromLogFont(const tagLOGFONTW& font);
