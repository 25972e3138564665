// Decodes MP3 frames one by one through the FFmpeg libraries. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

class Mp3Decoder
{
public:
    Mp3Decoder();
    ~Mp3Decoder();

    // Begins a new stream. False without the libraries.
    bool Open();
    // False for a damaged frame.
    bool Decode(std::span<const uint8_t> frame);
    // Of the frame that was just decoded; 1 is full scale. Empty for a channel that it does not have.
    std::span<const float> Samples(int channel) const;

private:
    struct Codec;
    std::unique_ptr<Codec> codec;
};
