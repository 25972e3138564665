// Converts the font of a text to a LOGFONT of Windows.
#include "editor/effects/overlays/textfont.h"

#include <windows.h>
#include <cstring>

#include "common/drawing/images.h"
#include "framework/dc.h"
#include "framework/wide.h"

static_assert(offsetof(LOGFONTW, lfFaceName) == sizeof(FontMeasures));

CString InstalledFace(const CString& face)
{
    struct Search
    {
        const std::wstring wanted;
        CString found;
    } search{Wide(face)};
    if (face.empty() || Gdiplus::FontFamily(search.wanted.c_str()).IsAvailable()) return face;
    const auto compare = [](const LOGFONTW* font, const TEXTMETRICW*, DWORD, LPARAM param) {
        Search& search = *reinterpret_cast<Search*>(param);
        if (std::wstring_view(font->lfFaceName).starts_with(search.wanted))
            search.found = Narrow(font->lfFaceName);
        return int(search.found.empty());
    };
    LOGFONTW all{.lfCharSet = DEFAULT_CHARSET};
    EnumFontFamiliesExW(CClientDC(nullptr), &all, compare, LPARAM(&search), 0);
    return search.found.empty() ? face : search.found;
}

LOGFONTW ToLogFont(const TextFont& font)
{
    LOGFONTW result{};
    const FontMeasures& measures = font;
    std::memcpy(&result, &measures, sizeof measures);
    Wide(InstalledFace(font.face)).copy(result.lfFaceName, LF_FACESIZE - 1);
    return result;
}

TextFont FromLogFont(const LOGFONTW& font)
{
    FontMeasures measures;
    std::memcpy(static_cast<void*>(&measures), &font, sizeof measures);
    return {measures, Narrow({font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)})};
}
