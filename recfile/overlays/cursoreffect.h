// Describes how the cursor of a recording is drawn from a given time on. Recordings and projects store such
// effects. Nothing here needs Windows.
#pragma once

#include <memory>
#include <utility>

#include "common/drawing/pixelpicture.h"

// Copies of this picture share the pixels, because hundreds of effects may have the same cursor, and every
// undo step contains them all.
class SharedPixelPicture
{
public:
    SharedPixelPicture() = default;
    SharedPixelPicture(PixelPicture picture)
        : shared(std::make_shared<const PixelPicture>(std::move(picture)))
    {
    }

    const PixelPicture& Picture() const
    {
        static const PixelPicture empty;
        return shared ? *shared : empty;
    }
    bool IsEmpty() const { return Picture().IsEmpty(); }
    bool operator==(const SharedPixelPicture& other) const
    {
        return shared == other.shared || Picture() == other.Picture();
    }

private:
    std::shared_ptr<const PixelPicture> shared;
};

// A shape that is drawn around the cursor's hot spot.
struct CursorMark
{
    // For clicks: the ring that the player draws without an effect. Its number follows those of the shapes.
    static constexpr int AsRecorded = 26;

    int32_t shape = 0; // 0: none, AsRecorded, otherwise a ShapeType plus 1
    uint32_t color = 0;
    int32_t width = 16, height = 16;

    bool HasShape() const { return shape > 0 && shape != AsRecorded; }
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

    int64_t startMs = 0;            // ends when the next one starts
    bool asRecorded = false;        // restores the recorded cursor from here on; used only in projects
    SharedPixelPicture cursorImage; // empty: the recorded cursor
    int cursorWidth = 16, cursorHeight = 16;
    CursorMark decoration, leftClick, rightClick;
    int decorationTransparency = Opaque;

    bool operator==(const CursorEffectItem&) const = default;
};

// The stored form, without the picture.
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
// Limits the sizes to those that the editor can set.
CursorEffectItem LoadCursorEffect(const CursorEffectRecord& record);

// Returns the last effect that has started at this time, or null.
const CursorEffectItem* FindTimedRecordAt(const std::vector<CursorEffectItem>& effects, int64_t milliseconds);
