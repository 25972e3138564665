/*
 * Gives access to any range of a file's samples, at the wanted rate and number of channels,
 * although the reader only goes forward. Read translates the range to the file's own rate, Reach
 * makes `held` cover it, and Converted creates the result. Reading on continues with the same
 * reader, but a jump opens the file again.
 */
#include "audio/mp3/systemmp3sound.h"

#include <algorithm>
#include <cstring>

#include "audio/samples.h"

// Makes `held` start at `first` or earlier, and reach to `end` or to the end of the file.
bool SystemMp3Sound::Reach(int64_t first, int64_t end)
{
    const int own = reader->Format().channels;
    if (first < heldFrom || first > heldFrom + std::ssize(held) / own) {
        held.clear();
        heldFrom = first;
        // emplace destroys the old reader, so its places are moved out first. They let Skip start
        // close to the target.
        auto places = std::move(reader->places);
        if (!reader.emplace().Open(file)) {
            reader.reset();
            return false;
        }
        reader->places = std::move(places);
        reader->Skip(first);
    }
    held.erase(held.begin(), held.begin() + (first - heldFrom) * own);
    heldFrom = first;
    while (std::ssize(held) < (end - first) * own) {
        const std::vector<uint8_t> bytes = reader->Read();
        // At the end of the file, `held` stays shorter than requested, which isn't a failure.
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
    // From 44100 to 48000 Hz, samples 48000 to 48480 need 44100 to 44541. The margins extend this
    // to 44099 and 44544.
    const int64_t end = first + count, from = std::max<int64_t>(first * own.sampleRate / rate - 1, 0);
    if (!Reach(from, end * own.sampleRate / rate + 3)) return {};
    return Converted({own, heldFrom, held}, rate, channels, first, end);
}
