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

// A folder on a slow disk. Whenever a thread opens or looks for something in it, the disk waits until the
// thread that has created this object handles a message. The test fails if that thread, which has the
// windows, uses the folder itself.
class SlowFolder
{
public:
    // There can only be one at a time.
    explicit SlowFolder(const CString& path);
    SlowFolder(const SlowFolder&) = delete;
    ~SlowFolder();

private:
    CWnd window;
};

// Calls the function when a progress window offers the user to cancel.
void WhenItTakesLong(std::function<void(ProgressDialog&)> user);
