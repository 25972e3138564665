/*
 * Creates GDI fonts from a style, and keeps one default font for each DPI value in a map that a
 * mutex guards, so that threads share the handles.
 */
#include "framework/font.h"

#include <map>
#include <mutex>

#include "framework/wide.h"

CFont MakeFont(const FontStyle& style, int dpi)
{
    // A negative height means the height of the characters without their internal leading: 9
    // points at 96 dpi give -12.
    return CFont(CreateFontW(-MulDiv(style.points, dpi, 72), 0, 0, 0, style.weight, style.italic,
                             style.underline, FALSE, DEFAULT_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                             CLEARTYPE_QUALITY, DEFAULT_PITCH, Wide(style.face).c_str()));
}

HFONT DialogFont(int dpi)
{
    static std::mutex fontsLock;
    static std::map<int, CFont> fonts;
    const std::lock_guard lock(fontsLock);
    CFont& font = fonts[dpi];
    if (!font) font = MakeFont({}, dpi);
    return font;
}
