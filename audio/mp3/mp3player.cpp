#include "audio/mp3/mp3player.h"

#include "common/files/fileaccess.h"

bool Mp3Player::Play(const CString& path, double startSeconds, double lengthSeconds)
{
    Stop();
    if (!engine.Open(LoadFileToBuffer(path), startSeconds, lengthSeconds)) return false;
    output.refillCallback = [this](AudioBlock& block) {
        const std::vector<int16_t> samples = engine.Read();
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        return samples.empty() ? -1 : 1;
    };
    if (!output.OpenOutput(engine.Format())) return false;
    output.StartStream();
    return true;
}
