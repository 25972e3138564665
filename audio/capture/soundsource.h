// Where the sound of a recording comes from. One thread makes all calls.
#pragma once

#include <cstdint>
#include <vector>

// Of 16 bits, with their channels in turn.
using Samples = std::vector<int16_t>;

class SoundSource
{
public:
    virtual ~SoundSource() = default;

    virtual bool Open() = 0;
    // What has come since the last call, as soon as there is some; nothing after a short wait.
    virtual Samples Read() = 0;
    virtual bool IsLost() const = 0;
    // Returns what was still on its way.
    virtual Samples Close() = 0;
};
