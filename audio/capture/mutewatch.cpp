#include "audio/capture/mutewatch.h"

#include <algorithm>

#include "common/text/time.h"

namespace {

constexpr size_t SecondsAtStart = 8, SecondsLater = 180;
// From the lowest to the highest sample. The noise of a jack is about as loud, and hardly audible.
constexpr int LargestNoise = 64;

} // namespace

void MuteWatch::Start(int sampleRate, int channels)
{
    perSecond = size_t(sampleRate) * channels;
    quiet = silent = 0;
    hasNoise = isMuted = false;
}

void MuteWatch::Hear(const Samples& samples, bool isRecorded)
{
    if (samples.empty()) return;
    const auto [lowest, highest] = std::ranges::minmax(samples);
    if (lowest || highest) hasNoise = true;
    if (highest - lowest > LargestNoise) {
        if (quiet >= SecondsLater * perSecond) silent += quiet;
        quiet = 0;
    } else if (isRecorded) {
        quiet += samples.size();
    }
    isMuted = quiet >= (hasNoise ? SecondsLater : SecondsAtStart) * perSecond;
}

CString MuteWatch::Note() const
{
    const size_t all = silent + (isMuted ? quiet : 0);
    if (!all) return "";
    if (!hasNoise) return MicrophoneWasMuted;
    return "The sound input delivered almost no sound for " + FormatClock(int64_t(all / perSecond) * 1000) +
           ". If there was something to hear, it was muted, its volume was too low, or its battery was "
           "empty.";
}
