// Reads and writes values of a settings file by section and key. A missing value reads as empty text, 0 or
// false. Writing creates whatever is missing.
#pragma once

#include <windows.h>

#include "framework/text.h"

#undef WriteProfileString // Windows' macro, which writes to win.ini

CString ReadProfileString(std::string_view path, std::string_view section, std::string_view key);
int ReadProfileInt(std::string_view path, std::string_view section, std::string_view key);
bool ReadProfileBool(std::string_view path, std::string_view section, std::string_view key);
// Returns the whole file, in which GetIniValue finds many values faster than these functions.
CString ReadProfileText(std::string_view path);

// Return false if the file could not be written; it is then unchanged. Both programs may write the same file
// at the same time.
bool WriteProfileString(std::string_view path, std::string_view section, std::string_view key,
                        std::string_view value);
// Writes all values of a page at once, because every write of the file takes the disk some time.
struct ProfileValue
{
    CString key, value;
};
bool WriteProfileStrings(std::string_view path, std::string_view section,
                         const std::vector<ProfileValue>& values);
bool WriteProfileInt(std::string_view path, std::string_view section, std::string_view key, int value);
