// Mixes the audio tracks from a given time on. Every clip starts at the exact sample, with its volume, speed
// and fades. Gaps are silent. Use it on one thread at a time.
#pragma once

#include <stop_token>

#include "audio/limitedmix.h"
#include "editor/project/renderitems.h"
#include "editor/render/sourcefaults.h"

class TrackSound;

class SoundMixer
{
public:
    // The items must have been prepared for this start. They and the faults must exist longer than the mixer.
    // When the token is stopped, waiting calls return.
    SoundMixer(const RenderItems& items, int64_t startMs, const PcmFormat& format, SourceFaults& faults,
               std::stop_token stop = {});
    SoundMixer(const SoundMixer&) = delete;
    ~SoundMixer();

    // Returns the next interleaved samples up to this time or the end of the project.
    std::vector<int16_t> MixUntil(int64_t ms);

private:
    const PcmFormat format;
    const int64_t endMs;
    int64_t position; // in samples
    std::vector<TrackSound> tracks;
    LimitedMix mix;
};

bool HasClips(const Sequence& sequence, TrackType type);
// Returns a format with 16 bits and one or two channels. 0 means stereo, and a rate that is good enough for
// music although the first sound of the project may be a voice with a lower one.
PcmFormat SoundFormatOf(const Sequence& sequence, int sampleRate = 0, int channels = 0);
