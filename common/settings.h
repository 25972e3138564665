// Values of a settings file, by section and key. A file, section or key that is missing reads as empty text,
// 0 and false; writing makes it.
#pragma once

#include <windows.h>

#include "framework/text.h"

#undef WriteProfileString // Windows' own one, which writes to win.ini

CString ReadProfileString(std::string_view path, std::string_view section, std::string_view key);
int ReadProfileInt(std::string_view path, std::string_view section, std::string_view key);
bool ReadProfileBool(std::string_view path, std::string_view section, std::string_view key);

// False when the file could not be written: it is then as it was. Both programs may write the same file at
// once.
bool WriteProfileString(std::string_view path, std::string_view section, std::string_view key,
                        std::string_view value);
bool WriteProfileInt(std::string_view path, std::string_view section, std::string_view key, int value);
