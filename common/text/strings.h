// Splits and searches texts. Nothing here needs Windows.
#pragma once

#include <optional>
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
template<class Element>
int FindPointerInArray(const std::vector<Element*>& array, const void* pointer)
{
    for (size_t i = 0; i < array.size(); ++i)
        if (array[i] == pointer) return int(i);
    return -1;
}

// Returns the first position of the text at or after the start, or -1.
int FindFrom(std::string_view text, std::string_view sought, int start);
// Returns 0 if the pattern is at that position, and sets the position to -1. Otherwise sets the position to
// the first byte that differs.
int CompareAt(std::string_view text, std::string_view pattern, int& position);
// Replaces the first `length` bytes by another text.
void ReplacePrefix(CString& text, std::string_view prefix, size_t length);

// Doubles each "&", because menus and buttons use it to mark a key.
CString LabelText(std::string_view text);

// HexEncode writes capital digits. HexDecode reads both cases, and rejects all other characters.
CString HexEncode(std::string_view bytes);
std::optional<CString> HexDecode(std::string_view text);
