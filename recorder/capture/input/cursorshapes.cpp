#include "recorder/capture/input/cursorshapes.h"

#include "common/drawing/bmpfile.h"
#include "common/drawing/cursor.h"
#include "common/drawing/showncursor.h"

namespace {

constexpr size_t MostShapes = 1000; // Windows limits the number of their handles.

// Returns a shape without pixels if the cursor can't be read.
CursorShape ReadShape(HCURSOR cursor, int size)
{
    CIcon copy = CopyCursorInSize(cursor, size);
    const std::optional<CursorImage> image = ReadCursorImage(copy);
    if (!image) return {};
    return {std::move(copy), image->hotSpot, BitmapToBmp(image->mask, 1) + BitmapToBmp(image->color, 24)};
}

} // namespace

CursorShapes::CursorShapes()
{
    lastShape = &shapes.emplace_back(ReadShape(LoadCursorW(nullptr, IDC_ARROW), ShownCursorSize({})));
}

const CursorShape& CursorShapes::ShapeOf(HCURSOR cursor, int size)
{
    const std::pair wanted(cursor, size);
    if (std::exchange(lastCursor, wanted) != wanted) lastShape = &Learn(cursor, size);
    return *lastShape;
}

const CursorShape& CursorShapes::Learn(HCURSOR cursor, int size)
{
    CursorShape shape = ReadShape(cursor, size);
    for (const CursorShape& known : shapes)
        if (known.hotSpot == shape.hotSpot && known.pixels == shape.pixels) return known;
    if (!shape.icon || shapes.size() >= MostShapes) return shapes.front();
    return shapes.emplace_back(std::move(shape));
}
