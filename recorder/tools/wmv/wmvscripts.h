// The script commands in the head of a WMV file: captions and addresses that a player is told at their times.
// The media libraries neither read nor write them.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/text.h"

struct WmvScript
{
    int64_t milliseconds;  // from the film's beginning
    CString type, command; // the stored bytes: UTF-16

    bool operator==(const WmvScript&) const = default;
};

// None when they are damaged.
std::vector<WmvScript> ReadWmvScripts(const CString& path);
// To a file that has none. It is written anew, unless there is nothing to add.
bool AddWmvScripts(const CString& path, const std::vector<WmvScript>& scripts);
