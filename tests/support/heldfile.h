// A media file on a disk that doesn't respond: until Release, the media libraries of this program wait for
// its data. Then it is read normally.
#pragma once

#include <cstdint>

#include "framework/text.h"

class HeldFile
{
public:
    // Takes an existing file. The libraries must have been loaded.
    explicit HeldFile(const CString& path);
    HeldFile(const HeldFile&) = delete;
    ~HeldFile() { Release(); }

    // Waits until another thread than at the last call is waiting for the data.
    void AwaitReader();
    void Release();

private:
    const uint64_t id;
    int readers = 0;
};
