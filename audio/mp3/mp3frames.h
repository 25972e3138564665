// The frames of an MP3 file (MPEG audio, layer 3). Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// The first four bytes of a frame.
struct Mp3Frame
{
    // Returns nothing if there is no frame at this position.
    static std::optional<Mp3Frame> At(std::span<const uint8_t> bytes);

    int SampleRate() const;
    int Channels() const;
    int BitRate() const; // kbit/s
    int Samples() const; // for each channel
    size_t Bytes() const;
    size_t DataOffset() const; // after the header, the checksum and the side information
    bool IsDualChannel() const;
    // Returns whether both have the same rate and number of channels.
    bool SoundsLike(Mp3Frame other) const;

    // Also accepts layers 1 and 2, and the free bit rate. With that, the header doesn't contain the frame's
    // size, and BitRate returns 0.
    static std::optional<Mp3Frame> OfAnyLayerAt(std::span<const uint8_t> bytes);
    int Layer() const;
    bool IsMpeg1() const;
    size_t SlotBytes() const { return Layer() == 1 ? 4 : 1; }
    size_t PaddingBytes() const;

    uint32_t header = 0;
};

// Returns how many bytes of this frame's data are stored at the end of the previous frames.
size_t Mp3ReservoirBytes(std::span<const uint8_t> frame);

// Information that the first frame may contain instead of sound.
struct Mp3Info
{
    int64_t frames = 0; // with sound; 0 if unknown
    int64_t bytes = 0;  // of the file
    // Samples that the encoder has added before and after the sound.
    int delay = 0, padding = 0;
    // Only written, for variable bit rates: the position of each percent of the time, in 256ths of the file.
    std::vector<uint8_t> table;
};

// Every decoder delays the samples by this number.
constexpr int Mp3DecoderDelay = 529;

// Creates such a frame for a file with frames like this one. Its size doesn't depend on the numbers.
std::vector<uint8_t> MakeMp3InfoFrame(Mp3Frame like, const Mp3Info& info);
std::optional<Mp3Info> ReadMp3InfoFrame(std::span<const uint8_t> frame);

// Returns the checksum at the end of the encoder's part of that frame.
uint16_t Mp3InfoCrc(std::span<const uint8_t> bytes);

// Returns the size of the ID3v2 tag that starts with these ten bytes, or 0 if there is none.
size_t Id3TagBytes(std::span<const uint8_t> bytes);

// Only tests and unused code call this.

// Returns the header and side information for a frame with the same sound that doesn't use previous frames
// and has room for that much data. Returns nothing if no bit rate is high enough.
std::vector<uint8_t> MakeMp3FrameHead(std::span<const uint8_t> frame, size_t dataBytes);
