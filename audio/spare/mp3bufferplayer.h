// Plays MP3 data from memory, in pieces that may end anywhere.
#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/thread.h"

class Mp3EnginePlayer;

class Mp3BufferPlayer
{
public:
    ~Mp3BufferPlayer() { FreeEngine(); }

    // The piece is heard after all earlier ones. The call returns when it is on its way to the sound card, or
    // without `wait` at once. False when an earlier piece, or this one with `wait`, could not be played.
    bool PlayBuffer(std::vector<uint8_t> piece, bool wait);
    // Returns when all has been heard. The next piece begins a new sound.
    void FreeEngine();

private:
    void Feed();

    std::shared_ptr<Mp3EnginePlayer> player;
    std::atomic<bool> hasFailed = false;
    std::mutex mutex; // for the next two
    std::deque<std::vector<uint8_t>> pieces;
    bool isFeeding = false;
    CThread worker;
};
