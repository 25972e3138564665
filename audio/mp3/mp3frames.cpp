/*
 * Interprets and builds MPEG audio frame headers, the info frame that describes a whole file, and
 * the size of an ID3v2 tag. The properties of a frame are worked out from the bits of its header,
 * and the tables and divisions rely on the checks in OfAnyLayerAt and At, so frames should come
 * from there. Both functions that make frames raise the bit rate until the content fits.
 * MakeMp3InfoFrame and ReadMp3InfoFrame share one layout and must change together.
 */
#include "audio/mp3/mp3frames.h"

#include <algorithm>
#include <string_view>

namespace {

// These flags tell which values the info frame contains. The values follow in this order, and a
// missing one moves the later ones forward.
constexpr uint32_t hasFrames = 1, hasBytes = 2, hasTable = 4, hasQuality = 8;
// Adding `bitRateStep` to a header selects the next entry of its row in the bit rate table.
constexpr uint32_t paddingBit = 1 << 9, bitRateStep = 1 << 12, noChecksumBit = 1 << 16;
constexpr size_t id3HeadBytes = 10;
constexpr size_t tableBytes = 100, infoBytes = 156;
// The encoder's part of the info frame: its name, followed by further values.
constexpr std::string_view encoderName = "LAME3.100";
constexpr size_t delayOffset = 21, lengthOffset = 28, checkOffset = 34;

// Bytes after the end count as 0, so callers may pass input that is too short.
uint32_t BigEndian(std::span<const uint8_t> bytes, size_t at, size_t count = 4)
{
    uint32_t value = 0;
    for (size_t i = at; i < at + count; ++i) value = value << 8 | (i < bytes.size() ? bytes[i] : 0);
    return value;
}

// Writes from the last byte to the first. Unlike BigEndian, it needs all `count` bytes to exist.
void PutBigEndian(std::vector<uint8_t>& bytes, size_t at, uint32_t value, size_t count = 4)
{
    for (; count; value >>= 8) bytes[at + --count] = uint8_t(value);
}

// Sizes in a tag use only seven bits of each byte.
size_t SevenBitSize(std::span<const uint8_t> bytes, size_t at)
{
    // For example, 00 00 01 7f is 128 + 127 = 255.
    size_t size = 0;
    for (size_t i = at; i < at + 4; ++i) size = size << 7 | (BigEndian(bytes, i, 1) & 0x7f);
    return size;
}

bool HasText(std::span<const uint8_t> bytes, size_t at, std::string_view text)
{
    // The length is compared first, because `at` may lie beyond the end.
    return at + text.size() <= bytes.size() && std::equal(text.begin(), text.end(), &bytes[at]);
}

uint32_t Version(Mp3Frame frame) // 3: MPEG 1, 2: MPEG 2, 0: MPEG 2.5
{
    return frame.header >> 19 & 3;
}

// Returns the position after the header and the side information.
size_t InfoOffset(Mp3Frame frame)
{
    const bool isMono = frame.Channels() == 1;
    // Leaves out the two bytes of a checksum, which DataOffset adds. For MPEG 1 this gives 36 with
    // two channels and 21 with one.
    return 4 + (frame.IsMpeg1() ? (isMono ? 17 : 32) : (isMono ? 9 : 17));
}

// Returns the position of the side information, which starts with the number of bytes from earlier frames.
size_t SideOffset(Mp3Frame frame)
{
    return frame.header & noChecksumBit ? 4 : 6;
}

} // namespace

std::optional<Mp3Frame> Mp3Frame::At(std::span<const uint8_t> bytes)
{
    const auto frame = OfAnyLayerAt(bytes);
    // A bit rate of 0 is valid in a header but leaves the length open, so Bytes couldn't find the
    // next frame.
    return frame && frame->Layer() == 3 && frame->BitRate() ? frame : std::nullopt;
}

std::optional<Mp3Frame> Mp3Frame::OfAnyLayerAt(std::span<const uint8_t> bytes)
{
    const Mp3Frame frame{BigEndian(bytes, 0)};
    const bool hasMark = frame.header >> 21 == 0x7ff, hasBitRate = (frame.header >> 12 & 15) != 15;
    // Layer 4 would read outside the bit rate table, and a sample rate of 0 would be a divisor in
    // Bytes.
    if (bytes.size() < 4 || !hasMark || !hasBitRate || Version(frame) == 1 || frame.Layer() == 4 ||
        !frame.SampleRate())
        return std::nullopt;
    return frame;
}

