#include "audio/capture/mutewatch.h"

#include <algorithm>

#include "common/text/time.h"

namespace {

constexpr size_t SecondsAtStart = 8, SecondsLater = 180;
constexpr size_t LongestDemonstration = 600; // in seconds, without a word
// From the lowest to the highest sample. The noise of a jack is about as loud, and hardly audible. With 8
// bits, it is the smallest step.
constexpr int LargestNoise = 64, SmallestStepOf8Bits = 256;

} // namespace

void MuteWatch::Start(int sampleRate, int channels, int bitsPerSample)
{
    largestNoise = bitsPerSample == 8 ? SmallestStepOf8Bits : LargestNoise;
    perSecond = size_t(sampleRate) * channels;
    quiet = loud = silent = 0;
    hasNoise = hasSound = wasMuted = isMuted = false;
}

void MuteWatch::Hear(const Samples& samples, bool isRecorded)
{
    if (samples.empty()) return;
    const auto [lowest, highest] = std::ranges::minmax(samples);
    if (lowest || highest) hasNoise = true;
    if (highest - lowest > largestNoise) {
        loud += samples.size();
        if (loud >= perSecond) { // Less can be a click of the device, or a bump.
            hasSound = true;
            if (quiet >= SecondsLater * perSecond) silent += quiet;
            wasMuted |= quiet >= LongestDemonstration * perSecond;
            quiet = loud = 0;
        }
    } else if (isRecorded) {
        quiet += samples.size();
    }
    isMuted = quiet >= (hasNoise ? SecondsLater : SecondsAtStart) * perSecond;
}

CString MuteWatch::Note(bool wasShown) const
{
    if (!isMuted && !wasMuted && (wasShown || silent == 0)) return "";
    if (!hasNoise) return MicrophoneWasMuted;
    return "The sound input delivered almost no sound for " +
           FormatClock(int64_t((silent + (isMuted ? quiet : 0)) / perSecond) * 1000) +
           ". If there was something to hear, it was muted, its volume was too low, or its battery was "
           "empty.";
}
