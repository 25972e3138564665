// Turns a stretch of an MP3 file into samples of 16 bits. Nothing here needs Windows.
#pragma once

#include "audio/audioblock.h"
#include "audio/mp3/dither.h"
#include "audio/mp3/mp3decoder.h"
#include "audio/mp3/mp3layout.h"

class Mp3Reader
{
public:
    // A negative start begins with silence; a length that is not above 0 means all the rest. False without
    // the libraries, and for bytes that hold no frame.
    bool Open(std::vector<uint8_t> file, double startSeconds = 0, double lengthSeconds = 0);
    const PcmFormat& Format() const { return format; }

    // The next samples with the channels in turn, as loud as the file's tag asks; none at the end. A damaged
    // frame is silence, so that the rest keeps its time.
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
    int64_t position = 0, end = 0; // in samples of the sound
};
