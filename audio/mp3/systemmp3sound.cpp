#include "audio/mp3/systemmp3sound.h"

#include <algorithm>
#include <cstring>

// Makes `held` start at `first` or earlier, and reach to `end` or to the end of the file.
bool SystemMp3Sound::Reach(int64_t first, int64_t end)
{
    const int own = reader->Format().channels;
    if (first < heldFrom || first > heldFrom + std::ssize(held) / own) {
        held.clear();
        heldFrom = first;
        if (!reader.emplace().Open(file)) {
            reader.reset();
            return false;
        }
        reader->Skip(first);
    }
    held.erase(held.begin(), held.begin() + (first - heldFrom) * own);
    heldFrom = first;
    while (std::ssize(held) < (end - first) * own) {
        const std::vector<uint8_t> bytes = reader->Read();
        if (bytes.empty()) break;
        held.resize(held.size() + bytes.size() / 2);
        std::memcpy(held.data() + held.size() - bytes.size() / 2, bytes.data(), bytes.size() / 2 * 2);
    }
    return true;
}

std::vector<int16_t> SystemMp3Sound::Read(int64_t first, int64_t count)
{
    if (!reader && !reader.emplace().Open(file)) reader.reset();
    if (!reader) return {};
    const PcmFormat own = reader->Format();
    if (!Reach(first * own.sampleRate / rate, (first + count) * own.sampleRate / rate + 2)) return {};
    const int64_t there = std::ssize(held) / own.channels;
    // Mono is copied to both channels, and stereo is mixed to mono.
    const auto sample = [&](int64_t frame, int channel) {
        const int16_t* const all = &held[std::min(frame, there - 1) * own.channels];
        return own.channels == channels ? all[channel] : (all[0] + all[own.channels - 1]) / 2;
    };
    std::vector<int16_t> samples;
    for (int64_t i = first; i < first + count; ++i) {
        const int64_t frame = i * own.sampleRate / rate - heldFrom, beyond = i * own.sampleRate % rate;
        if (frame >= there) break;
        for (int channel = 0; channel < channels; ++channel)
            samples.push_back(int16_t(
                (sample(frame, channel) * (rate - beyond) + sample(frame + 1, channel) * beyond) / rate));
    }
    return samples;
}
