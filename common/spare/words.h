// Words and signs of names that users give. Nothing here needs Windows.
#pragma once

#include "framework/text.h"

// The first characters, whole ones in every language.
CString LeftChars(std::string_view text, int count);
// The first byte that is not ASCII, -1 when there is none.
int FindFirstNonAscii(std::string_view text);

bool IsAllDigits(std::string_view text); // an empty text, too

enum KeptCharacters
{
    KeepLetters, // A to Z and a to z
    KeepDigits
};
CString FilterLettersOrDigits(CString text, KeptCharacters kept);
// What is left of each piece, without the empty ones.
CStringArray SplitFiltered(std::string_view text, std::string_view delimiter, KeptCharacters kept);

// "Blue Sky. Tool" gives "BST"; a single word stays as it is.
CString GetWordInitials(std::string_view text);
CString CapitaliseWords(std::string_view text);
