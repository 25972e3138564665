#include "editor/dialogs/captions/captiontiming.h"

#include <cmath>

int64_t CaptionMs(double seconds)
{
    if (std::isnan(seconds)) return 0;
    return std::llround(std::clamp<double>(seconds * 1000, -LatestCaptionMs, LatestCaptionMs));
}

int CaptionTiming::Apply(std::vector<CaptionItem>& captions) const
{
    const bool spreads = mode == InOrder && fromMs;
    const int64_t step = mode == Decrease ? -stepMs : stepMs;
    const int64_t limit = mode == Increase && endMs ? endMs : LatestCaptionMs;
    for (int i = first; i <= last && i < int(captions.size()); ++i) {
        CaptionItem& caption = captions[i];
        if (caption.startMs < 0 && !spreads) continue;
        const int64_t startMs = spreads ? *fromMs + (i - first + 1) * step : caption.startMs + step;
        const int64_t durationMs = caption.durationMs + (mode == InOrder ? 0 : step);
        if (startMs > limit && endMs) return -1;
        if (startMs < 0 || startMs > limit || durationMs <= 0) return i;
        caption.startMs = startMs;
        caption.durationMs = durationMs;
    }
    return -1;
}
