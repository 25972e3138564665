// The decoder of a large film holds a hundred megabytes, and a project keeps many files open. So only the
// readers that were used last or are being used keep their decoders; the others get a new one when they are
// used again.
#pragma once

#include <chrono>
#include <functional>
#include <mutex>

class DecoderSlot
{
public:
    // The function gives the decoder up. Any thread may call it, but not while the slot is used.
    explicit DecoderSlot(std::function<void()> release) : release(std::move(release)) {}
    DecoderSlot(const DecoderSlot&) = delete;
    ~DecoderSlot() { Leave(); }

    // To be held while the decoder or one of its pictures is used.
    using Clock = std::chrono::steady_clock;
    [[nodiscard]] std::unique_lock<std::mutex> Use(Clock::time_point now = Clock::now());
    // When the decoder is gone anyway, and makes room for none.
    void Leave();

private:
    std::function<void()> release;
    std::mutex inUse;
    Clock::time_point lastUse;
};
