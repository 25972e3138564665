// One stream of the LAME encoder: 16-bit stereo in, MP3 frames of a constant bit rate out.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "framework/text.h"

// Binds lame_enc.dll of this folder, or of the program's own one, unless the process has it already.
bool LoadLameEncoder(const CString& folder = {});

class Mp3Encoder
{
public:
    // The samples of silence with which a stream begins.
    static constexpr int Delay = 576;

    // Begins a new stream. False when the library is not loaded or refuses the rates.
    bool Init(int bitRate, int sampleRate, int resampleRate);
    // Both add to the output. Finish gives what the encoder still holds, and ends the stream.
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
