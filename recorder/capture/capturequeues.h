// Passes frames and sound from the capturing threads to the writer thread. The lock is held only while
// entries are moved.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

#include "recorder/capture/picturepool.h"
#include "recorder/capture/input/inputwatcher.h"

struct CapturedFrame
{
    SharedCanvas picture; // null: unchanged
    InputState input;
    bool isOverdue = false; // several more frames are waiting
};

class CaptureQueues
{
public:
    void PushFrame(CapturedFrame frame);
    void EndFrames();
    // Waits for a frame. Returns nothing after the last one.
    std::optional<CapturedFrame> TakeFrame();

    // Returns false and drops the samples if the writer is a minute behind.
    bool PushSound(std::span<const int16_t> samples);
    void EndSound();
    // Returns at most that many samples. With `all`, waits for them, and fills up with silence after the
    // sound's end.
    std::vector<int16_t> TakeSound(size_t count, bool all);

    // Only tests and unused code call these.

    size_t WaitingFrames();

private:
    std::mutex lock;
    std::condition_variable changed;
    std::deque<CapturedFrame> frames;
    std::deque<int16_t> sound;
    size_t longestBlock = 0; // of the sound
    bool framesEnded = false, soundEnded = false;
};
