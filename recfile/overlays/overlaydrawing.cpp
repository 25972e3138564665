// Implements the drawing functions of recordingoverlays.h.
#include "recfile/overlays/recordingoverlays.h"

#include <cmath>

#include "common/drawing/shapes.h"
#include "recfile/overlays/dibcanvas.h"

namespace {

// Returns the picture for a shape number. A number beyond the list gets the first cursor, and so
// does a negative one, which becomes huge as `size_t`. Without cursors, the result is a static
// empty picture, so the reference stays valid.
const CursorPicture& CursorOf(const RecordingOverlays& overlays, const CursorState& state)
{
    static const CursorPicture none;
    const auto& cursors = overlays.cursors;
    return cursors.empty() ? none : cursors[size_t(state.shape) < cursors.size() ? state.shape : 0];
}

// Draws in pixels of the recording. Its coordinates can have any value.
class OverlayPainter
{
public:
    // A recording 1920 pixels wide in a frame of 960 gives a scale of 0.5.
    OverlayPainter(HDC dc, const CRect& frame, const RecordingOverlays& overlays)
        : dc(dc), frame(frame), overlays(overlays), scaleX(double(frame.Width()) / overlays.frameSize.cx),
          scaleY(double(frame.Height()) / overlays.frameSize.cy)
    {
    }

    void DrawAll(const std::vector<PlacedPicture>& pictures);
    void DrawCursor(const CursorState& state, const CursorEffectItem* effect);

    std::vector<CRect> drawn; // the places of everything so far

private:
    // The limit keeps extreme coordinates from overflowing `int`, also when the frame's corner is
    // added.
    static int Whole(double value) { return int(std::lround(std::clamp(value, -1e5, 1e5))); }
    // Returns where to draw something, and notes it.
    CRect Place(double x, double y, double width, double height)
    {
        // Nothing gets smaller than one pixel: a width of 1 at scale 0.25 would round to 0 and
        // vanish.
        const CRect place(CPoint(frame.left + Whole(x * scaleX), frame.top + Whole(y * scaleY)),
                          CSize(std::max(1, Whole(width * scaleX)), std::max(1, Whole(height * scaleY))));
        constexpr int outside = 6; // Outlines lie there, and the heads of tiny arrows.
        // The note may reach beyond the frame, although the drawing is clipped there.
        drawn.push_back(place.Shrunk(-outside));
        return place;
    }
    void DrawMark(const CursorMark& mark, double x, double y, int transparency);

    HDC dc;
    CRect frame;
    const RecordingOverlays& overlays;
    double scaleX, scaleY;
};

void OverlayPainter::DrawAll(const std::vector<PlacedPicture>& pictures)
{
    for (const auto& [picture, place] : pictures)
        DrawPixelPicture(dc, Place(place.left, place.top, place.Width(), place.Height()), *picture);
}

// Centres the mark on a point given in pixels of the recording. A mark with the number
// `AsRecorded` fails `HasShape`, so it draws nothing here.
void OverlayPainter::DrawMark(const CursorMark& mark, double x, double y, int transparency)
{
    if (!mark.HasShape()) return;
    const CRect rect = Place(x - mark.width / 2.0, y - mark.height / 2.0, mark.width, mark.height);
    if (transparency != CursorEffectItem::Translucent) {
        const SelectGuard hollow(dc, GetStockObject(NULL_BRUSH));
        // A mark counts shapes from 1, because its 0 means none, and `DrawShape` gets the plain
        // ShapeType.
        DrawShape(dc, mark.color, mark.color, mark.shape - 1, rect,
                  transparency == CursorEffectItem::Transparent);
        return;
    }
    // Draws the shape on a copy of the background, and blends that half-transparently.
    const CRect area = rect.Shrunk(-1).Common(frame);
    // The area ends at the frame, so its corner can differ from that of the shape. The shape is
    // therefore moved by the area's corner, to lie over the same pixels in the copy.
    const int width = area.Width(), height = area.Height();
    const DibCanvas copy(area.Size());
    BitBlt(copy, 0, 0, width, height, dc, area.left, area.top, SRCCOPY);
    DrawShape(copy, mark.color, mark.color, mark.shape - 1, rect.Moved(-area.left, -area.top));
    // 128 of 255 is about half. Where the shape left the copy unchanged, the background is blended
    // with itself and looks the same.
    AlphaBlend(dc, area.left, area.top, width, height, copy, 0, 0, width, height, {AC_SRC_OVER, 0, 128, 0});
}

void OverlayPainter::DrawCursor(const CursorState& state, const CursorEffectItem* effect)
{
    // A negative shape means that there is no cursor, and then the marks aren't drawn either.
    if (state.shape < 0) return;
    const CursorPicture& cursor = CursorOf(overlays, state);
    if (effect) {
        // The shapes are drawn around the hot spot and below the cursor.
        const double x = double(state.x) + cursor.hotSpot.x, y = double(state.y) + cursor.hotSpot.y;
        // The decoration comes first, so a click mark covers it, and the cursor covers both.
        DrawMark(effect->decoration, x, y, effect->decorationTransparency);
        if (state.click == CursorState::LeftClick)
            DrawMark(effect->leftClick, x, y, CursorEffectItem::Opaque);
        if (state.click == CursorState::RightClick)
            DrawMark(effect->rightClick, x, y, CursorEffectItem::Opaque);
        // A replacing picture has its top left corner on the hot spot, and the recorded cursor is
        // then left out.
        if (!effect->cursorImage.IsEmpty())
            return DrawPixelPicture(dc, Place(x, y, effect->cursorWidth, effect->cursorHeight),
                                    effect->cursorImage.Picture());
    }
    // The recorded place is the corner of the cursor's picture, so the hot spot isn't added here.
    const CRect rect = Place(state.x, state.y, cursor.picture.width, cursor.picture.height);
    DrawPixelPicture(dc, rect, cursor.picture);
    const PixelPicture& inverted = cursor.inverted;
    if (inverted.IsEmpty()) return;
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), inverted.width, -inverted.height, 1, 32, BI_RGB}};
    SetStretchBltMode(dc, WHITEONBLACK); // keeps thin lines when shrinking
    // SRCINVERT is an exclusive or: white inverts the background and black leaves it.
    // `DecodeCursor` has made the picture transparent at the inverting pixels, so the background
    // is still there.
    StretchDIBits(dc, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, inverted.width, inverted.height,
                  inverted.pixels.data(), &info, DIB_RGB_COLORS, SRCINVERT);
}

