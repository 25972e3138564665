// Defines the type of all texts. They are UTF-8. Nothing here needs Windows.
#pragma once

#include <string>
#include <string_view>
#include <vector>

using CString = std::string;
using CStringArray = std::vector<CString>;

// Formats a text like printf.
#if defined(__MINGW32__)
__attribute__((format(gnu_printf, 1, 2)))
#else
__attribute__((format(printf, 1, 2)))
#endif
CString
Format(const char* format, ...);

// Returns the longest prefix of at most `bytes` bytes that doesn't cut a character. It is used for fields of
// fixed width in files.
std::string_view WholeCharacters(std::string_view text, size_t bytes);
