/*
 * Writes sound to files in several formats. The first configuration fixes the format and writes a
 * header with a placeholder size; then each block of sound is converted, counted in `dataBytes`
 * and appended. Finishing pads the data and writes the header again over the first one, so a
 * module's header must have the same length both times. The modules mainly differ in how they
 * choose a format, build a header, convert and pad.
 */
#include "spare/audio/mp3engine/output/filemodules.h"

#include <bit>
#include <cstring>

#include "spare/audio/mp3engine/standardstream.h"
#include "audio/wav/wavlayout.h"

namespace {

constexpr int cdRate = 44100;
// The maximum of a 32-bit field. Players then read until the end of the data.
constexpr uint32_t unknownBytes = UINT32_MAX - 100;

// Builds a header from texts and big-endian numbers.
struct BigEndianHead
{
    BigEndianHead& Text(std::string_view text)
    {
        bytes.insert(bytes.end(), text.begin(), text.end());
        return *this;
    }
    // The highest byte comes first: 0x1234 with a count of 2 is shifted by 8 and then by 0, which
    // gives 0x12, 0x34.
    BigEndianHead& Number(uint64_t value, int count = 4)
    {
        while (count--) bytes.push_back(uint8_t(value >> 8 * count));
        return *this;
    }

    std::vector<uint8_t> bytes;
};

} // namespace

bool FileModule::Fail(const char* call)
{
    error = call;
    return false;
}

bool FileModule::Init(const CString& path)
{
    file = path.empty() || path == "-" ? TakeStandardStream(stdout) : OpenForWriting(path);
    return file || Fail(std::strerror(errno));
}

bool FileModule::Config(PcmFormat& wanted)
{
    const bool isFirst = !format.sampleRate;
    if (isFirst) {
        // Must be set before Choose, which reads it in WaveModule. It keeps the unpadded number,
        // such as 20 bits that are stored in 24.
        bits = wanted.bitsPerSample <= 0 ? 16 : std::min(wanted.bitsPerSample, 32);
        format = Choose(wanted);
    }
    wanted = format;
    return !isFirst || Write(Head(unknownBytes));
}

bool FileModule::Write(std::span<const uint8_t> bytes)
{
    return bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() ||
           Fail(":fwrite");
}

std::vector<uint8_t> FileModule::Convert(const FixedSound& sound, AudioStatistics& statistics)
{
    return converter.Convert(EncodingOf(format.SampleBytes()), sound, statistics);
}

bool FileModule::Play(const FixedSound& sound, AudioStatistics& statistics)
{
    const std::vector<uint8_t> bytes = Convert(sound, statistics);
    dataBytes += bytes.size();
    return Write(bytes);
}

bool FileModule::Finish()
{
    // Gives a file without any sound a header too; after an earlier Config this changes nothing.
    // The qualified call avoids HexModule's override, which would write another line.
    PcmFormat usual{2, 0, cdRate};
    // The padding isn't added to `dataBytes`, so Head still gets the same TailBytes below.
    if (!FileModule::Config(usual) || !Write(std::vector<uint8_t>(TailBytes()))) return false;
    // The header can't be corrected in a pipe.
    const std::vector<uint8_t> head = Head(uint32_t(std::min<uint64_t>(dataBytes, unknownBytes)));
    // Without a header there is nothing to correct and no need to seek. If stdout can't seek, the
    // header with `unknownBytes` stays.
    const bool canMove = head.empty() || std::fseek(file.get(), 0, SEEK_SET) == 0;
    if (!canMove && file.get() != stdout) return Fail(":fseek");
    if (canMove && !Write(head)) return false;
    const bool isFlushed = std::fflush(file.get()) == 0;
    // Closes the file even if flushing failed, and releases it so that its deleter doesn't close
    // it again. stdout stays open.
    return (file.get() == stdout || std::fclose(file.release()) == 0) && isFlushed ? true : Fail(":fclose");
}

PcmFormat RawModule::Choose(const PcmFormat& wanted) const
{
    return {wanted.channels, WholeBytesOf(wanted.bitsPerSample), wanted.sampleRate};
}

PcmFormat SndModule::Choose(const PcmFormat& wanted) const
{
    return {wanted.channels, 8, wanted.sampleRate};
}

std::vector<uint8_t> SndModule::Head(uint32_t soundBytes) const
{
    constexpr uint32_t headBytes = 24, mulaw = 1;
    return BigEndianHead()
        .Text(".snd")
        .Number(headBytes)
        .Number(soundBytes)
        .Number(mulaw)
        .Number(uint32_t(format.sampleRate))
        .Number(uint32_t(format.channels))
        .bytes;
}

