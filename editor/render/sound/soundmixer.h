// Mixes the audio tracks from some time on. Every clip lies at the sample that its start names, with its
// volume, speed and fades; between the clips there is silence. One thread uses it at a time.
#pragma once

#include "audio/audioblock.h"
#include "editor/project/renderitems.h"
#include "editor/render/sourcefaults.h"

class TrackSound;

class SoundMixer
{
public:
    // The items were prepared for that start. They and the faults must outlive the mixer.
    SoundMixer(const RenderItems& items, int64_t startMs, const PcmFormat& format, SourceFaults& faults);
    ~SoundMixer();

    // What follows up to this time or the film's end, with the channels in turn.
    std::vector<int16_t> MixUntil(int64_t ms);

private:
    const PcmFormat format;
    const int64_t endMs;
    int64_t position; // a sample's number
    std::vector<TrackSound> tracks;
};

bool HasClips(const Sequence& sequence, TrackType type);
// 16 bits and one or two channels. A value of 0 takes the sequence's.
PcmFormat SoundFormatOf(const Sequence& sequence, int sampleRate = 0, int channels = 0);
