#include "recorder/capture/input/cursorshapes.h"

#include "common/drawing/bmpfile.h"
#include "common/drawing/cursor.h"
#include "recfile/recordingformat.h"

namespace {

// Returns a shape without pixels if the cursor can't be read.
CursorShape ReadShape(HCURSOR cursor)
{
    const std::optional<CursorImage> image = ReadCursorImage(cursor);
    if (!image) return {};
    return {CIcon(CopyIcon(cursor)), image->hotSpot,
            BitmapToBmp(image->mask, 1) + BitmapToBmp(image->color, 24)};
}

} // namespace

CursorShapes::CursorShapes()
{
    lastShape = &shapes.emplace_back(ReadShape(LoadCursorW(nullptr, IDC_ARROW)));
}

const CursorShape& CursorShapes::ShapeOf(HCURSOR cursor)
{
    if (std::exchange(lastCursor, cursor) != cursor) lastShape = &Learn(cursor);
    return *lastShape;
}

const CursorShape& CursorShapes::Learn(HCURSOR cursor)
{
    CursorShape shape = ReadShape(cursor);
    for (const CursorShape& known : shapes)
        if (known.hotSpot == shape.hotSpot && known.pixels == shape.pixels) return known;
    if (!shape.icon || shapes.size() >= MaxOverlayPictures) return shapes.front();
    return shapes.emplace_back(std::move(shape));
}
