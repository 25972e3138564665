#include "audio/mp3/mp3player.h"

#include "common/files/fileaccess.h"

bool Mp3Player::Play(const CString& path, double startSeconds, double lengthSeconds)
{
    Stop();
    if (!reader.Open(LoadFileToBuffer(path), startSeconds, lengthSeconds)) return false;
    output.refillCallback = [this](AudioBlock& block) {
        const std::vector<int16_t> samples = reader.Read();
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        return samples.empty() ? -1 : 1;
    };
    if (!output.OpenOutput(reader.Format())) return false;
    output.StartStream();
    return true;
}
