// Further functions for texts and arrays.
#pragma once

#include <optional>
#include <vector>

#include "framework/text.h"

// Returns the index of the first equal element, or -1 if there is none.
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

// HexEncode writes capital digits. HexDecode reads both cases, and rejects all other characters.
CString HexEncode(std::string_view bytes);
std::optional<CString> HexDecode(std::string_view text);
