// Converts the font of a text to a LOGFONT of Windows.
#include "editor/effects/overlays/textfont.h"

#include <windows.h>
#include <cstring>

#include "common/text/installedface.h"
#include "framework/wide.h"

static_assert(offsetof(LOGFONTW, lfFaceName) == sizeof(FontMeasures));

LOGFONTW ToLogFont(const TextFont& font)
{
    LOGFONTW result{};
    const FontMeasures& measures = font;
    std::memcpy(&result, &measures, sizeof measures);
    Wide(InstalledFace(font.face, font.weight)).copy(result.lfFaceName, LF_FACESIZE - 1);
    return result;
}

TextFont FromLogFont(const LOGFONTW& font)
{
    FontMeasures measures;
    std::memcpy(static_cast<void*>(&measures), &font, sizeof measures);
    return {measures, Narrow({font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)})};
}
