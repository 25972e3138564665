// Reads what a picture file says about itself, without decoding it. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

struct PictureHeader
{
    int64_t width = 0, height = 0; // as stored
    int bits = 0;                  // per pixel
    int orientation = 1;           // how the camera was held, as in Exif data: 1 to 8
    // The length of an animation's beginning up to the end of its first picture, or 0 for other files. The
    // rest could need any amount of memory.
    size_t firstBytes = 0;

    int64_t Pixels() const { return width * height; }
    int64_t UprightWidth() const { return orientation < 5 ? width : height; }
    int64_t UprightHeight() const { return orientation < 5 ? height : width; }
};

// All programs make pictures of more than 33 megapixels smaller when they read them, because every copy of
// one takes hundreds of megabytes. Returns the number by which both sides must be divided, or 1.
int ShrinkingFactor(double width, double height);

// Supports BMP, GIF, JPEG, PNG and TIFF files, icons and cursors. For icons and animated cursors, it
// describes the largest picture. Returns nothing for other and for damaged files.
std::optional<PictureHeader> ReadPictureHeader(std::string_view file);
