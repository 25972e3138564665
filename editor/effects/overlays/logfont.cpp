// A text's font as Windows takes it.
#include "editor/effects/overlays/textfont.h"

#include <windows.h>
#include <cstring>

#include "framework/wide.h"

static_assert(offsetof(LOGFONTW, lfFaceName) == sizeof(FontMeasures));

LOGFONTW ToLogFont(const TextFont& font)
{
    LOGFONTW result{};
    std::memcpy(&result, &font, sizeof(FontMeasures));
    Wide(font.face).copy(result.lfFaceName, LF_FACESIZE - 1);
    return result;
}

TextFont FromLogFont(const LOGFONTW& font)
{
    FontMeasures measures;
    std::memcpy(static_cast<void*>(&measures), &font, sizeof measures);
    return {measures, Narrow({font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)})};
}
