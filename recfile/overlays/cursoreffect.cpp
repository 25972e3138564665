/*
 * Converts cursor effects between their form in memory and the stored record, and finds the effect
 * that holds at a given time. Sizes are limited only on loading, and neither direction carries the
 * cursor's picture.
 */
#include "recfile/overlays/cursoreffect.h"

#include <algorithm>

static int LimitedSide(int side)
{
    // A stored side of 0 or less becomes 1, and 500 becomes 180.
    return std::clamp(side, 1, 180);
}

static CursorMark Limited(const CursorMark& mark)
{
    return {mark.shape, mark.color, LimitedSide(mark.width), LimitedSide(mark.height)};
}

CursorEffectRecord StoreCursorEffect(const CursorEffectItem& effect)
{
    // Names every member, so that no new one is forgotten.
    [[maybe_unused]] const auto& [startMs, asRecorded, cursorImage, cursorWidth, cursorHeight, decoration,
                                  leftClick, rightClick, decorationTransparency] = effect;
    // The record's `cursorImage` keeps its 0, because the picture isn't part of it.
    return {.startMs = effect.startMs,
            .asRecorded = effect.asRecorded,
            .cursorWidth = effect.cursorWidth,
            .cursorHeight = effect.cursorHeight,
            .decoration = effect.decoration,
            .decorationTransparency = effect.decorationTransparency,
            .leftClick = effect.leftClick,
            .rightClick = effect.rightClick};
}

CursorEffectItem LoadCursorEffect(const CursorEffectRecord& record)
{
    // Only a stored 1 counts as `asRecorded`. The image stays empty.
    return {.startMs = record.startMs,
            .asRecorded = record.asRecorded == 1,
            .cursorWidth = LimitedSide(record.cursorWidth),
            .cursorHeight = LimitedSide(record.cursorHeight),
            .decoration = Limited(record.decoration),
            .leftClick = Limited(record.leftClick),
            .rightClick = Limited(record.rightClick),
            .decorationTransparency = record.decorationTransparency};
}

const CursorEffectItem* FindTimedRecordAt(const std::vector<CursorEffectItem>& effects, int64_t milliseconds)
{
    const CursorEffectItem* found = nullptr;
    // The list needs no order. Of two effects with the same start, `>=` lets the later one in the
    // list win.
    for (const CursorEffectItem& effect : effects)
        if (effect.startMs <= milliseconds && (!found || effect.startMs >= found->startMs)) found = &effect;
    return found;
}
