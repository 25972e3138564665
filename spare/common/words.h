// Picks words and characters out of names that users have chosen. Nothing here needs Windows.
#pragma once

#include "framework/text.h"

// Returns the first characters, and never a part of one.
CString LeftChars(std::string_view text, int count);
// Returns the position of the first byte that is not ASCII, or -1 if there is none.
int FindFirstNonAscii(std::string_view text);

bool IsAllDigits(std::string_view text); // true for an empty text

enum KeptCharacters
{
    KeepLetters, // A to Z and a to z
    KeepDigits
};
CString FilterLettersOrDigits(CString text, KeptCharacters kept);
// Filters the characters of each part and drops the parts that become empty.
CStringArray SplitFiltered(std::string_view text, std::string_view delimiter, KeptCharacters kept);

// Returns "BST" for "Blue Sky. Tool". A single word is returned unchanged.
CString GetWordInitials(std::string_view text);
CString CapitaliseWords(std::string_view text);
