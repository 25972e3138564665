// Replaces the JPEG functions, which need Windows. The "files" are not compressed.
#include "common/drawing/jpeg.h"

#include <algorithm>

constexpr std::string_view Mark = "\xFF\xD8";

CString PackJpeg(const uint8_t* rows, int, int height, ptrdiff_t stride)
{
    return CString(Mark) + CString(reinterpret_cast<const char*>(rows), size_t(stride) * height);
}

bool UnpackJpeg(std::string_view jpeg, uint8_t* rows, int, int height, ptrdiff_t stride)
{
    if (jpeg.size() != Mark.size() + size_t(stride) * height) return false;
    std::ranges::copy(jpeg.substr(Mark.size()), rows);
    return true;
}
