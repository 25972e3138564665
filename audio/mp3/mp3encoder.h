// Encodes 16-bit stereo sound to MP3 frames with a constant bit rate, using LAME.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "framework/text.h"

// Loads lame_enc.dll from this folder (by default the program's own), unless it is already loaded.
bool LoadLameEncoder(const CString& folder = {});

class Mp3Encoder
{
public:
    // Each stream starts with this many samples of silence.
    static constexpr int Delay = 576;

    // Starts a new stream. Returns false if the library isn't loaded or doesn't support the rates.
    bool Init(int bitRate, int sampleRate, int resampleRate);
    // Both append to the output. Finish flushes the encoder and ends the stream.
    bool EncodeChunk(std::span<const int16_t> samples, std::vector<uint8_t>& output);
    bool Finish(std::vector<uint8_t>& output);

private:
    struct CloseStream
    {
        void operator()(void* stream) const;
    };
    std::unique_ptr<void, CloseStream> stream;
    float gain = 1;
};
