// Splitting and searching of texts. Nothing here needs Windows.
#pragma once

#include <span>

#include "framework/text.h"

// The pieces of the text between the delimiters: "a,,b" gives a, "" and b; "a," gives a and "". An empty text
// or delimiter gives none. Empty pieces are replaced by emptyPiece. A maximum of 1 gives the whole text as
// one piece, a larger one stops after one piece less and drops the rest; 0 has no limit.
CStringArray SplitString(std::string_view text, std::string_view delimiter, int maximum = 0,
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
