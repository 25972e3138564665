// Writes the tags of a Flash movie to a file.
#pragma once

#include <optional>

#include "recfile/writing/partfile.h"

// Writes fields with any number of bits, the highest bit first, and whole bytes between them.
class SwfBits
{
public:
    SwfBits& Bits(int value, int count);
    SwfBits& Byte(int value);
    SwfBits& Word(int value);
    SwfBits& Rect(int right, int bottom); // starts at 0, 0
    static int SignedBits(int value);     // how many bits the value needs

    CString bytes;

private:
    int freeBits = 0; // in the last byte
};

class SwfMovieWriter
{
public:
    static constexpr int TwipsPerPixel = 20, MaxFrames = 0xFFFF;

    bool Open(const CString& path, int width, int height, int frameRate);
    void AddTag(int code, std::string_view body = {});
    // Returns whether another frame with about this many bytes fits.
    bool HasRoomFor(size_t bytes) const;
    // Returns false after any failure.
    bool ShowFrame();
    [[nodiscard]] bool Close();

private:
    void StopAtLastFrame();

    std::optional<PartFile> file;
    int64_t frameCountPosition = 0;
    int frameCount = 0;
};
