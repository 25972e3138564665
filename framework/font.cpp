#include "framework/font.h"

#include "framework/wide.h"

CFont MakeFont(const FontStyle& style, int dpi)
{
    return CFont(CreateFontW(-MulDiv(style.points, dpi, 72), 0, 0, 0, style.weight, style.italic,
                             style.underline, FALSE, DEFAULT_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                             CLEARTYPE_QUALITY, DEFAULT_PITCH, Wide(style.face).c_str()));
}
