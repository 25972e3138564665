/*
 * Changes the display matrix in the first track header of an MP4 file in place, so the file keeps
 * its size.
 */
#include "tests/support/mirroredfilm.h"

#include "framework/file.h"

bool MirrorFilm(const CString& path)
{
    CString bytes = ReadWholeFile(path).value_or("");
    // The matrix of a version 0 header follows the 4 bytes of the type and 40 bytes of other
    // fields.
    const size_t track = bytes.find("tkhd"), matrix = track + 44;
    if (track == CString::npos || bytes.size() < matrix + 20) return false;
    // These two numbers are the factors of the source's y, so negating both flips the picture
    // before the rotation.
    for (const size_t number : {matrix + 12, matrix + 16}) {
        uint32_t value = 0;
        for (int i = 0; i < 4; ++i) value = value << 8 | uint8_t(bytes[number + i]);
        // As fixed-point numbers, 1.0 is 0x00010000 and becomes 0xFFFF0000, which is -1.0. Zero
        // stays zero.
        value = 0 - value;
        for (int i = 3; i >= 0; --i, value >>= 8) bytes[number + i] = char(value);
    }
    return ReplaceWholeFile(path, bytes);
}
