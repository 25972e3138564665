// A disk that was just disconnected. Until it is connected again, no file in this folder can be opened. Files
// that a program tried to read meanwhile can't be read later either, so they must be opened again.
#pragma once

#include <climits>

#include "framework/text.h"

class LostDisk
{
public:
    // It is connected again when the program has tried to open its files this many times, or by Connect.
    explicit LostDisk(const CString& folder, int attempts = INT_MAX);
    LostDisk(const LostDisk&) = delete;
    ~LostDisk();

    void Connect();
    bool IsConnected() const;
};
