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
// All the values of a page at once: each writing of the file takes the disk its time.
struct ProfileValue
{
    CString key, value;
};
bool WriteProfileStrings(std::string_view path, std::string_view section,
                         const std::vector<ProfileValue>& values);
bool WriteProfileInt(std::string_view path, std::string_view section, std::string_view key, int value);
