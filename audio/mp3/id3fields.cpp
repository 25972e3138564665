/*
 * Splits an ID3v2 tag into named fields and finds the volume change stored in one of them.
 * ReadId3Fields limits the input to the tag, removes stuffing, passes the additional head and then
 * walks from field to field until it meets padding or a size that exceeds the tag.
 * Id3VolumeAdjustment searches the result for "RVA2" and has Id3MasterVolume read its records.
 */
#include "audio/mp3/id3fields.h"

#include <algorithm>

#include "audio/mp3/bitreader.h"
#include "audio/mp3/mp3frames.h"

namespace {

using Bytes = std::span<const uint8_t>;

// Field names of older versions.
constexpr std::pair<std::string_view, std::string_view> newNames[]{
    {"TYER", "TDRC"}, {"TT2", "TIT2"}, {"TT3", "TIT3"}, {"TCR", "TCOP"}, {"TCM", "TCOM"}, {"TP1", "TPE1"},
    {"TP2", "TPE2"},  {"TP3", "TPE3"}, {"TXT", "TEXT"}, {"TAL", "TALB"}, {"TRK", "TRCK"}, {"TYE", "TDRC"},
    {"TPB", "TPUB"},  {"TCO", "TCON"}, {"TEN", "TENC"}, {"TLE", "TLEN"}, {"COM", "COMM"},
};

// Tags contain a zero after each 0xff, so that players don't mistake them for sound. This removes the zeros.
std::vector<uint8_t> WithoutStuffing(Bytes bytes)
{
    // Looks at the previous input byte, not the previous output byte, so ff 00 00 becomes ff 00:
    // only the first zero was added.
    std::vector<uint8_t> plain;
    for (size_t i = 0; i < bytes.size(); ++i)
        if (!i || bytes[i] || bytes[i - 1] != 0xff) plain.push_back(bytes[i]);
    return plain;
}

// The same bytes mean different sizes: 00 00 02 01 is 257 with 7 bits of each byte, but 513 with
// 8.
size_t ReadSize(BitReader& reader, int count, int bitsOfByte)
{
    size_t size = 0;
    while (count--) size = size << bitsOfByte | (reader.Read(8) & ((1u << bitsOfByte) - 1));
    return size;
}

} // namespace

std::vector<Id3Field> ReadId3Fields(Bytes tag)
{
    constexpr size_t headBytes = 10;
    constexpr uint8_t hasStuffing = 0x80, hasMoreHead = 0x40;
    std::vector<Id3Field> fields;
    // Without a tag the size is 0, which leads to the empty result below. A tag cut short is read
    // as far as it goes.
    tag = tag.first(std::min(tag.size(), Id3TagBytes(tag)));
    if (tag.size() < headBytes) return fields;
    const int version = tag[3], flags = tag[5];
    Bytes body = tag.subspan(headBytes);
    std::vector<uint8_t> plain;
    // Version 4 marks stuffing for each field instead, which is handled in the loop. `body` may
    // refer to `plain`, so `plain` must outlive the loop.
    if (flags & hasStuffing && version < 4) body = plain = WithoutStuffing(body);
    BitReader reader{body};
    if (flags & hasMoreHead && version >= 3) {
        const size_t size = ReadSize(reader, 4, version == 3 ? 8 : 7);
        // In version 3 the size excludes its own four bytes, in version 4 it includes them: a size
        // of 6 ends at byte 10 or at byte 6.
        reader.position = 8 * (version == 3 ? size + 4 : size);
    }
    const int nameLetters = version == 2 ? 3 : 4;
    const size_t fieldHeadBytes = version == 2 ? 6 : 10;
    while (reader.Left() >= 8 * fieldHeadBytes) {
        CString name;
        for (int i = 0; i < nameLetters; ++i) name += char(reader.Read(8));
        // A zero in place of a name is the padding after the last field.
        if (!name[0]) break;
        const size_t size = ReadSize(reader, nameLetters, version == 4 ? 7 : 8);
        const uint32_t fieldFlags = version == 2 ? 0 : reader.Read(16);
        const size_t first = reader.position / 8;
        // Subtracts instead of adding `first` and `size`, whose sum could overflow.
        if (size > body.size() - std::min(first, body.size())) break;
        Bytes data = body.subspan(first, size);
        // Must come before the checks below, so that a skipped field is also passed.
        reader.position += 8 * size;
        // Skips compressed and encrypted fields.
        if (fieldFlags & (version == 3 ? 0xc0 : 0x0c)) continue;
        // This flag puts a four-byte length before the data.
        if (version == 4 && fieldFlags & 1) data = data.subspan(std::min<size_t>(4, data.size()));
        for (const auto& [old, current] : newNames)
            if (name == old) name = current;
        const bool isStuffed = version == 4 && fieldFlags & 2;
        fields.push_back(
            {name, isStuffed ? WithoutStuffing(data) : std::vector<uint8_t>(data.begin(), data.end())});
    }
    return fields;
}

// After a name come records: type of channel, 512ths of a decibel, bits of the peak, the peak.
std::optional<double> Id3MasterVolume(Bytes field)
{
    constexpr uint32_t master = 1;
    // Starts after the zero that ends the name. Without one, the position is past the end and the
    // loop doesn't run.
    BitReader reader{field, 8 * (size_t(std::ranges::find(field, 0) - field.begin()) + 1)};
    while (reader.Left() >= 32) {
        const uint32_t channel = reader.Read(8);
        // The number is signed: 0xfc00 is -1024, or -2 decibels.
        const auto volume = int16_t(reader.Read(16));
        if (channel == master) return volume / 512.0;
        const uint32_t peakBits = reader.Read(8);
        // The peak fills whole bytes, so 12 bits take up 16.
        reader.position += (peakBits + 7) / 8 * 8;
    }
    return std::nullopt;
}

double Id3VolumeAdjustment(Bytes tag)
{
    const std::vector<Id3Field> fields = ReadId3Fields(tag);
    const auto volume = std::ranges::find(fields, "RVA2", &Id3Field::name);
    return volume == fields.end() ? 0 : Id3MasterVolume(volume->data).value_or(0);
}
