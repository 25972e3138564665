// Converts Chinese characters to Latin letters (pinyin). It knows the 3755 most common characters.
#pragma once

#include "framework/text.h"

// Returns "guang" or "Guang" for "光", and an empty text for any other character.
CString GetPinyinSyllable(std::string_view character, bool capitalise = false);
// Replaces each known character by its capitalised syllable, and appends the separator to every character.
CString ToPinyinText(std::string_view text, std::string_view separator);

// Returns the initials of the words and of the first four Chinese characters: "MFdy" for "My Film 电影".
CString MakeNameAbbreviation(std::string_view text);

// Returns 0 for an ASCII character, 1 for a full-width form of one, and 2 for any other character.
int GetCharKind(std::string_view character);
