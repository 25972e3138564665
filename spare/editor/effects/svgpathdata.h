// Converts the path data of SVG files to that of callout shapes (see overlays/pathdata.h).
#pragma once

#include "framework/text.h"

// Every segment becomes a straight line or a Bezier curve with absolute coordinates. Everything after the
// first error is dropped.
CString TranslateSvgPath(const CString& data);
