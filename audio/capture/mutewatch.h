// Notices a microphone that only delivers zeros, because it is muted or its battery is empty. Noise filters
// do the same between words, and people are quiet while they think. So after the first sound, only a silence
// of minutes counts.
#pragma once

#include <atomic>

#include "audio/capture/soundsource.h"
#include "framework/text.h"

// For the user, after a recording without any sound.
constexpr char MicrophoneWasMuted[] = "The microphone delivered no sound. Was it muted, or its volume 0?";

class MuteWatch
{
public:
    void Start(int sampleRate, int channels);
    // Takes the next samples of the device. What it delivers during a pause isn't recorded.
    void Hear(const Samples& samples, bool isRecorded);

    // Returns whether the microphone seems to be muted at the moment. Any thread may call it.
    bool IsMuted() const { return isMuted; }
    // After the recording: returns a message for the user, or an empty text if there was no long silence.
    CString Note() const;

private:
    // Counted in samples.
    size_t perSecond = 0, quiet = 0; // since the latest sound
    size_t silent = 0;               // in earlier long silences
    bool hasSound = false;
    std::atomic<bool> isMuted = false;
};
