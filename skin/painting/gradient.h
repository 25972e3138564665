// Draws the vertical gradient of the program's surfaces.
#pragma once

#include "framework/dc.h"
#include "skin/skinlook.h"

void FillGradient(const CDC& dc, const CRect& rect, const Gradient& gradient);
