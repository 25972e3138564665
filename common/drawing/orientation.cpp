/*
 * Finds the orientation that a camera recorded in a JPEG file and translates it into a GDI+
 * rotation. CameraNotes walks through the segments to the Exif block, and StatedTurn searches the
 * first directory in it.
 */
#include "common/drawing/orientation.h"

#include <cstdint>

using namespace std::string_view_literals;

namespace {

// Reads a number. Returns 0 if it isn't completely inside the bytes.
size_t NumberAt(std::string_view bytes, size_t at, size_t size, bool highFirst)
{
    size_t number = 0;
    for (size_t i = 0; i < size && at + size <= bytes.size(); ++i)
        number = number << 8 | uint8_t(bytes[at + (highFirst ? i : size - 1 - i)]);
    return number;
}

// Returns the Exif data, which is in one of the segments before the picture.
std::string_view CameraNotes(std::string_view file)
{
    if (!file.starts_with("\xFF\xD8")) return {};
    for (size_t at = 2; at + 4 < file.size() && file[at] == '\xFF' && file[at + 1] != '\xDA';) {
        // The length includes its own two bytes. A segment at 2 with length 16 has its data from 6
        // to 19, and the next one starts at 20.
        const size_t length = NumberAt(file, at + 2, 2, true);
        const std::string_view segment = file.substr(at + 4, length - 2);
        if (file[at + 1] == '\xE1' && segment.starts_with("Exif\0\0"sv)) return segment.substr(6);
        at += 2 + length;
    }
    return {};
}

} // namespace

Gdiplus::RotateFlipType StatedTurn(std::string_view file)
{
    using namespace Gdiplus;
    constexpr RotateFlipType turns[] = {RotateNoneFlipNone, RotateNoneFlipX,  Rotate180FlipNone,
                                        Rotate180FlipX,     Rotate90FlipX,    Rotate90FlipNone,
                                        Rotate270FlipX,     Rotate270FlipNone};
    // Offsets inside the Exif data count from its own start, so all numbers below are read from
    // `notes`.
    const std::string_view notes = CameraNotes(file);
    const auto number = [&](size_t at, size_t size) {
        return NumberAt(notes, at, size, notes.starts_with("MM"));
    };
    const size_t directory = number(4, 4);
    for (size_t i = 0, count = number(directory, 2); i < count; ++i) {
        // Entries have 12 bytes, with the tag first and the value at 8. Value 6 selects
        // Rotate90FlipNone.
        const size_t entry = directory + 2 + 12 * i, value = number(entry + 8, 2);
        if (number(entry, 2) == PropertyTagOrientation && value >= 1 && value <= 8) return turns[value - 1];
    }
    return RotateNoneFlipNone;
}
