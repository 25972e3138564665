/*
 * Divides a clip into parts and gives a neighbour the ending or beginning of a part that is
 * removed. Part copies the item and recalculates its source range, picture offset, hidden times
 * and fades. IsContinuedBy recognizes such parts by their adjoining times, and TakeEndOf and
 * TakeStartOf then pass on the fades, the former also the transition.
 */
#include "editor/project/content/timelineitem.h"

// Moves the end of an item towards its fade by a cut.
static void ContinueFade(int& hundredths, int64_t& outsideMs, int64_t cutMs)
{
    outsideMs += cutMs;
    // A fade of 200 hundredths lasts 2000 ms. After a cut of 500 ms it continues, and a further
    // cut of 1500 ms ends it.
    if (outsideMs < hundredths * 10) return;
    hundredths = 0;
    outsideMs = 0;
}

int64_t TimelineItem::TransitionStartMs() const
{
    return EndMs() - (itemTransition ? std::clamp<int64_t>(itemTransition->durationMs, 0, lengthMs) : 0);
}

TimelineItem TimelineItem::Part(int64_t fromMs, int64_t toMs) const
{
    // Rounds both ends in the source's time, so that nothing is lost between the parts of a split item.
    const auto inSource = [&](int64_t ms) {
        // Returning the exact end avoids a rounding loss, and a division by zero if the item is
        // empty.
        if (ms == EndMs()) return sourceRangeMs;
        if (itemKind == ItemKind::Audio) return std::min(SourceTimeAt(ms) - trimInMs, sourceRangeMs);
        return int64_t(static_cast<long double>(sourceRangeMs) * (ms - startMs) / lengthMs);
    };
    TimelineItem part = *this;
    part.startMs = fromMs;
    part.lengthMs = toMs - fromMs;
    part.trimInMs = trimInMs + inSource(fromMs);
    part.sourceRangeMs = inSource(toMs) - inSource(fromMs);
    // At speed 200 and trimInMs 0, a part from 1000 ms has its sound at 2000 but its picture at
    // 1000, so the offset becomes -1000.
    if (audioLevels.speed != 100) part.pictureOffsetMs = PictureTimeAt(fromMs) - part.trimInMs;
    if (!pictureSettings.motionName.empty()) part.motionOffsetMs += fromMs - startMs;
    part.hiddenStartMs = std::max<int64_t>(hiddenStartMs - (fromMs - startMs), 0);
    part.hiddenEndMs = std::max<int64_t>(hiddenEndMs - (EndMs() - toMs), 0);
    if (toMs < EndMs()) part.itemTransition.reset();
    ContinueFade(part.audioLevels.fadeIn, part.fadeInBeforeMs, fromMs - startMs);
    ContinueFade(part.audioLevels.fadeOut, part.fadeOutAfterMs, EndMs() - toMs);
    return part;
}

bool TimelineItem::IsContinuedBy(const TimelineItem& next) const
{
    return itemKind == next.itemKind && sourcePath == next.sourcePath &&
           StreamIndex() == next.StreamIndex() && EndMs() == next.startMs &&
           trimInMs + sourceRangeMs == next.trimInMs;
}

void TimelineItem::TakeStartOf(const TimelineItem& removed)
{
    if (removed.audioLevels.fadeIn <= 0) return;
    audioLevels.fadeIn = removed.audioLevels.fadeIn;
    fadeInBeforeMs = removed.fadeInBeforeMs;
}

void TimelineItem::TakeEndOf(const TimelineItem& removed)
{
    if (removed.itemTransition) itemTransition = removed.itemTransition;
    if (removed.audioLevels.fadeOut <= 0) return;
    audioLevels.fadeOut = removed.audioLevels.fadeOut;
    fadeOutAfterMs = removed.fadeOutAfterMs;
}
