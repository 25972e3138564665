// Limits the number of open decoders. That of a large film takes a hundred megabytes, and a project has many
// files open. Only the readers that were used last keep their decoders; the others open a new one when they
// are used again.
#pragma once

#include <chrono>
#include <functional>
#include <mutex>

class DecoderSlot
{
public:
    // The function releases the decoder. It can be called on any thread, but not while the slot is in use.
    explicit DecoderSlot(std::function<void()> release) : release(std::move(release)) {}
    DecoderSlot(const DecoderSlot&) = delete;
    ~DecoderSlot() { Leave(); }

    // Hold it while you use the decoder or one of its pictures.
    using Clock = std::chrono::steady_clock;
    [[nodiscard]] std::unique_lock<std::mutex> Use(Clock::time_point now = Clock::now());
    // Call it when the decoder is already gone.
    void Leave();

private:
    std::function<void()> release;
    std::mutex inUse;
    Clock::time_point lastUse;
};
