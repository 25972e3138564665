// Splits and searches texts. Nothing here needs Windows.
#pragma once

#include <span>

#include "framework/text.h"

// Splits the text at the delimiters: "a,,b" gives "a", "" and "b", and "a," gives "a" and "". An empty text
// or delimiter gives no parts. Empty parts are replaced by emptyPiece. A maximum of 1 returns the whole text
// as one part; a larger maximum returns one part less and drops the rest; 0 has no limit.
CStringArray SplitString(std::string_view text, std::string_view delimiter, int maximum = 0,
                         std::string_view emptyPiece = {});

// Does the same, but drops an empty last part: "a," gives only "a".
CStringArray SplitStringToList(std::string_view text, std::string_view delimiter, int maximum = 0,
                               std::string_view emptyPiece = {});
// Each of the ASCII characters is a delimiter. An empty text gives one empty part.
CStringArray SplitAnyOfToList(std::string_view text, std::string_view delimiters, bool skipEmpty,
                              std::string_view emptyPiece = {});

// Removes blanks and line breaks from both ends.
CString Trim(std::string_view text);

// Returns the index of the first equal element, or -1 if there is none.
int FindStringInArray(std::span<const CString> array, std::string_view text);
int FindIntInArray(std::span<const int> array, int value);

// Doubles each "&", because menus and buttons use it to mark a key.
CString LabelText(std::string_view text);