std::vector<uint8_t> SndModule::Convert(const FixedSound& sound, AudioStatistics& statistics)
{
    return converter.PcmMulaw(sound, statistics);
}

PcmFormat WaveModule::Choose(const PcmFormat& wanted) const
{
    // Rounds up, so 20 bits take 24, while RawModule rounds them down to 16.
    return {wanted.channels, (bits + 7) / 8 * 8, wanted.sampleRate};
}

std::vector<uint8_t> WaveModule::Head(uint32_t soundBytes) const
{
    WavHeader header(format, soundBytes);
    header.riffBytes += uint32_t(TailBytes());
    header.format.bitsPerSample = uint16_t(bits);
    const auto first = reinterpret_cast<const uint8_t*>(&header);
    return {first, first + sizeof header};
}

std::vector<uint8_t> AiffModule::Head(uint32_t soundBytes) const
{
    constexpr uint32_t formatBytes = 18, blockBytes = 8, otherBytes = 46;
    // Must not be 0, or the shift below would be by 64 bits. For 44100, `zeros` is 48, so the
    // exponent is 16383 + 15 and the mantissa starts with a set bit.
    const uint64_t rate = uint32_t(format.sampleRate);
    // Writes an 80-bit floating-point number.
    const int zeros = std::countl_zero(rate);
    return BigEndianHead()
        .Text("FORM")
        .Number(otherBytes + soundBytes + TailBytes())
        .Text("AIFFCOMM")
        .Number(formatBytes)
        .Number(uint32_t(format.channels), 2)
        .Number(soundBytes / format.FrameBytes())
        .Number(uint32_t(bits), 2)
        .Number(uint32_t(16383 + 63 - zeros), 2)
        .Number(rate << zeros, 8)
        .Text("SSND")
        .Number(blockBytes + soundBytes)
        .Number(0, 8)
        .bytes;
}

std::vector<uint8_t> AiffModule::Convert(const FixedSound& sound, AudioStatistics& statistics)
{
    return converter.Convert(EncodingOf(format.SampleBytes(), true), sound, statistics);
}

PcmFormat CddaModule::Choose(const PcmFormat&) const
{
    return {2, 16, cdRate};
}

std::vector<uint8_t> CddaModule::Convert(const FixedSound& sound, AudioStatistics& statistics)
{
    return converter.Convert(PcmS16Be, sound, statistics);
}

size_t CddaModule::TailBytes() const
{
    constexpr size_t sectorBytes = 2352;
    // After 5000 bytes, 296 are in the last sector and 2056 zeros follow. The outer remainder
    // turns 2352 into 0 when all sectors are complete.
    return (sectorBytes - dataBytes % sectorBytes) % sectorBytes;
}

// Here the format can change within a file, as each call chooses it anew and writes a line that
// announces it.
bool HexModule::Config(PcmFormat& wanted)
{
    wanted = format = Choose(wanted);
    const CString line = Format("# %d channel%s, %d Hz, %d-bit samples\n", format.channels,
                                format.channels == 1 ? "" : "s", format.sampleRate, format.bitsPerSample);
    return Write({reinterpret_cast<const uint8_t*>(line.data()), line.size()});
}

PcmFormat HexModule::Choose(const PcmFormat& wanted) const
{
    // 16 and 18 bits both give 4 digits. With less than one digit or more than 6, as for 32 bits,
    // the file gets 24 bits.
    const int digits = wanted.bitsPerSample / 4;
    return {wanted.channels, digits <= 0 || digits > 6 ? 24 : 4 * digits, wanted.sampleRate};
}

std::vector<uint8_t> HexModule::Convert(const FixedSound& sound, AudioStatistics& statistics)
{
    CString lines;
    const int bitCount = format.bitsPerSample;
    sound.ForEach([&](size_t channel, int32_t sample) {
        const int32_t value = sound.dithers
                                  ? DitherSample(sample, bitCount, converter.dithers[channel], statistics)
                                  : RoundSample(sample, bitCount, statistics);
        // The mask removes the extended sign, so -1 in 16 bits becomes FFFF.
        lines += ::Format("%0*X\n", bitCount / 4, uint32_t(value) & ((1u << bitCount) - 1));
    });
    return {lines.begin(), lines.end()};
}
