// What the capturing threads have for the writing one. The lock is held only to move entries.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

#include "recorder/capture/picturepool.h"
#include "recorder/capture/input/inputwatcher.h"

struct CapturedFrame
{
    SharedCanvas picture; // null: the same as before
    InputState input;
    bool isOverdue = false; // several more wait behind it
};

class CaptureQueues
{
public:
    void PushFrame(CapturedFrame frame);
    void EndFrames();
    // Waits for one. Nothing after the last.
    std::optional<CapturedFrame> TakeFrame();
    size_t WaitingFrames();

    // False when the writer is a minute behind: these samples are lost.
    bool PushSound(std::span<const int16_t> samples);
    void EndSound();
    // At most that many. With `all` it waits for them, and what the sound's end leaves missing is silence.
    std::vector<int16_t> TakeSound(size_t count, bool all);

private:
    std::mutex lock;
    std::condition_variable changed;
    std::deque<CapturedFrame> frames;
    std::deque<int16_t> sound;
    bool framesEnded = false, soundEnded = false;
};
