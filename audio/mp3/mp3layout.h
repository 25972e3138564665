// Finds the frames of an MP3 file and their times. Nothing here needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

// Refers to the bytes of the file, which must exist longer than this object.
struct Mp3Layout
{
    using Bytes = std::span<const uint8_t>;

    // Skips tags, damaged parts, and frames whose rate or number of channels differs from the first one.
    explicit Mp3Layout(Bytes file);

    // The following functions need at least one frame.
    Mp3Frame First() const { return *Mp3Frame::At(frames.front()); }
    // Return how many samples the decoder adds before and after the sound, as far as the file tells.
    int LeadSamples() const;
    int TailSamples() const;

    Bytes head, tail; // the tags before and after all frames
    std::optional<Mp3Info> info;
    std::vector<Bytes> frames; // with sound

    // Only tests and unused code call this.

    // Returns the first frame that ends after this time, or the number of frames if there is none.
    size_t FrameAt(double seconds) const;
};
