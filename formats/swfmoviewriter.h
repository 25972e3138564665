// The tags of a Flash movie, in a file.
#pragma once

#include <optional>

#include "recfile/writing/partfile.h"

// Fields of any number of bits, the highest first, and whole bytes between them.
class SwfBits
{
public:
    SwfBits& Bits(int value, int count);
    SwfBits& Byte(int value);
    SwfBits& Word(int value);
    SwfBits& Rect(int right, int bottom); // from 0, 0
    static int SignedBits(int value);     // that it needs

    CString bytes;

private:
    int freeBits = 0; // of the last byte
};

class SwfMovieWriter
{
public:
    static constexpr int TwipsPerPixel = 20;

    bool Open(const CString& path, int width, int height, int frameRate);
    void AddTag(int code, std::string_view body = {});
    // Whether a further frame fits, with about so many bytes.
    bool HasRoomFor(size_t bytes) const;
    // False after any failure.
    bool ShowFrame();
    bool Close();

private:
    std::optional<PartFile> file;
    int64_t frameCountPosition = 0;
    int frameCount = 0;
};
