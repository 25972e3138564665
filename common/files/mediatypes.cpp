/*
 * Joins the lists of patterns and tests a path against such a list.
 */
#include "common/files/mediatypes.h"

#include <algorithm>

#include "common/files/paths.h"
#include "common/text/strings.h"

CString MediaTypes()
{
    return Format("%s;%s;%s;%s", FilmTypes, SoundTypes, PictureTypes, FilmedPictureTypes);
}

bool HasTypeOf(std::string_view path, std::string_view patterns)
{
    // Drops the star, so "*.mp4" is compared as ".mp4".
    return std::ranges::any_of(SplitString(patterns, ";"),
                               [&](const CString& pattern) { return HasExtension(path, pattern.substr(1)); });
}
