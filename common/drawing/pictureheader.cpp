/*
 * Finds the size, colour depth and orientation of a picture from its file structure, without
 * decoding any pixels. ReadAny picks the reader by the first bytes, and ReadPictureHeader discards
 * results with impossible sides. The readers follow offsets taken from the file, which may be
 * damaged, so they go through NumberAt and From, which accept positions behind the end.
 * ShrinkingFactor tells how far such a picture must be reduced.
 */
#include "common/drawing/pictureheader.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace std::string_view_literals;

namespace {

enum ByteOrder
{
    LowFirst,
    HighFirst
};

// Bytes after the end count as 0.
int64_t NumberAt(std::string_view bytes, size_t at, size_t size, ByteOrder order)
{
    // A number that is only partly inside the bytes becomes 0 as a whole. The position is compared
    // first, so that the subtraction can't wrap around. The bytes 1 and 2 give 258 with HighFirst
    // and 513 with LowFirst.
    uint64_t number = 0;
    for (size_t i = 0; i < size && at <= bytes.size() && size <= bytes.size() - at; ++i)
        number = number << 8 | uint8_t(bytes[at + (order == HighFirst ? i : size - 1 - i)]);
    return int64_t(number);
}

std::string_view From(std::string_view bytes, size_t at)
{
    // substr would throw for a position behind the end; this gives an empty text.
    return bytes.substr(std::min(at, bytes.size()));
}

PictureHeader ReadPng(std::string_view file)
{
    constexpr int gray = 0, rgb = 2, grayWithAlpha = 4, rgbWithAlpha = 6;
    // The offsets are fixed because the first chunk of a PNG file must be its header. 8 bits per
    // channel with colour and alpha give 32 bits per pixel.
    const int depth = int(NumberAt(file, 24, 1, HighFirst)), kind = int(NumberAt(file, 25, 1, HighFirst));
    const int channels = kind == rgb ? 3 : kind == rgbWithAlpha ? 4 : kind == grayWithAlpha ? 2 : 1;
    static_assert(gray == 0); // and a palette: one channel
    return {NumberAt(file, 16, 4, HighFirst), NumberAt(file, 20, 4, HighFirst), depth * channels};
}

// An Exif block of a JPEG file has the same structure as a TIFF file.
PictureHeader ReadTiff(std::string_view file)
{
    enum Tag
    {
        Width = 0x100,
        Height = 0x101,
        BitsPerSample = 0x102,
        Orientation = 0x112,
        Samples = 0x115
    };
    constexpr int shortNumber = 3;
    // Offsets count from the first byte of `file`, so an Exif block must be passed without its
    // "Exif" mark.
    const ByteOrder order = file.starts_with("MM") ? HighFirst : LowFirst;
    const size_t directory = size_t(NumberAt(file, 4, 4, order));
    PictureHeader picture;
    int64_t depth = 1, samples = 1;
    // Entries behind the end read as 0 and match no tag, so a wrong count does no more than
    // lengthen the loop.
    for (int64_t i = 0, count = NumberAt(file, directory, 2, order); i < count; ++i) {
        const size_t entry = directory + 2 + 12 * size_t(i);
        // A short number fills only the first two bytes of its field. Read as four bytes with
        // HighFirst, orientation 6 would become 393216.
        const size_t size = NumberAt(file, entry + 2, 2, order) == shortNumber ? 2 : 4;
        const int64_t value = NumberAt(file, entry + 8, size, order);
        switch (NumberAt(file, entry, 2, order)) {
        case Width:
            picture.width = value;
            break;
        case Height:
            picture.height = value;
            break;
        case Samples:
            samples = std::min<int64_t>(value, 64);
            break;
        case Orientation:
            // Other values are ignored, because SetUpright uses the orientation as an index.
            if (value >= 1 && value <= 8) picture.orientation = int(value);
            break;
        case BitsPerSample: // With several samples, it is the place of their list.
            depth =
                NumberAt(file, entry + 4, 4, order) <= 2 ? value : NumberAt(file, size_t(value), 2, order);
        }
    }
    // Multiplied after the loop, when both values are known: 8 bits and 3 samples give 24. The
    // limits keep the product at 4096 or less.
    picture.bits = int(std::clamp<int64_t>(depth, 1, 64) * samples);
    return picture;
}

PictureHeader ReadJpeg(std::string_view file)
{
    int orientation = 1;
    for (size_t at = 2; (at = file.find('\xFF', at)) != file.npos;) {
        // A marker may be preceded by several FF bytes. If nothing follows them, the position
        // becomes the end of the file, the marker reads as 0 and the next search finds nothing.
        at = std::min(file.find_first_not_of('\xFF', at), file.size());
        const int marker = int(NumberAt(file, at++, 1, HighFirst));
        if (marker == 0 || marker == 1 || (marker >= 0xD0 && marker <= 0xD8)) continue; // no data follows
        if (marker >= 0xD9 && marker <= 0xDA) break; // the header has ended
        // The segment starts with its length, which counts itself, and is cut off at the end of
        // the file.
        const std::string_view segment =
            From(file.substr(0, std::min(file.size(), at + size_t(NumberAt(file, at, 2, HighFirst)))), at);
        // These markers start the description of a frame. The three exceptions lie in the same
        // range but have other contents.
        const bool describesPicture =
            marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        if (describesPicture)
            return {NumberAt(segment, 5, 2, HighFirst), NumberAt(segment, 3, 2, HighFirst),
                    int(NumberAt(segment, 2, 1, HighFirst) * NumberAt(segment, 7, 1, HighFirst)),
                    orientation};
        // The 8 bytes skipped are the length and the mark. The orientation is used only if this
        // segment comes before the frame, where the function returns.
        if (marker == 0xE1 && From(segment, 2).starts_with("Exif\0\0"sv))
            orientation = ReadTiff(segment.substr(8)).orientation;
        // Moves on by at least the length field, even if the stated length is smaller.
        at += std::max<size_t>(segment.size(), 2);
    }
    return {};
}

// Skips blocks that start with their length, up to an empty one.
size_t EndOfBlocks(std::string_view file, size_t at)
{
    while (at < file.size() && file[at]) at += 1 + uint8_t(file[at]);
    // The result is the position after the empty block and may lie behind the end, so callers
    // compare it with the size. The bytes 2, a, b, 0 at 10 give 14.
    return at + 1;
}

PictureHeader ReadGif(std::string_view file)
{
    const auto paletteBytes = [&](size_t flagsAt) {
        const int flags = int(NumberAt(file, flagsAt, 1, LowFirst));
        // A palette has 2 to 256 colours of 3 bytes each: the lowest bits 7 give 6 << 7 = 768
        // bytes.
        return flags & 0x80 ? size_t(6) << (flags & 7) : 0;
    };
    PictureHeader picture{NumberAt(file, 6, 2, LowFirst), NumberAt(file, 8, 2, LowFirst), 8};
    // The signature and the screen description take 13 bytes, followed by the common palette if
    // there is one.
    for (size_t at = 13 + paletteBytes(10); at < file.size();) {
        if (file[at] == '!') {
            at = EndOfBlocks(file, at + 2);
        } else if (file[at] == ',') {
            // A frame can be larger than the stated screen, so the larger sides count.
            picture.width = std::max(picture.width, NumberAt(file, at + 5, 2, LowFirst));
            picture.height = std::max(picture.height, NumberAt(file, at + 7, 2, LowFirst));
            // Skips the 10 bytes of the frame description, its palette and the byte with the code
            // size, which come before the data blocks.
            const size_t end = EndOfBlocks(file, at + 10 + paletteBytes(at + 9) + 1);
            // Set only if something other than the end mark follows, so Load leaves files with a
            // single picture unchanged.
            if (end < file.size() && file[end] != ';') picture.firstBytes = end;
            return picture;
        } else {
            break;
        }
    }
    return {};
}

// A bitmap without its file header, as in icons.
PictureHeader ReadDib(std::string_view dib)
{
    constexpr int oldHeader = 12;
    if (NumberAt(dib, 0, 4, LowFirst) == oldHeader)
        return {NumberAt(dib, 4, 2, LowFirst), NumberAt(dib, 6, 2, LowFirst),
                int(NumberAt(dib, 10, 2, LowFirst))};
    // A negative height means that the rows start at the top. The 64-bit type can also hold the
    // positive form of the lowest 32-bit value. In icons, the height includes the mask: 32 x 32
    // pixels are stated as 32 x 64.
    const auto side = [&](size_t at) { return std::abs(int64_t(int32_t(NumberAt(dib, at, 4, LowFirst)))); };
    return {side(4), side(8), int(NumberAt(dib, 14, 2, LowFirst))};
}

PictureHeader ReadIcon(std::string_view file)
{
    PictureHeader largest;
    for (int64_t i = 0, count = NumberAt(file, 4, 2, LowFirst); i < count; ++i) {
        // Directory entries have 16 bytes from offset 6 on, with the place of the picture at 12.
        // For the second entry it is read at 34.
        const std::string_view picture =
            From(file, size_t(NumberAt(file, 6 + 16 * size_t(i) + 12, 4, LowFirst)));
        // The sides come from the picture itself and not from its directory entry.
        const PictureHeader header = picture.starts_with("\x89PNG") ? ReadPng(picture) : ReadDib(picture);
        if (header.Pixels() > largest.Pixels()) largest = header;
    }
    return largest;
}

bool IsIcon(std::string_view file)
{
    return file.starts_with("\0\0\1\0"sv) || file.starts_with("\0\0\2\0"sv);
}

PictureHeader ReadAnimatedCursor(std::string_view file)
{
    PictureHeader largest;
    for (size_t at = 12; at < file.size();) {
        const size_t size = size_t(NumberAt(file, at + 4, 4, LowFirst));
        const std::string_view chunk = From(file, at);
        if (const std::string_view icon = From(chunk, 8); chunk.starts_with("icon") && IsIcon(icon))
            if (const PictureHeader header = ReadIcon(icon); header.Pixels() > largest.Pixels())
                largest = header;
        // A list is entered by skipping only its own header, so the icons in it are seen as chunks
        // of this loop. Others are skipped with their data, padded to an even length: size 5 moves
        // on by 14.
        at += chunk.starts_with("LIST") ? 12 : 8 + (size + 1) / 2 * 2;
    }
    return largest;
}

PictureHeader ReadAny(std::string_view file)
{
    if (file.starts_with("\x89PNG")) return ReadPng(file);
    if (file.starts_with("\xFF\xD8")) return ReadJpeg(file);
    if (file.starts_with("GIF8")) return ReadGif(file);
    // The file header of a bitmap has 14 bytes.
    if (file.starts_with("BM")) return ReadDib(From(file, 14));
    if (file.starts_with("II*\0"sv) || file.starts_with("MM\0*"sv)) return ReadTiff(file);
    if (IsIcon(file)) return ReadIcon(file);
    if (file.starts_with("RIFF") && From(file, 8).starts_with("ACON")) return ReadAnimatedCursor(file);
    return {};
}

} // namespace

int ShrinkingFactor(double width, double height)
{
    constexpr double mostPixels = 1 << 25; // the size of an 8K film
    // For 20000 x 10000 pixels the quotient is 5.96 and its root 2.44, so the factor is 3. For 1 x
    // 100000000 it starts at 2, but the side of 1 can't shrink and 50 million pixels remain, so it
    // is doubled to 4.
    double factor = std::max(1.0, std::ceil(std::sqrt(width * height / mostPixels)));
    // A picture of a single row only becomes shorter.
    while (std::max(width / factor, 1.0) * std::max(height / factor, 1.0) > mostPixels) factor *= 2;
    return int(factor);
}

std::optional<PictureHeader> ReadPictureHeader(std::string_view file)
{
    const PictureHeader header = ReadAny(file);
    // Larger sides couldn't be multiplied safely, and no decoder supports them.
    constexpr int64_t longest = INT32_MAX;
    // Truncated files end here too, because their missing numbers were read as 0.
    if (header.width < 1 || header.height < 1 || header.width > longest || header.height > longest) return {};
    return header;
}
