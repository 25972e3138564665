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
    size_t DataOffset() const; // behind header, checksum and side information
    bool IsDualChannel() const;
    // The same rate and number of channels.
    bool SoundsLike(Mp3Frame other) const;

    // Of layer 1 or 2, too, and of the free bit rate, which does not tell the frame's size: BitRate is 0
    // then.
    static std::optional<Mp3Frame> OfAnyLayerAt(std::span<const uint8_t> bytes);
    int Layer() const;
    bool IsMpeg1() const;
    size_t SlotBytes() const { return Layer() == 1 ? 4 : 1; }
    size_t PaddingBytes() const;

    uint32_t header = 0;
};

// So many bytes of this whole frame's data lie at the end of the data of those before it.
size_t Mp3ReservoirBytes(std::span<const uint8_t> frame);
// Header and side information for the same sound in a frame that borrows nothing and has room for so much
// data. Empty when no bit rate is high enough.
std::vector<uint8_t> MakeMp3FrameHead(std::span<const uint8_t> frame, size_t dataBytes);

// A first frame may hold this in the place of sound.
struct Mp3Info
{
    int64_t frames = 0; // with sound; 0 when unknown
    int64_t bytes = 0;  // of the file
    // Samples that the encoder has put before and behind the sound.
    int delay = 0, padding = 0;
    // Only written, for frames of several sizes: at which 256th of the bytes each percent of the time begins.
    std::vector<uint8_t> table;
};

// Every decoder gives its samples that much later.
constexpr int Mp3DecoderDelay = 529;

// For a file with frames like this one. Its size does not depend on the numbers.
std::vector<uint8_t> MakeMp3InfoFrame(Mp3Frame like, const Mp3Info& info);
std::optional<Mp3Info> ReadMp3InfoFrame(std::span<const uint8_t> frame);

// The check value at the end of the encoder's part of that frame.
uint16_t Mp3InfoCrc(std::span<const uint8_t> bytes);

// The size of the ID3v2 tag that begins with these ten bytes; 0 when none does.
size_t Id3TagBytes(std::span<const uint8_t> bytes);
