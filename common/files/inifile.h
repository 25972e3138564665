// Reads and changes the text of a settings file: sections in brackets, followed by lines of "key=value".
// Names are not case-sensitive. Nothing here needs Windows.
#pragma once

#include "framework/text.h"

CString GetIniValue(std::string_view text, std::string_view section,
                    std::string_view key); // empty if it is missing
// Returns the text with the new value and everything else unchanged. Reading gives back any value as it was,
// except that its line breaks become "\r\n".
CString SetIniValue(std::string_view text, std::string_view section, std::string_view key,
                    std::string_view value);
