// Decodes MP3 frames one by one with the FFmpeg libraries. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

class Mp3Decoder
{
public:
    Mp3Decoder();
    ~Mp3Decoder();

    // Starts a new stream. Returns false if the libraries are missing.
    bool Open();
    // Returns false for a damaged frame.
    bool Decode(std::span<const uint8_t> frame);
    // Returns the samples of the last frame. 1 is full scale. Empty for a missing channel.
    std::span<const float> Samples(int channel) const;

private:
    struct Codec;
    std::unique_ptr<Codec> codec;
};
