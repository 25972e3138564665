// Draws pictures at any size. They belong to the program or to a dialog.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include "framework/dc.h"

void DrawPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect);
// Draws the picture of a disabled command, blended with its background.
void DrawGreyPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect);
