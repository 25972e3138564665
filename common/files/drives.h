// Lists drives, and tells how much room they have. Drive types are Windows' DRIVE_ values.
#pragma once

#include <windows.h>
#include <initializer_list>
#include <optional>

#include "framework/text.h"

CStringArray ListDrives(); // optical drives, such as "D:\    "
CString ListDriveLetters(std::initializer_list<UINT> types);
bool IsDriveOfType(std::string_view path, UINT type);
// Returns nothing if Windows can't tell.
std::optional<float> GetDiskFreeMB(std::string_view folder);
// Returns how many bytes a file in the folder can have: 4 GB on USB sticks with FAT32, and otherwise
// INT64_MAX.
int64_t LargestFileIn(std::string_view folder);
