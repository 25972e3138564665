/*
 * Compares texts as wide characters with the ordinal functions of Windows, whose last argument
 * makes them ignore case. FindStringInArrayEx compares whole elements itself, and leaves the
 * search inside them to FindIgnoringCase.
 */
#include "common/text/textcase.h"

#include <windows.h>

#include "framework/wide.h"

int FindIgnoringCase(std::string_view text, std::string_view sought)
{
    const std::wstring wide = Wide(text), wideSought = Wide(sought);
    const int found = FindStringOrdinal(FIND_FROMSTART, wide.data(), int(wide.size()), wideSought.data(),
                                        int(wideSought.size()), TRUE);
    // The position counts wide characters, so the text before the match is converted back to
    // measure it in bytes.
    return found < 0 ? -1 : int(Narrow({wide.data(), size_t(found)}).size());
}

int FindStringInArrayEx(std::span<const CString> array, std::string_view text, bool exact)
{
    const std::wstring wide = Wide(text);
    for (size_t i = 0; i < array.size(); ++i)
        if (exact ? CompareStringOrdinal(Wide(array[i]).c_str(), -1, wide.c_str(), -1, TRUE) == CSTR_EQUAL
                  : FindIgnoringCase(array[i], text) >= 0)
            return int(i);
    return -1;
}
