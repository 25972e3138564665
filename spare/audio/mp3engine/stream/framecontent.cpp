/*
 * Measures the sound of a frame from its bit fields, without decoding samples. Layer 3 states the
 * lengths in its side information; for layers 1 and 2, MeasureSubbands adds them up from the
 * quantizers in the table that PlanOf chooses. Either way, the reader starts at the first bit
 * after the header and any checksum, and the number of protected bits then feeds the checksum
 * test.
 */
#include "spare/audio/mp3engine/stream/framecontent.h"

#include <array>

#include "audio/mp3/bitreader.h"

namespace {

// For the subbands up to `end`, this many bits store the number of a quantizer. The list contains the bits
// that three samples then need. It starts at 1, because 0 means silence.
struct Subbands
{
    size_t end;
    int numberBits;
    std::array<uint8_t, 15> bitsOfThree;
};

// Some quantizers pack three samples into one code: 3 levels give 27 combinations in 5 bits, 5
// levels 125 in 7 bits, and 9 levels 729 in 10 bits.
constexpr std::array<uint8_t, 15> layer1{6, 9, 12, 15, 18, 21, 24, 27, 30, 33, 36, 39, 42, 45},
    low{5, 9, 12, 15, 18, 21, 24, 27, 30, 33, 36, 39, 42, 45, 48},
    middle{5, 7, 9, 10, 12, 15, 18, 21, 24, 27, 30, 33, 36, 39, 48}, high{5, 7, 9, 10, 12, 15, 48},
    highest{5, 7, 48}, lowOfFew{5, 7, 10, 12, 15, 18, 21, 24, 27, 30, 33, 36, 39, 42, 45},
    lowAtLowRates{5, 7, 9, 10, 12, 15, 18, 21, 24, 27, 30, 33, 36, 39, 42};

using Plan = std::span<const Subbands>;
constexpr Subbands layer1Plan[]{{32, 4, layer1}},
    fullPlan[]{{3, 4, low}, {11, 4, middle}, {23, 3, high}, {27, 2, highest}},
    widePlan[]{{3, 4, low}, {11, 4, middle}, {23, 3, high}, {30, 2, highest}},
    narrowPlan[]{{2, 4, lowOfFew}, {8, 3, lowOfFew}},
    narrowPlanAt32kHz[]{{2, 4, lowOfFew}, {12, 3, lowOfFew}},
    lowRatePlan[]{{4, 4, lowAtLowRates}, {11, 3, lowOfFew}, {30, 2, lowOfFew}};

Plan PlanOf(Mp3Frame header)
{
    if (header.Layer() == 1) return layer1Plan;
    if (!header.IsMpeg1()) return lowRatePlan;
    // This is 0 with the free bit rate, which rules out the narrow plans. Stereo at 160 gives 80
    // and the full plan; at 192 it gives 96 and, except at 48 kHz, the wide one.
    const int channelRate = header.BitRate() / header.Channels();
    if (channelRate && channelRate <= 48)
        return header.SampleRate() == 32000 ? narrowPlanAt32kHz : narrowPlan;
    return header.SampleRate() == 48000 || (channelRate && channelRate <= 80) ? Plan(fullPlan) : widePlan;
}

// The bits of scale factors per channel of a subband, for each pattern in which layer 2 repeats them.
constexpr int scaleBits[]{18, 12, 6, 12};

// Returns how many of the bits after the checksum it protects.
size_t MeasureSubbands(Mp3Frame header, BitReader& reader)
{
    const size_t first = reader.position;
    const bool isLayer1 = header.Layer() == 1, isJoint = (header.header >> 6 & 3) == 1;
    // From this subband on, both channels share their samples, but not their scale factors.
    const size_t shared = isJoint ? 4 * (1 + (header.header >> 4 & 3)) : 32;
    size_t sampleBits = 0, sounding = 0;
    size_t subband = 0;
    for (const Subbands& subbands : PlanOf(header))
        for (; subband < subbands.end; ++subband)
            for (int channel = 0; channel < (subband < shared ? header.Channels() : 1); ++channel) {
                const uint32_t number = reader.Read(subbands.numberBits);
                if (!number) continue;
                // A subband has 12 samples per channel in layer 1 and 36 in layer 2, thus 4 or 12
                // groups of three.
                sampleBits += subbands.bitsOfThree[number - 1] * (isLayer1 ? 4u : 12u);
                sounding += subband < shared ? 1 : 2;
            }
    size_t factorBits = isLayer1 ? 6 * sounding : 0;
    for (size_t i = 0; !isLayer1 && i < sounding; ++i) factorBits += size_t(scaleBits[reader.Read(2)]);
    // Scale factors and samples aren't protected, so this must be taken before they are skipped.
    const size_t covered = reader.position - first;
    reader.position += factorBits + sampleBits;
    return covered;
}

// Takes the reader by value, so the caller's position stays. Passing an earlier result as `crc`
// continues it over a separate range.
uint16_t CrcOfBits(BitReader reader, size_t count, uint16_t crc)
{
    constexpr uint16_t polynomial = 0x8005;
    for (; count; --count) crc = uint16_t(crc << 1 ^ ((crc >> 15 ^ reader.Read(1)) & 1 ? polynomial : 0));
    return crc;
}

} // namespace

FrameContent::FrameContent(Mp3Frame header, std::span<const uint8_t> frame)
{
    constexpr uint32_t noChecksumBit = 1 << 16;
    const bool hasChecksum = !(header.header & noChecksumBit);
    BitReader reader{frame, hasChecksum ? 48u : 32u};
    const size_t first = reader.position;
    size_t covered = 0;
    if (header.Layer() == 3) {
        const bool isMpeg1 = header.IsMpeg1();
        const int channels = header.Channels();
        reservoirBytes = reader.Read(isMpeg1 ? 9 : 8);
        reader.Read(isMpeg1 ? (channels == 1 ? 5 : 3) + 4 * channels : channels);
        // With MPEG-1 stereo, the side information adds up to 9 + 11 + 4 * 59 = 256 bits, so the
        // sound starts 32 bytes later.
        for (int part = 0; part < channels * (isMpeg1 ? 2 : 1); ++part) {
            soundBits += reader.Read(12);
            reader.position += isMpeg1 ? 47 : 51;
        }
        covered = reader.position - first;
        dataOffset = reader.position / 8;
    } else {
        covered = MeasureSubbands(header, reader);
        dataOffset = first / 8;
        soundBits = reader.position - first;
    }
    if (!hasChecksum) return;
    // Covers the last 16 bits of the header, then the protected bits after the checksum, but not
    // the checksum itself.
    const uint16_t crc = CrcOfBits({frame, first}, covered, CrcOfBits({frame, 16}, 16, 0xffff));
    isCrcWrong = crc != BitReader{frame, 32}.Read(16);
}
