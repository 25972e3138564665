// Starts the recorder and receives its result.
#pragma once

#include "common/system/sharedblock.h"

class RecorderLink
{
public:
    static CString ProgramPath();

    // The recorder returns its result to this window. Returns false if it didn't start.
    bool Start(HWND window);
    bool IsWaiting() const { return bool(process); }

    struct Result
    {
        CStringArray files;   // the recording, and the webcam's film if there is one
        bool crashed = false; // The recorder ended without a result.
    };
    // Returns nothing while the recorder is running.
    std::optional<Result> Poll();

private:
    SharedBlock block;
    CHandle process;
};
