/*
 * Queues pieces of MP3 data and plays them in order on a worker thread, which starts with the
 * first piece and ends when the queue is empty.
 */
#include "spare/audio/mp3bufferplayer.h"

#include "spare/audio/mp3engine/mp3engine.h"

bool Mp3BufferPlayer::PlayBuffer(std::vector<uint8_t> piece, bool wait)
{
    if (hasFailed) return false;
    {
        const std::lock_guard lock(mutex);
        pieces.push_back(std::move(piece));
        if (!isFeeding) worker = CThread([this](std::stop_token) { Feed(); });
        isFeeding = true;
    }
    if (wait) worker.Join();
    return !hasFailed;
}

// Runs until there are no more pieces.
void Mp3BufferPlayer::Feed()
{
    while (true) {
        std::vector<uint8_t> piece;
        {
            const std::lock_guard lock(mutex);
            if (hasFailed) pieces.clear();
            // Cleared under the same lock that PlayBuffer takes, so a new piece is either seen
            // here or starts another worker. After a failure the waiting pieces are dropped.
            isFeeding = !pieces.empty();
            if (!isFeeding) return;
            piece = std::move(pieces.front());
            pieces.pop_front();
        }
        hasFailed = Mp3EngineFeed({"progfile", "-q", "-s", "00:00:00"}, player, piece) != 0;
    }
}

void Mp3BufferPlayer::FreeEngine()
{
    worker.Join();
    Mp3EngineFree(player);
    hasFailed = false;
}
