// The text of a settings file: sections in brackets, below them lines of "key=value". Case does not matter in
// the names. Nothing here needs Windows.
#pragma once

#include "framework/text.h"

CString GetIniValue(std::string_view text, std::string_view section,
                    std::string_view key); // empty when missing
// The text with the new value; everything else in it stays as it is. Any value comes back as it was given,
// except that each of its line breaks is then "\r\n".
CString SetIniValue(std::string_view text, std::string_view section, std::string_view key,
                    std::string_view value);
