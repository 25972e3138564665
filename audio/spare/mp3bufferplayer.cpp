/*
 * Gives each piece a thread that feeds it to the engine. The thread before is joined first, which
 * keeps the order and lets them share `player`.
 */
#include "audio/spare/mp3bufferplayer.h"

#include "audio/spare/mp3engine/mp3engine.h"

bool Mp3BufferPlayer::PlayBuffer(std::vector<uint8_t> piece, bool wait)
{
    worker.Join();
    if (hasFailed) return false;
    worker = CThread([this, piece = std::move(piece)](std::stop_token) {
        hasFailed = Mp3EngineFeed({"progfile", "-q", "-s", "00:00:00"}, player, piece) != 0;
    });
    if (wait) worker.Join();
    return !hasFailed;
}

void Mp3BufferPlayer::FreeEngine()
{
    worker.Join();
    Mp3EngineFree(player);
    hasFailed = false;
}
