// Pictures of the skin: they belong to the program or to a dialog and are drawn at any size.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include "framework/dc.h"

void DrawPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect);
// Of something that cannot be used now: it fades into its ground.
void DrawGreyPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect);
