// Chinese characters in the letters of their sound. Known are the 3755 common ones.
#pragma once

#include "framework/text.h"

// "guang" or "Guang" for "光"; empty for any other character.
CString GetPinyinSyllable(std::string_view character, bool capitalise = false);
// Every character, or its syllable with a capital letter, and the separator behind it.
CString ToPinyinText(std::string_view text, std::string_view separator);

// The initials of the words and of the first four Chinese characters: "My Film 电影" gives "MFdy".
CString MakeNameAbbreviation(std::string_view text);

// 0 for ASCII, 1 for the wide forms of its signs that Chinese texts have, 2 for all else.
int GetCharKind(std::string_view character);
