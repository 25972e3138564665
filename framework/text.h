// Text is UTF-8 everywhere. Nothing here needs Windows.
#pragma once

#include <string>
#include <string_view>
#include <vector>

using CString = std::string;
using CStringArray = std::vector<CString>;

// The text that printf would write.
#if defined(__MINGW32__)
__attribute__((format(gnu_printf, 1, 2)))
#else
__attribute__((format(printf, 1, 2)))
#endif
CString
Format(const char* format, ...);

// The longest beginning of at most `bytes` bytes that ends with a whole character: for fixed-width fields of
// files.
std::string_view WholeCharacters(std::string_view text, size_t bytes);
