// Where the frames of an MP3 file lie, and which of them holds a time. Nothing here needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

// It points into the file's bytes, which must outlive it.
struct Mp3Layout
{
    using Bytes = std::span<const uint8_t>;

    // Passes over tags, damage, and frames of another rate or number of channels than the first.
    explicit Mp3Layout(Bytes file);

    // The rest needs at least one frame.
    Mp3Frame First() const { return *Mp3Frame::At(frames.front()); }
    // The samples that decoding gives before and behind the sound, as far as the file tells them.
    int LeadSamples() const;
    int TailSamples() const;
    // The first frame that does not end before this time of the sound; behind the last, their number.
    size_t FrameAt(double seconds) const;

    Bytes head, tail; // what stands before and behind all frames: the tags
    std::optional<Mp3Info> info;
    std::vector<Bytes> frames; // those with sound
};
