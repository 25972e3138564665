/*
 * Recovers a font name that was cut when it was stored, by going through the installed fonts.
 * InstalledFace returns early for a name that can't have been cut. Otherwise Windows calls Compare
 * for each font, and a Search carries the best match from call to call.
 */
#include "common/text/installedface.h"

#include <algorithm>
#include <climits>

#include "framework/dc.h"
#include "framework/wide.h"

namespace {

constexpr size_t LongestStored = 31, LongestCharacter = 4;

// Names in ASCII always fit, because Windows limits them to 31 characters.
bool MayBeCut(const CString& face)
{
    // If the cut falls inside a character of 4 bytes, up to 3 bytes are lost with it, so a cut
    // name can have as few as 28 bytes.
    return face.size() > LongestStored - LongestCharacter &&
           std::ranges::any_of(face, [](char byte) { return uint8_t(byte) >= 0x80; });
}

struct Search
{
    const std::wstring beginning;
    const int weight;
    CString found;
    int distance = INT_MAX;
};

int CALLBACK Compare(const LOGFONTW* font, const TEXTMETRICW*, DWORD, LPARAM param)
{
    Search& search = *reinterpret_cast<Search*>(param);
    const std::wstring_view name = font->lfFaceName;
    // An exact match gets -1, which is below any difference in weight, so no later font can
    // replace it. At equal distances the first font stays.
    const int distance = name == search.beginning ? -1 : std::abs(int(font->lfWeight) - search.weight);
    if (name.starts_with(search.beginning) && distance < search.distance) {
        search.found = Narrow(name);
        search.distance = distance;
    }
    return 1;
}

} // namespace

CString InstalledFace(const CString& face, int weight)
{
    if (!MayBeCut(face)) return face;
    Search search{Wide(face), weight ? weight : FW_NORMAL};
    LOGFONTW all{.lfCharSet = DEFAULT_CHARSET};
    EnumFontFamiliesExW(CClientDC(nullptr), &all, Compare, LPARAM(&search), 0);
    return search.found.empty() ? face : search.found;
}

bool IsInstalledFace(const CString& face)
{
    LOGFONTW wanted{.lfCharSet = DEFAULT_CHARSET};
    Wide(face).copy(wanted.lfFaceName, LF_FACESIZE - 1);
    bool isFound = false;
    const auto find = [](const LOGFONTW*, const TEXTMETRICW*, DWORD, LPARAM param) {
        *reinterpret_cast<bool*>(param) = true;
        // Returning 0 ends the enumeration, since one font is enough.
        return 0;
    };
    // An empty name would stand for all fonts.
    if (!face.empty()) EnumFontFamiliesExW(CClientDC(nullptr), &wanted, find, LPARAM(&isFound), 0);
    return isFound;
}
