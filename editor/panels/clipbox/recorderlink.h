// The editor's end of the way to the recorder: starts it, and learns what came of it.
#pragma once

#include "common/system/sharedblock.h"

class RecorderLink
{
public:
    static CString ProgramPath();

    // The recorder works for that window. False when it did not start.
    bool Start(HWND window);
    bool IsWaiting() const { return bool(process); }

    struct Result
    {
        CStringArray files;   // the recording, and the webcam's film when one was made alongside
        bool crashed = false; // the recorder ended without a word
    };
    // Nothing while the recorder is at work.
    std::optional<Result> Poll();

private:
    SharedBlock block;
    CHandle process;
};
