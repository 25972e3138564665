// The frames of an MP3 file (MPEG audio, layer 3). Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// What the first four bytes of a frame say.
struct Mp3Frame
{
    // Nothing when no frame begins here.
    static std::optional<Mp3Frame> At(std::span<const uint8_t> bytes);

    int SampleRate() const;
    int Channels() const;
    int BitRate() const; // kbit/s
    int Samples() const; // of each channel
    size_t Bytes() const;

    uint32_t header = 0;
};

// A first frame may hold this in the place of sound.
struct Mp3Info
{
    int64_t frames = 0; // with sound; 0 when unknown
    int64_t bytes = 0;  // of the file
    // Samples that the encoder has put before and behind the sound.
    int delay = 0, padding = 0;
};

// Every decoder gives its samples that much later.
constexpr int Mp3DecoderDelay = 529;

// For a file with frames like this one. Its size does not depend on the numbers.
std::vector<uint8_t> MakeMp3InfoFrame(Mp3Frame like, const Mp3Info& info);
std::optional<Mp3Info> ReadMp3InfoFrame(std::span<const uint8_t> frame);

// The size of the ID3v2 tag that begins with these ten bytes; 0 when none does.
size_t Id3TagBytes(std::span<const uint8_t> bytes);
