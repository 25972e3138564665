// Reads and writes the parts of a WMV file's header that the media libraries don't support.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/text.h"

// Passes a caption or a web address to the player at this time.
struct WmvScript
{
    int64_t milliseconds;  // from the start of the film
    CString type, command; // the stored bytes in UTF-16

    bool operator==(const WmvScript&) const = default;
};

// Returns nothing if they are damaged.
std::vector<WmvScript> ReadWmvScripts(const CString& path);
// Adds the scripts, and what describes the source: its banner, the address of its copyright, and binary
// attributes such as the id of its CD. The file must have been written by the media libraries. It is only
// rewritten if there is something to add.
[[nodiscard]] bool CompleteWmvHeader(const CString& path, const std::vector<WmvScript>& scripts,
                                     const CString& source = {});
