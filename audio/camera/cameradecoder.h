// Converts the pictures of a webcam to pixels. Many webcams only deliver formats for which Windows has no
// converter.
#pragma once

#include <windows.h>
#include <strmif.h>

#include <memory>
#include <span>

#include "common/drawing/pixelpicture.h"

class CameraDecoder
{
public:
    CameraDecoder();
    ~CameraDecoder();

    // Returns whether pictures of this kind can be converted.
    static bool Supports(const GUID& subtype);

    // Takes the format of the pictures. Returns false if they can't be converted.
    bool Open(const AM_MEDIA_TYPE& type);
    // Returns false if the bytes aren't a complete picture.
    bool Decode(std::span<const BYTE> bytes, PixelPicture& picture);

private:
    class Converter;

    bool CopyPixels(std::span<const BYTE> bytes, PixelPicture& picture) const;

    int width = 0, height = 0;
    bool isBottomUp = false;
    std::unique_ptr<Converter> converter; // null if the pictures already consist of pixels
};
