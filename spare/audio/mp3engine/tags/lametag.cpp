#include "spare/audio/mp3engine/tags/lametag.h"

#include <algorithm>
#include <cstdio>

#include "audio/mp3/mp3frames.h"

namespace {

constexpr uint32_t Mark(const char (&text)[5])
{
    uint32_t mark = 0;
    for (int i = 0; i < 4; ++i) mark = mark << 8 | uint8_t(text[i]);
    return mark;
}

constexpr uint32_t xing = Mark("Xing"), info = Mark("Info"), lame = Mark("LAME");

// In a frame with a checksum, the first half of the mark is missing.
uint32_t ReadMark(BitReader& reader)
{
    const uint32_t mark = reader.Read(32);
    for (const uint32_t whole : {xing, info})
        if (mark == whole << 16) {
            reader.position -= 16;
            return whole;
        }
    return mark;
}

bool ReadXing(LameTag& tag, BitReader& reader)
{
    const uint32_t parts = reader.Left() >= 32 ? reader.Read(32) : 0;
    const auto has = [&](LameTag::Parts part) { return (parts & part) != 0; };
    const size_t bytes = 4u * (has(LameTag::Frames) + has(LameTag::Bytes) + has(LameTag::Quality)) +
                         (has(LameTag::Contents) ? sizeof tag.contents : 0);
    if (reader.Left() < 8 * bytes) return false;
    tag.parts = parts;
    if (has(LameTag::Frames)) tag.frames = reader.Read(32);
    if (has(LameTag::Bytes)) tag.bytes = reader.Read(32);
    if (has(LameTag::Contents))
        for (uint8_t& place : tag.contents) place = uint8_t(reader.Read(8));
    if (has(LameTag::Quality)) tag.quality = reader.Read(32);
    return true;
}

CString ReadEncoder(BitReader reader)
{
    constexpr size_t longest = 20;
    CString text;
    if (reader.Left() < 8 * longest) return text;
    while (text.size() < longest) {
        const char letter = char(reader.Read(8));
        if (uint8_t(letter) < ' ' || letter == 127) break;
        text += letter;
    }
    return text;
}

// Since this version, the encoder assumes a level that is 6 dB above the standard.
bool IsLoudVersion(const CString& version)
{
    unsigned major = 0, minor = 0, patch = 0;
    const int numbers = std::sscanf(version.c_str(), "%u.%u.%u", &major, &minor, &patch);
    const bool hasPatch = numbers == 3 || (numbers == 2 && version.ends_with('.'));
    return numbers >= 2 && (major > 3 || (major == 3 && (minor > 95 || (minor == 95 && hasPatch))));
}

// The tag ends with a checksum. Some encoders calculate it from the frame's bytes before it, others always
// from 190 bytes. For MPEG 1 in stereo, both are the same.
bool HasRightCrc(std::span<const uint8_t> frame, std::span<const uint8_t> part)
{
    constexpr size_t crcBytes = 2, checkedBytes = 190;
    const auto found = std::ranges::search(frame, part);
    if (found.empty()) return false;
    const auto place = size_t(found.end() - frame.begin()) - crcBytes;
    const uint32_t crc = BitReader{frame, 8 * place}.Read(8 * crcBytes);
    std::vector<uint8_t> checked(frame.begin(), frame.end());
    std::fill_n(checked.begin() + ptrdiff_t(place), crcBytes, 0);
    checked.resize(std::min(checked.size(), checkedBytes));
    return crc == Mp3InfoCrc(frame.first(place)) || crc == Mp3InfoCrc(checked);
}

bool ReadLame(LameTag& tag, std::span<const uint8_t> frame, BitReader reader)
{
    constexpr size_t partBits = 288;
    constexpr uint32_t unknownRevision = 15;
    if (reader.Left() < partBits ||
        !HasRightCrc(frame, reader.bytes.subspan(reader.position / 8, partBits / 8)))
        return false;
    const bool isLame = reader.Read(32) == lame;
    CString version;
    for (int i = 0; i < 5; ++i) version += char(reader.Read(8));
    LameTag read = tag;
    read.revision = reader.Read(4);
    read.vbrMethod = reader.Read(4);
    read.lowpass = 100 * reader.Read(8);
    read.peak = reader.Read(32) << 5;
    for (ReplayGain* gain : {&read.radio, &read.audiophile}) {
        *gain = ReplayGain::From(reader.Read(16));
        if (isLame && gain->IsSet() && IsLoudVersion(version)) gain->tenths -= 60;
    }
    read.flags = reader.Read(4);
    read.athType = reader.Read(4);
    read.bitRate = reader.Read(8);
    read.startDelay = reader.Read(12);
    read.endPadding = reader.Read(12);
    read.sourceRate = reader.Read(2);
    read.flags |= reader.Read(1) << 4;
    read.stereoMode = reader.Read(3);
    read.noiseShaping = reader.Read(2);
    read.gain = int8_t(reader.Read(8));
    reader.Read(2);
    read.surround = reader.Read(3);
    read.preset = reader.Read(11);
    read.musicLength = reader.Read(32);
    read.musicCrc = reader.Read(16);
    if (read.revision == unknownRevision) return false;
    tag = read;
    return true;
}

} // namespace

ReplayGain ReplayGain::From(uint32_t bits)
{
    const int tenths = int(bits & 0x1ff);
    return {bits >> 13 & 7, bits >> 10 & 7, bits & 0x200 ? -tenths : tenths};
}

const char* ReplayGainOriginatorName(uint32_t originator)
{
    constexpr const char* names[]{"", "preset", "user", "automatic"};
    return originator < std::size(names) ? names[originator] : "other";
}

bool TagParse(LameTag& tag, std::span<const uint8_t> frame, BitReader reader)
{
    tag = {};
    if (reader.Left() < 32) return false;
    const size_t start = reader.position;
    const uint32_t mark = ReadMark(reader);
    if (mark != xing && mark != info && mark != lame) return false;
    tag.isVbr = mark == xing;
    if (mark == lame)
        reader.position = start;
    else
        tag.hasXing = ReadXing(tag, reader);
    tag.encoder = ReadEncoder(reader);
    tag.hasLame = ReadLame(tag, frame, reader);
    tag.encoder.resize(std::min(tag.encoder.size(), tag.hasLame ? 9 : tag.encoder.find('U')));
    return true;
}
