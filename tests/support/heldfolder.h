// A folder on a disk that doesn't respond: until Release, every thread of this program that opens or looks
// for something in it waits. The media libraries don't; use a HeldFile for them.
#pragma once

#include "skin/windows/progressdialog.h"

class HeldFolder
{
public:
    // There can only be one at a time.
    explicit HeldFolder(const CString& path);
    HeldFolder(const HeldFolder&) = delete;
    ~HeldFolder() { Release(); }

    void Release();
};

// Calls the function when a progress window offers the user to cancel.
void WhenItTakesLong(std::function<void(ProgressDialog&)> user);
