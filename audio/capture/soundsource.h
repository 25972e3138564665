// The interface for the sound of a recording. Use it on one thread.
#pragma once

#include <cstdint>
#include <vector>

#include "audio/capture/sessionclock.h"

// Interleaved 16-bit samples.
using Samples = std::vector<int16_t>;

class SoundSource
{
public:
    virtual ~SoundSource() = default;

    virtual bool Open() = 0; // If this fails, the device counts as lost until it is opened later.
    // Returns the samples since the last call as soon as there are any, or none after a short time. A device
    // that delivers nothing during silence needs zeros for it, because SoundAligner counts the samples.
    virtual Samples Read() = 0;
    virtual bool IsLost() const = 0;
    // Returns the remaining samples.
    virtual Samples Close() = 0;
    // Returns the time, in microseconds. A test device may be faster than a real one.
    virtual int64_t Time() const { return SteadyMicroseconds(); }
};
