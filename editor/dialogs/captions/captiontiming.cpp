#include "editor/dialogs/captions/captiontiming.h"

#include <algorithm>
#include <cmath>

int64_t CaptionMs(double seconds)
{
    if (std::isnan(seconds)) return 0;
    return std::llround(std::clamp<double>(seconds * 1000, -LatestCaptionMs, LatestCaptionMs));
}

// Otherwise, the texts would be drawn on each other. With a step of less than a second, which is probably a
// typing error, nobody could read the captions, so they keep their duration.
static void ShortenTo(CaptionItem& caption, int64_t nextMs)
{
    constexpr int64_t leastMs = 1000;
    if (nextMs - caption.startMs >= leastMs)
        caption.durationMs = std::min(caption.durationMs, nextMs - caption.startMs);
}

int CaptionTiming::Apply(std::vector<CaptionItem>& captions) const
{
    const int64_t step = mode == Decrease ? -stepMs : stepMs;
    const int64_t limit = mode == Increase && endMs ? endMs : LatestCaptionMs;
    // Captions without a start follow the one before them.
    int64_t previousMs = fromMs.value_or(first > 0 ? std::max<int64_t>(captions[first - 1].startMs, 0) : 0);
    bool wasPreviousUntimed = false;
    for (int i = first; i <= last && i < int(captions.size()); ++i) {
        CaptionItem& caption = captions[i];
        if (caption.startMs < 0 && mode != InOrder) continue;
        const bool follows = mode == InOrder && (fromMs || caption.startMs < 0);
        const int64_t startMs = (follows ? previousMs : caption.startMs) + step;
        const int64_t durationMs = caption.durationMs + (mode == InOrder ? 0 : step);
        if (startMs > limit && endMs) return -1;
        if (startMs < 0 || startMs > limit || durationMs <= 0) return i;
        if (wasPreviousUntimed) ShortenTo(captions[i - 1], startMs);
        wasPreviousUntimed = caption.startMs < 0;
        caption.startMs = previousMs = startMs;
        caption.durationMs = durationMs;
    }
    return -1;
}
