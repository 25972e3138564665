// Creates fonts by their face names, and provides the font of the dialogs.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

using CFont = Owner<HFONT, ReleaseGdiObject>;

struct FontStyle
{
    CString face = "Segoe UI";
    int points = 9;
    int weight = FW_NORMAL;
    bool italic = false;
    bool underline = false;
};
CFont MakeFont(const FontStyle& style, int dpi = 96);
// The font exists as long as the program runs.
HFONT DialogFont(int dpi);
