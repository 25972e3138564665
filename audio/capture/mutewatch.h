// Notices a muted microphone, which only delivers zeros. Noise filters do the same between words, so only the
// time before the first sound counts.
#pragma once

#include <algorithm>

#include "audio/capture/soundsource.h"

// For the user, after a recording without any sound.
constexpr char MicrophoneWasMuted[] = "The microphone delivered no sound. Was it muted, or its volume 0?";

class MuteWatch
{
public:
    MuteWatch(int sampleRate, int channels) : longest(size_t(8 * sampleRate * channels)) {}

    // Takes the next samples. Returns whether the microphone seems to be muted.
    bool Hear(const Samples& samples)
    {
        heard += samples.size();
        hasSound = hasSound || std::ranges::any_of(samples, [](int16_t sample) { return sample != 0; });
        return !hasSound && heard >= longest;
    }

private:
    const size_t longest;
    size_t heard = 0;
    bool hasSound = false;
};
