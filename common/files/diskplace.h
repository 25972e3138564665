// Identifies an existing file or folder. Renaming it, or a folder above it, doesn't change this.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/text.h"

struct DiskPlace
{
    uint32_t disk = 0;
    uint64_t number = 0;
    bool operator==(const DiskPlace&) const = default;
};
// Returns nothing if there is no such file, or if its disk doesn't number the files.
std::optional<DiskPlace> FindDiskPlace(std::string_view path);
// Returns the present path of this place, or an empty text if it is deleted, in the recycle bin, or can't be
// found by its number. The folder must exist on the same disk.
CString PathOf(const DiskPlace& place, std::string_view folder);
