// Translates the path data of SVG files into the language of callout shapes (overlays/pathdata.h).
#pragma once

#include "framework/text.h"

// Every step becomes a straight line or a Bezier curve with absolute coordinates. What follows the first
// fault in the data is left out.
CString TranslateSvgPath(const CString& data);
