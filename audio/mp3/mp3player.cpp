/*
 * Loads and opens the file in a task that the user can cancel, then gives the reader to the
 * background output, which gets its samples through `refill`.
 */
#include "audio/mp3/mp3player.h"

#include "audio/mp3/mp3reader.h"
#include "common/files/fileaccess.h"
#include "skin/windows/askwithcancel.h"

bool Mp3Player::Play(const CString& path, double startSeconds, double lengthSeconds)
{
    Stop();
    const auto opened = AskWithCancel("Loading ...", [=] {
        const auto reader = std::make_shared<Mp3Reader>();
        return reader->Open(LoadFileToBuffer(path), startSeconds, lengthSeconds) ? reader : nullptr;
    });
    const std::shared_ptr<Mp3Reader> reader = opened.value_or(nullptr);
    if (!reader) return false;
    // The captured pointer keeps the reader alive for as long as the output keeps this function.
    const auto refill = [reader](AudioBlock& block) {
        const std::vector<int16_t> samples = reader->Read();
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        return samples.empty() ? -1 : 1;
    };
    output.Start(reader->Format(), refill, [](const PcmFormat& format) { return OpenSoundCard(format); });
    return true;
}