// Draws nothing outside the frame.
std::vector<CRect> PaintOver(HDC dc, const CRect& frame, const RecordingOverlays& overlays, const auto& paint)
{
    // The painter divides by this size, so it must not be 0.
    if (overlays.frameSize.cx <= 0 || overlays.frameSize.cy <= 0) return {};
    // Saving the state brings back the caller's clipping, and the stretch mode that `DrawCursor`
    // changes.
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, frame.left, frame.top, frame.right, frame.bottom);
    OverlayPainter painter(dc, frame, overlays);
    paint(painter);
    RestoreDC(dc, saved);
    return std::move(painter.drawn);
}

} // namespace

bool HasCaptionOverlay(const RecordingOverlays& overlays, const FrameMarks& marks)
{
    // Negative numbers stand for no cursor and no pressed key.
    return !overlays.captionParts.empty() || marks.cursor.shape >= 0 || marks.key >= 0;
}

std::vector<CRect> DrawCaptionOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                                      const CursorEffectItem* effect, const FrameMarks& marks,
                                      int64_t milliseconds)
{
    // Later drawing covers earlier: the cursor lies over the caption, and the keys lie over both.
    return PaintOver(dc, frame, overlays, [&](OverlayPainter& painter) {
        painter.DrawAll(PlaceCaption(overlays, milliseconds));
        painter.DrawCursor(marks.cursor, effect);
        painter.DrawAll(PlaceKeys(overlays, marks.key));
    });
}

std::vector<CRect> DrawCursorOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                                     const CursorEffectItem* effect, const CursorState& cursor)
{
    return PaintOver(dc, frame, overlays,
                     [&](OverlayPainter& painter) { painter.DrawCursor(cursor, effect); });
}

CPoint PlaceOfCursor(const RecordingOverlays& overlays, const CursorState& cursor)
{
    // The result is in pixels of the recording, not scaled to a frame.
    return CPoint(cursor.x, cursor.y) + CursorOf(overlays, cursor).hotSpot;
}

CRect DrawClickRing(HDC dc, CPoint place, int click)
{
    constexpr int radius = 18, width = 3;
    constexpr COLORREF left = RGB(235, 60, 50), right = RGB(40, 130, 235);
    if (click == CursorState::NoClick) return {};
    const CPen pen(CreatePen(PS_SOLID, width, click == CursorState::LeftClick ? left : right));
    const SelectGuard line(dc, pen), inside(dc, GetStockObject(NULL_BRUSH));
    // Ellipse leaves out the right and bottom edges, so the added 1 centres the ring on the pixel.
    Ellipse(dc, place.x - radius, place.y - radius, place.x + radius + 1, place.y + radius + 1);
    // Grows one pixel by 18 + 3 on each side to 43 by 43, which includes the width of the pen.
    return CRect(place, CSize(1, 1)).Shrunk(-radius - width);
}

void DrawPixelPicture(HDC dc, const CRect& target, const PixelPicture& picture)
{
    if (picture.IsEmpty()) return;
    const DibCanvas canvas({picture.width, picture.height});
    // The counts differ if there was no memory for the canvas, or if the pixels don't match the
    // picture's size. Copying could then write beyond the end.
    if (canvas.Pixels().size() != picture.pixels.size()) return;
    std::ranges::copy(picture.pixels, canvas.Pixels().begin());
    // AlphaBlend expects multiplied colours. Only the copy is changed, because the picture may be
    // drawn again.
    Premultiply(canvas.Pixels());
    AlphaBlend(dc, target.left, target.top, target.Width(), target.Height(), canvas, 0, 0, picture.width,
               picture.height, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
}
