// Splitting and searching of texts. Nothing here needs Windows.
#pragma once

#include <optional>
#include <span>

#include "framework/text.h"

// The pieces of the text between the delimiters: "a,,b" gives a, "" and b; "a," gives a and "". An empty text
// or delimiter gives none. Empty pieces are replaced by emptyPiece. A maximum of 1 gives the whole text as
// one piece, a larger one stops after one piece less and drops the rest; 0 has no limit.
CStringArray SplitString(std::string_view text, std::string_view delimiter, int maximum = 0,
                         std::string_view emptyPiece = {});

// The same without a last empty piece: "a," gives a alone.
CStringArray SplitStringToList(std::string_view text, std::string_view delimiter, int maximum = 0,
                               std::string_view emptyPiece = {});
// Each of the ASCII signs is a delimiter. An empty text is one empty piece.
CStringArray SplitAnyOfToList(std::string_view text, std::string_view delimiters, bool skipEmpty,
                              std::string_view emptyPiece = {});

// Without the blanks and line breaks at both ends.
CString Trim(std::string_view text);

// The index of the first equal element, -1 when there is none.
int FindStringInArray(std::span<const CString> array, std::string_view text);
int FindIntInArray(std::span<const int> array, int value);
template<class Element>
int FindPointerInArray(const std::vector<Element*>& array, const void* pointer)
{
    for (size_t i = 0; i < array.size(); ++i)
        if (array[i] == pointer) return int(i);
    return -1;
}

// Where the text stands at or behind the start, -1 when it does not.
int FindFrom(std::string_view text, std::string_view sought, int start);
// 0 when the pattern stands at that position, which becomes -1. Else the position becomes that of the first
// byte that differs.
int CompareAt(std::string_view text, std::string_view pattern, int& position);
// Puts other text in the place of the first bytes.
void ReplacePrefix(CString& text, std::string_view prefix, size_t length);

// Two capital digits for every byte. Reading takes small ones too, and gives nothing for other signs.
CString HexEncode(std::string_view bytes);
std::optional<CString> HexDecode(std::string_view text);
