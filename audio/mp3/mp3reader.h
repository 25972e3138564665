// Decodes a part of an MP3 file to 16-bit samples. Nothing here needs Windows.
#pragma once

#include "audio/audioblock.h"
#include "audio/mp3/dither.h"
#include "audio/mp3/mp3decoder.h"
#include "audio/mp3/mp3layout.h"

class Mp3Reader
{
public:
    // A negative start begins with silence, and a length of 0 or less reads the whole rest. Returns false if
    // the libraries are missing or there is no frame.
    bool Open(std::vector<uint8_t> file, double startSeconds = 0, double lengthSeconds = 0);
    const PcmFormat& Format() const { return format; }

    // Returns the next interleaved samples with the volume from the file's tag, or none at the end. A damaged
    // frame becomes silence, which keeps the following ones in sync.
    std::vector<int16_t> Read();

private:
    void DecodeUpTo(size_t frame);

    std::vector<uint8_t> file;
    Mp3Layout layout{{}};
    Mp3Decoder decoder;
    PcmFormat format;
    float gain = 1;
    Dither dithers[2];
    size_t framesDecoded = 0;
    int64_t position = 0, end = 0; // in samples
};
