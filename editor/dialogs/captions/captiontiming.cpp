#include "editor/dialogs/captions/captiontiming.h"

#include <algorithm>
#include <cmath>

int64_t CaptionMs(double seconds)
{
    if (std::isnan(seconds)) return 0;
    return std::llround(std::clamp<double>(seconds * 1000, -LatestCaptionMs, LatestCaptionMs));
}

int CaptionTiming::Apply(std::vector<CaptionItem>& captions) const
{
    const int64_t step = mode == Decrease ? -stepMs : stepMs;
    const int64_t limit = mode == Increase && endMs ? endMs : LatestCaptionMs;
    // Captions without a start follow the one before them.
    int64_t previousMs = fromMs.value_or(first > 0 ? std::max<int64_t>(captions[first - 1].startMs, 0) : 0);
    for (int i = first; i <= last && i < int(captions.size()); ++i) {
        CaptionItem& caption = captions[i];
        if (caption.startMs < 0 && mode != InOrder) continue;
        const bool follows = mode == InOrder && (fromMs || caption.startMs < 0);
        const int64_t startMs = (follows ? previousMs : caption.startMs) + step;
        const int64_t durationMs = caption.durationMs + (mode == InOrder ? 0 : step);
        if (startMs > limit && endMs) return -1;
        if (startMs < 0 || startMs > limit || durationMs <= 0) return i;
        caption.startMs = previousMs = startMs;
        caption.durationMs = durationMs;
    }
    return -1;
}
