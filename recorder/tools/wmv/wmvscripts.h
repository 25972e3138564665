// Reads and writes the script commands in the header of a WMV file. They pass captions and web addresses to a
// player at given times. The media libraries don't support them.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/text.h"

struct WmvScript
{
    int64_t milliseconds;  // from the start of the film
    CString type, command; // the stored bytes in UTF-16

    bool operator==(const WmvScript&) const = default;
};

// Returns nothing if they are damaged.
std::vector<WmvScript> ReadWmvScripts(const CString& path);
// The file must not have any yet. It is rewritten, unless the list is empty.
[[nodiscard]] bool AddWmvScripts(const CString& path, const std::vector<WmvScript>& scripts);
