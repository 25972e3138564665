#include "audio/capture/mutewatch.h"

#include <algorithm>

#include "common/text/time.h"

namespace {

constexpr size_t SecondsAtStart = 8, SecondsLater = 180;

} // namespace

void MuteWatch::Start(int sampleRate, int channels)
{
    perSecond = size_t(sampleRate) * channels;
    quiet = silent = 0;
    hasSound = isMuted = false;
}

void MuteWatch::Hear(const Samples& samples, bool isRecorded)
{
    if (std::ranges::any_of(samples, [](int16_t sample) { return sample != 0; })) {
        if (quiet >= SecondsLater * perSecond) silent += quiet;
        quiet = 0;
        hasSound = true;
    } else if (isRecorded) {
        quiet += samples.size();
    }
    isMuted = quiet >= (hasSound ? SecondsLater : SecondsAtStart) * perSecond;
}

CString MuteWatch::Note() const
{
    if (!hasSound) return isMuted ? MicrophoneWasMuted : "";
    const size_t all = silent + (isMuted ? quiet : 0);
    if (!all) return "";
    return "The microphone delivered no sound for " + FormatClock(int64_t(all / perSecond) * 1000) +
           ". If you spoke then, it was muted, or its battery was empty.";
}
