// Plays MP3 data from memory, in pieces that may end anywhere.
#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "framework/thread.h"

class Mp3EnginePlayer;

class Mp3BufferPlayer
{
public:
    ~Mp3BufferPlayer() { FreeEngine(); }

    // Behind the pieces before. It returns when the piece is on its way to the sound card, or without `wait`
    // at once. False when an earlier piece, or this one with `wait`, could not be played.
    bool PlayBuffer(std::vector<uint8_t> piece, bool wait);
    // Returns when all has been heard. The next piece begins a new sound.
    void FreeEngine();

private:
    std::shared_ptr<Mp3EnginePlayer> player;
    std::atomic<bool> hasFailed = false;
    CThread worker;
};
