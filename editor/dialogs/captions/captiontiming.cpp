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
    const auto end = captions.begin() + std::clamp<int64_t>(int64_t(last) + 1, first, captions.size());
    const bool hasNone = std::all_of(captions.begin() + first, end,
                                     [](const CaptionItem& caption) { return caption.startMs < 0; });
    const bool spreads = mode == InOrder && (fromMs || hasNone);
    const int64_t step = mode == Decrease ? -stepMs : stepMs;
    const int64_t limit = mode == Increase && endMs ? endMs : LatestCaptionMs;
    for (int i = first; i <= last && i < int(captions.size()); ++i) {
        CaptionItem& caption = captions[i];
        if (caption.startMs < 0 && !spreads) continue;
        const int64_t startMs =
            spreads ? fromMs.value_or(0) + (i - first + 1) * step : caption.startMs + step;
        const int64_t durationMs = caption.durationMs + (mode == InOrder ? 0 : step);
        if (startMs > limit && endMs) return -1;
        if (startMs < 0 || startMs > limit || durationMs <= 0) return i;
        caption.startMs = startMs;
        caption.durationMs = durationMs;
    }
    return -1;
}