bool Mp3Frame::IsMpeg1() const
{
    return Version(*this) == 3;
}

int Mp3Frame::Layer() const
{
    // The bits count backwards: 3 is layer 1, 1 is layer 3, and the reserved 0 becomes 4.
    return 4 - int(header >> 17 & 3);
}

int Mp3Frame::SampleRate() const
{
    constexpr int rates[] = {44100, 48000, 32000, 0}, divisors[] = {4, 4, 2, 1};
    // The lower versions halve or quarter the rates: 44100 becomes 22050 for MPEG 2 and 11025 for
    // MPEG 2.5.
    return rates[header >> 10 & 3] / divisors[Version(*this)];
}

int Mp3Frame::Channels() const
{
    return (header >> 6 & 3) == 3 ? 1 : 2;
}

int Mp3Frame::BitRate() const
{
    // In kbit/s, by version, layer and header bits. The last entry of each row is left out and
    // thus 0, which ends the search in MakeMp3FrameHead.
    constexpr int rates[2][4][16] = {{{0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256},
                                      {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
                                      {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160}},
                                     {{0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448},
                                      {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384},
                                      {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320}}};
    return rates[IsMpeg1()][Layer() - 1][header >> 12 & 15];
}

int Mp3Frame::Samples() const
{
    return Layer() == 1 ? 384 : Layer() == 2 || IsMpeg1() ? 1152 : 576;
}

size_t Mp3Frame::Bytes() const
{
    // 125 is 1000 bits per kbit divided by 8. Layer 3 at 128 kbit/s and 44100 Hz gives 417 bytes,
    // or 418 with padding.
    const size_t bytes = size_t(Samples() * 125 * BitRate() / SampleRate());
    return bytes / SlotBytes() * SlotBytes() + PaddingBytes();
}

size_t Mp3Frame::PaddingBytes() const
{
    return header & paddingBit ? SlotBytes() : 0;
}

size_t Mp3Frame::DataOffset() const
{
    // With a checksum, MPEG 1 and two channels, this is 6 + 36 - 4 = 38.
    return SideOffset(*this) + InfoOffset(*this) - 4;
}

bool Mp3Frame::IsDualChannel() const
{
    return (header >> 6 & 3) == 2;
}

bool Mp3Frame::SoundsLike(Mp3Frame other) const
{
    return SampleRate() == other.SampleRate() && Channels() == other.Channels();
}

size_t Mp3ReservoirBytes(std::span<const uint8_t> frame)
{
    // The caller must pass a frame that At accepts, as the result is used without a check.
    const Mp3Frame header = *Mp3Frame::At(frame);
    // The number has nine bits in MPEG 1 and eight otherwise, at the top of the 16 bits read here.
    return BigEndian(frame, SideOffset(header), 2) >> (header.IsMpeg1() ? 7 : 8);
}

std::vector<uint8_t> MakeMp3FrameHead(std::span<const uint8_t> frame, size_t dataBytes)
{
    const Mp3Frame old = *Mp3Frame::At(frame);
    // Dropping the checksum gains two bytes. The search starts at the frame's own bit rate and
    // takes the first at which the data fits.
    Mp3Frame larger{old.header | noChecksumBit};
    while (larger.BitRate() && larger.Bytes() < larger.DataOffset() + dataBytes) larger.header += bitRateStep;
    // The bit rate is 0 if even the highest was too small.
    if (!larger.BitRate() || frame.size() < old.DataOffset()) return {};
    // With a checksum, the copy starts two bytes into the frame, so that the side information
    // directly follows the four bytes that the new header overwrites.
    std::vector<uint8_t> head(frame.begin() + ptrdiff_t(SideOffset(old) - 4),
                              frame.begin() + ptrdiff_t(old.DataOffset()));
    PutBigEndian(head, 0, larger.header);
    // Sets the number of bytes from earlier frames to 0 and keeps the other bits, since the data
    // now follows this head.
    PutBigEndian(head, 4, BigEndian(head, 4, 2) & (old.IsMpeg1() ? 0x7f : 0xff), 2);
    return head;
}

std::vector<uint8_t> MakeMp3InfoFrame(Mp3Frame like, const Mp3Info& info)
{
    // The positions below assume that there is no checksum.
    like.header = (like.header & ~paddingBit) | noChecksumBit;
    // Name, flags, frames and bytes take 16 bytes, then come the table and four bytes of quality.
    // For MPEG 1 with two channels, 36 + 156 = 192 bytes must fit: at 44100 Hz, 56 kbit/s gives
    // only 182, so 64 is chosen, with 208.
    const size_t at = InfoOffset(like), table = at + 16, encoder = table + tableBytes + 4;
    while (like.Bytes() < at + infoBytes) like.header += bitRateStep;

    std::vector<uint8_t> frame(like.Bytes());
    PutBigEndian(frame, 0, like.header);
    std::ranges::copy(std::string_view(info.table.empty() ? "Info" : "Xing"), &frame[at]);
    PutBigEndian(frame, at + 4, hasFrames | hasBytes | hasTable | hasQuality);
    PutBigEndian(frame, at + 8, uint32_t(info.frames));
    PutBigEndian(frame, at + 12, uint32_t(info.bytes));
    // Without a table, positions rise evenly: 50 percent is 128 of 256.
    for (size_t percent = 0; percent < tableBytes; ++percent)
        frame[table + percent] =
            percent < info.table.size() ? info.table[percent] : uint8_t(percent * 256 / 100);
    std::ranges::copy(encoderName, &frame[encoder]);
    // Twelve bits each, so neither may exceed 4095: a delay of 576 and a padding of 1000 give
    // 0x2403e8.
    PutBigEndian(frame, encoder + delayOffset, uint32_t(info.delay << 12 | info.padding), 3);
    PutBigEndian(frame, encoder + lengthOffset, uint32_t(info.bytes));
    // Has to come last, because the checksum covers all bytes before it.
    PutBigEndian(frame, encoder + checkOffset, Mp3InfoCrc(std::span(frame).first(encoder + checkOffset)), 2);
    return frame;
}

std::optional<Mp3Info> ReadMp3InfoFrame(std::span<const uint8_t> frame)
{
    const auto header = Mp3Frame::At(frame);
    size_t at = header ? InfoOffset(*header) : 0;
    if (!header || !(HasText(frame, at, "Info") || HasText(frame, at, "Xing"))) return std::nullopt;
    // Advances before it reads, so the first call skips the name and returns the flags.
    const auto next = [&] { return BigEndian(frame, at += 4); };
    const uint32_t flags = next();
    Mp3Info info;
    if (flags & hasFrames) info.frames = next();
    if (flags & hasBytes) info.bytes = next();
    // Leaves the last value read and passes the table and the quality if present. With all flags
    // set, this ends 120 bytes after the name's start, where MakeMp3InfoFrame puts the encoder.
    at += 4 + (flags & hasTable ? tableBytes : 0) + (flags & hasQuality ? 4 : 0);
    // After any other encoder name, delay and padding keep their defaults.
    if (HasText(frame, at, "LAME") || HasText(frame, at, "Lav")) {
        const uint32_t both = BigEndian(frame, at + delayOffset, 3);
        info.delay = int(both >> 12);
        info.padding = int(both & 0xfff);
    }
    return info;
}

uint16_t Mp3InfoCrc(std::span<const uint8_t> bytes)
{
    uint16_t crc = 0;
    for (const uint8_t byte : bytes) {
        crc ^= byte;
        // Handles the lowest bit first. A single byte 0x01 gives 0xc0c1.
        for (int bit = 0; bit < 8; ++bit) crc = uint16_t(crc >> 1 ^ (crc & 1 ? 0xa001 : 0));
    }
    return crc;
}

size_t Id3TagBytes(std::span<const uint8_t> bytes)
{
    constexpr uint8_t hasFoot = 0x10;
    if (bytes.size() < id3HeadBytes || !HasText(bytes, 0, "ID3")) return 0;
    // The stored size excludes the head and the optional foot of ten bytes each: 257 means 267 or
    // 277 in all. It may exceed the given bytes, so callers must limit it, as ReadId3Fields does.
    return SevenBitSize(bytes, 6) + id3HeadBytes * (bytes[5] & hasFoot ? 2 : 1);
}
