// Plays MP3 data from memory. It can be split into parts at any position.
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

    // Plays this part after the previous ones. With `wait`, returns when it has been sent to the sound card,
    // and otherwise at once. Returns false if an earlier part or, with `wait`, this one could not be played.
    bool PlayBuffer(std::vector<uint8_t> piece, bool wait);
    // Returns when everything has been heard. The next part starts a new sound.
    void FreeEngine();

private:
    void Feed();

    std::shared_ptr<Mp3EnginePlayer> player;
    std::atomic<bool> hasFailed = false;
    std::mutex mutex; // protects the next two members
    std::deque<std::vector<uint8_t>> pieces;
    bool isFeeding = false;
    CThread worker;
};
