// Notices a microphone that is muted, or whose battery is empty. Some then only deliver zeros, but those in a
// jack still deliver its noise. Noise filters also remove what isn't speech, and people are quiet while they
// think. So only a silence of minutes counts, except for zeros from the start.
#pragma once

#include <atomic>

#include "audio/capture/soundsource.h"
#include "framework/text.h"

// For the user, after a recording without any sound.
constexpr char MicrophoneWasMuted[] =
    "The sound input delivered no sound. If there was something to hear, it was muted, its volume was 0, or "
    "its battery was empty.";

class MuteWatch
{
public:
    void Start(int sampleRate, int channels, int bitsPerSample = 16);
    // Takes the next samples of the device. What it delivers during a pause isn't recorded.
    void Hear(const Samples& samples, bool isRecorded);

    // Returns whether the microphone seems to be muted at the moment. Any thread may call it.
    bool IsMuted() const { return isMuted; }
    // Returns whether there was a second of sound since the start. Then the user may only be quiet for a
    // while.
    bool HasHeardSound() const { return hasSound; }
    // After the recording: returns a message for the user, or an empty text if there is nothing to tell.
    // Those who speak again after some minutes have probably only shown something. If IsMuted wasn't shown to
    // them meanwhile, they are told nevertheless.
    CString Note(bool wasShown = true) const;

private:
    // Numbers of samples. Those with a difference of more than `largestNoise` are loud.
    size_t perSecond = 0;
    size_t quiet = 0, loud = 0; // since the last time that a whole second was loud
    size_t silent = 0;          // in earlier silences of minutes

    int largestNoise = 0;  // the difference between the lowest and the highest sample
    bool hasNoise = false; // since the start, not all samples were 0
    bool wasMuted = false; // for so long that nobody is quiet on purpose
    std::atomic<bool> hasSound = false, isMuted = false;
};
