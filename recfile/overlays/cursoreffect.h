// How the cursor of a recording is drawn from some time on. Recordings and projects hold such effects.
// Nothing here needs Windows.
#pragma once

#include "common/drawing/pixelpicture.h"

// A shape around the point that the cursor points at.
struct CursorMark
{
    int32_t shape = 0; // 0 none, else a ShapeType and one more
    uint32_t color = 0;
    int32_t width = 16, height = 16;
    bool operator==(const CursorMark&) const = default;
};

struct CursorEffectItem
{
    enum Transparency
    {
        Opaque,
        Translucent,
        Transparent
    };

    int64_t startMs = 0;      // it lasts until the next one begins
    bool asRecorded = false;  // a project's effects end here: what the recording itself holds is drawn again
    PixelPicture cursorImage; // empty: the recorded one
    int cursorWidth = 16, cursorHeight = 16;
    CursorMark decoration, leftClick, rightClick;
    int decorationTransparency = Opaque;

    bool operator==(const CursorEffectItem&) const = default;
};

// As files hold it: without the picture.
struct CursorEffectRecord
{
    int64_t startMs = 0;
    int32_t asRecorded = 0;
    int32_t cursorImage = 0;
    int32_t cursorWidth = 0, cursorHeight = 0;
    int32_t unused1[2] = {};
    CursorMark decoration;
    int32_t decorationTransparency = 0;
    CursorMark leftClick;
    int32_t unused2 = 0;
    CursorMark rightClick;
    int32_t unused3[2] = {};
};
static_assert(sizeof(CursorEffectRecord) == 96);

CursorEffectRecord StoreCursorEffect(const CursorEffectItem& effect);
// Sizes are kept to what the editor can set.
CursorEffectItem LoadCursorEffect(const CursorEffectRecord& record);

// The last one that has begun at this time; null when none has.
const CursorEffectItem* FindTimedRecordAt(const std::vector<CursorEffectItem>& effects, int64_t milliseconds);
