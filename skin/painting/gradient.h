// The vertical gradient of the kit's surfaces.
#pragma once

#include "framework/dc.h"
#include "skin/skinlook.h"

void FillGradient(const CDC& dc, const CRect& rect, const Gradient& gradient);
