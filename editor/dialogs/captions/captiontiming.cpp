#include "editor/dialogs/captions/captiontiming.h"

#include <algorithm>
#include <cmath>

int64_t CaptionMs(double seconds)
{
    if (std::isnan(seconds)) return 0;
    return std::llround(std::clamp<double>(seconds * 1000, -LatestCaptionMs, LatestCaptionMs));
}

// Lets a caption end when the next one starts. Otherwise, their texts would be drawn on each other. If that
// has made it short at an earlier call, it gets its usual duration back first.
static void EndAtNext(CaptionItem& caption, int64_t nextMs, bool endedAtNext, int64_t usualMs)
{
    if (endedAtNext) caption.durationMs = std::max(caption.durationMs, usualMs);
    // A step of less than a second is probably a typing error. Nobody could read such short captions.
    constexpr int64_t leastMs = 1000;
    if (nextMs - caption.startMs >= leastMs)
        caption.durationMs = std::min(caption.durationMs, nextMs - caption.startMs);
}

int CaptionTiming::Apply(std::vector<CaptionItem>& captions) const
{
    const int64_t step = mode == Decrease ? -stepMs : stepMs;
    const int64_t limit = mode == Increase && endMs ? endMs : LatestCaptionMs;
    // Captions without a start follow the one before them. If that isn't part of the series, they don't cover
    // it.
    int64_t previousMs = fromMs.value_or(0);
    if (!fromMs && first > 0 && captions[first - 1].startMs >= 0) {
        const CaptionItem& before = captions[first - 1];
        previousMs = std::max(before.startMs, before.startMs + before.durationMs - step);
    }
    std::optional<int64_t> formerEndMs; // of the previous caption
    bool hasPreviousFollowed = false;
    for (int i = first; i <= last && i < int(captions.size()); ++i) {
        CaptionItem& caption = captions[i];
        if (caption.startMs < 0 && mode != InOrder) continue;
        const bool follows = mode == InOrder && (fromMs || caption.startMs < 0);
        const int64_t startMs = (follows ? previousMs : caption.startMs) + step;
        const int64_t durationMs = caption.durationMs + (mode == InOrder ? 0 : step);
        if (startMs > limit && endMs) return -1;
        if (startMs < 0 || startMs > limit || durationMs <= 0) return i;
        if (i > first && (follows || hasPreviousFollowed))
            EndAtNext(captions[i - 1], startMs, caption.startMs == formerEndMs, usualMs);
        hasPreviousFollowed = follows;
        formerEndMs.reset();
        if (caption.startMs >= 0) formerEndMs = caption.startMs + caption.durationMs;
        caption.startMs = previousMs = startMs;
        caption.durationMs = durationMs;
    }
    return -1;
}
