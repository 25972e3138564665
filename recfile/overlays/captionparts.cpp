/*
 * Turns a caption's text and picture into pictures with an opacity for each pixel, and decides
 * where they go in the frame. MakeCaptionParts does the slow work once: it draws the text, then
 * moves the parts away from the time and from each other. PlaceCaption takes these parts from the
 * overlays and calculates their places for a moment, without changing them. Both placing functions
 * return pointers into the overlays, which must therefore outlive the result.
 */
#include "recfile/overlays/captionparts.h"

#include <cmath>
#include <random>

#include "framework/font.h"
#include "framework/wide.h"
#include "recfile/overlays/dibcanvas.h"

namespace {

// The highest byte of a pixel is its opacity, followed by red, green and blue. The colours aren't
// multiplied by the opacity.
constexpr uint32_t OpaqueBits = 0xFF000000;
constexpr int SmallestLetters = 8;

uint32_t PixelOf(COLORREF color)
{
    // A COLORREF has red in its lowest byte, a pixel has blue there: 0x000080FF becomes
    // 0x00FF8000.
    return GetRValue(color) << 16 | GetGValue(color) << 8 | GetBValue(color);
}

CSize SizeOf(const PixelPicture& picture)
{
    return {picture.width, picture.height};
}

bool IsInside(const CRect& rect, CSize frame)
{
    // A rectangle that loses nothing when it is cut to the frame lies inside it.
    return rect.Common(CRect({}, frame)) == rect;
}

CSize WrappedSize(const CDC& dc, const std::wstring& text, int width, UINT format = 0)
{
    CRect box(0, 0, width, 0);
    // DT_CALCRECT draws nothing and adjusts the box. A word that is wider than the box widens it,
    // which Measure uses.
    DrawTextW(dc, text.c_str(), int(text.size()), &box, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX | format);
    return box.Size();
}

// A text in the font of the caption, with line breaks where the width or the text requires them.
class WrappedText
{
public:
    // If the text doesn't fit into the frame, it gets more width, and then smaller letters.
    WrappedText(const CaptionOverlayBlock& caption, CSize frame)
        : text(Wide(FieldText(caption.text))), font(LoadFont(caption.font)), screen(nullptr)
    {
        // This gives grey edges instead of coloured ones, so that one colour channel is enough to
        // tell the coverage.
        font.lfQuality = ANTIALIASED_QUALITY;
        // Zero would mean a default size to Windows, and the loop below couldn't make it smaller.
        if (!font.lfHeight) font.lfHeight = -16;
        font.lfHeight = std::clamp<LONG>(font.lfHeight, -2000, 2000);
        width = caption.width > 0 ? std::min<int>(caption.width, frame.cx) : frame.cx;
        Measure(frame);
        if (size.cy > frame.cy) {
            width = frame.cx;
            Measure(frame);
        }
        // Rounding towards zero makes each step smaller: -16, -14, -12, -10, -9, -8. Text that is
        // still too high then is cut off at the frame's height by MakeTextPart.
        while (size.cy > frame.cy && std::abs(font.lfHeight) > SmallestLetters) {
            font.lfHeight = font.lfHeight * 9 / 10;
            font.lfWidth = font.lfWidth * 9 / 10;
            Measure(frame);
        }
    }

    CSize Size() const { return size; }
    // Returns how much of each pixel the letters cover, from 0 to 255.
    std::vector<uint8_t> Coverage(CSize area) const
    {
        const DibCanvas canvas(area);
        std::ranges::fill(canvas.Pixels(), 0);
        const CFont letters(CreateFontIndirectW(&font));
        {
            // The inner block ends the selection before the pixels are read and the font is
            // deleted.
            const SelectGuard chosen(canvas, letters);
            SetBkMode(canvas, TRANSPARENT);
            SetTextColor(canvas, RGB(255, 255, 255));
            // The width and the line-breaking flags must be those of Measure, or the lines would
            // break differently from the measured size.
            CDC(canvas).DrawText(Narrow(text), CRect(0, 0, width, area.cy),
                                 DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX);
        }
        std::vector<uint8_t> covered;
        // White on black has the same value in all three colours, so green alone is the coverage.
        for (const uint32_t pixel : canvas.Pixels()) covered.push_back(uint8_t(pixel >> 8));
        return covered;
    }

private:
    void Measure(CSize frame)
    {
        // The font is created anew because its height may have changed since the last call.
        const CFont letters(CreateFontIndirectW(&font));
        const SelectGuard chosen(screen, letters);
        const int longestWord = WrappedSize(screen, text, width).cx;
        // The width grows to the longest word but not beyond the frame: with a width of 100 and a
        // word of 140, it becomes 140 in a frame of 320 and 120 in one of 120. It must not exceed
        // the frame before, because clamp needs ordered limits.
        width = std::clamp<int>(longestWord, width, frame.cx);
        size = WrappedSize(screen, text, width, DT_EDITCONTROL);
    }

    const std::wstring text;
    LOGFONTW font;
    const CClientDC screen;
    int width;
    CSize size;
};

// A corner of the frame is stored as 90%, where larger parts have no room.
void MoveInto(CSize frame, CaptionPart& part)
{
    // In a frame 640 wide, a part of 100 at 576 moves to 540. The maximum comes last, so a part
    // larger than the frame starts at 0.
    part.place = {std::max<LONG>(std::min(part.place.x, frame.cx - part.picture.width), 0),
                  std::max<LONG>(std::min(part.place.y, frame.cy - part.picture.height), 0)};
}

CaptionPart MakeTextPart(const CaptionOverlayBlock& caption, CSize frame)
{
    const WrappedText text(caption, frame);
    CSize size = text.Size();
    if (caption.fillBackground)
        size = {std::max<LONG>(size.cx, caption.width), std::max<LONG>(size.cy, caption.height)};
    // At least one pixel remains, even if the text has no visible size.
    size = {std::clamp<LONG>(size.cx, 1, frame.cx), std::clamp<LONG>(size.cy, 1, frame.cy)};

    // The pixels are added row by row below, so their number must match this size.
    CaptionPart part{{int(size.cx), int(size.cy)}, {caption.x, caption.y}};
    const uint32_t color = PixelOf(caption.textColor), ground = PixelOf(caption.backgroundColor);
    for (const uint32_t covered : text.Coverage(size)) {
        const auto mixed = [&](int shift) {
            const uint32_t above = color >> shift & 255, below = ground >> shift & 255;
            // Adding 127 rounds to the nearest value: 200 over 100 with a coverage of 128 gives
            // (25600 + 12700 + 127) / 255 = 150.
            return (above * covered + below * (255 - covered) + 127) / 255 << shift;
        };
        // With a background the colours are mixed here and the result is opaque. Without one, the
        // coverage becomes the opacity.
        part.picture.pixels.push_back(caption.fillBackground ? OpaqueBits | mixed(16) | mixed(8) | mixed(0)
                                                             : covered << 24 | color);
    }
    return part;
}

CRect RectOf(const CaptionPart& part)
{
    return {part.place, SizeOf(part.picture)};
}

// Moves the part beside the covered rectangle by the shortest way, but not over the other one. Returns false
// if there is no room.
bool MoveBeside(CaptionPart& part, const CRect& covered, const CRect& other, CSize frame)
{
    const CRect own = RectOf(part);
    std::optional<CPoint> nearest;
    // Each candidate below changes only one coordinate, so the sum is the real distance.
    const auto distance = [&](CPoint to) { return std::abs(to.x - own.left) + std::abs(to.y - own.top); };
    // The candidates are below, above, right and left. At equal distances the earlier one wins.
    for (const CPoint place : {CPoint(own.left, covered.bottom), CPoint(own.left, covered.top - own.Height()),
                               CPoint(covered.right, own.top), CPoint(covered.left - own.Width(), own.top)}) {
        const CRect moved(place, own.Size());
        // An empty `other` excludes no place.
        if (IsInside(moved, frame) && moved.Common(other).IsEmpty() &&
            (!nearest || distance(place) < distance(*nearest)))
            nearest = place;
    }
    if (nearest) part.place = *nearest;
    return nearest.has_value();
}

// If there is no room beside the time, leaves out what would cover it.
void MakeRoomForTime(CaptionPart& part, const CRect& time, CSize frame)
{
    const CRect own = RectOf(part), covered = own.Common(time);
    if (covered.IsEmpty() || MoveBeside(part, time, {}, frame)) return;
    // The hole made below fits only this place, so PlaceCaption must not move the part.
    part.isFixed = true;
    // The index is relative to the part: if it starts at (10, 20) and is 50 wide, the frame's
    // pixel (30, 25) is number 5 * 50 + 20 = 270. Zero makes a pixel fully transparent.
    for (int y = covered.top; y < covered.bottom; ++y)
        std::fill_n(&part.picture.pixels[size_t(y - own.top) * part.picture.width + covered.left - own.left],
                    covered.Width(), 0);
}

CRect InMiddle(CSize size, CSize frame)
{
    return {CPoint((frame.cx - size.cx) / 2, (frame.cy - size.cy) / 2), size};
}

// A picture may lie on the background of the text, or have a hole for it.
bool CoversLetters(const CaptionPart& picture, const CaptionPart& text, const CaptionOverlayBlock& caption)
{
    const CRect common = RectOf(picture).Common(RectOf(text));
    const auto pixel = [](const CaptionPart& part, int x, int y) {
        return part.picture.pixels[size_t(y - part.place.y) * part.picture.width + x - part.place.x];
    };
    // Letters on a background are opaque like it, so only a different colour reveals them. Without
    // a background, any opacity does.
    const uint32_t ground = OpaqueBits | PixelOf(caption.backgroundColor);
    for (int y = common.top; y < common.bottom; ++y)
        for (int x = common.left; x < common.right; ++x) {
            const uint32_t below = pixel(text, x, y);
            const bool isLetter = caption.fillBackground ? below != ground : below >> 24;
            if (isLetter && pixel(picture, x, y) >> 24) return true;
        }
    return false;
}

} // namespace

CRect BoxForText(const CRect& place, CSize text, const CRect& picture)
{
    // Half the text's height is added as a margin: 200 x 30 needs a width of 215.
    const CSize size(std::max<int>(place.Width(), text.cx + text.cy / 2),
                     std::max<int>(place.Height(), text.cy));
    // The right and lower edges are applied first, so a box that is too large starts at the left
    // and upper ones.
    return {CPoint(std::max(picture.left, std::min(place.left, picture.right - size.cx)),
                   std::max(picture.top, std::min(place.top, picture.bottom - size.cy))),
            size};
}

CRect PlaceOfTime(const TimeStampSettings& stamp, CSize frame)
{
    // Without a font there is no time, and the empty rectangle keeps nothing away.
    if (!stamp.font.faceName[0]) return {};
    const LOGFONTW font = LoadFont(stamp.font);
    const CFont letters(CreateFontIndirectW(&font));
    const CClientDC screen(nullptr);
    const SelectGuard chosen(screen, letters);
    // The settings are thousandths of the frame: 900 of a width of 640 is 576.
    const auto part = [](int whole, int tenths) { return MulDiv(whole, std::clamp(tenths, 0, 1000), 1000); };
    const CRect place(CPoint(part(frame.cx, stamp.x), part(frame.cy, stamp.y)),
                      CSize(part(frame.cx, stamp.width), part(frame.cy, stamp.height)));
    // A fixed sample is measured, so the place doesn't change with the time shown.
    return BoxForText(place, screen.TextSize("0000-00-00 00:00:00"), CRect({}, frame));
}

std::vector<CaptionPart> MakeCaptionParts(const CaptionOverlayBlock& caption, PixelPicture picture,
                                          const CRect& time, CSize frame)
{
    std::vector<CaptionPart> parts;
    // Without this, the limits passed to clamp for the text would be in the wrong order.
    if (frame.cx <= 0 || frame.cy <= 0) return parts;
    // The text must come before the picture, because the check after the loop takes them in this
    // order.
    if (caption.showText && caption.text[0]) parts.push_back(MakeTextPart(caption, frame));
    if (!picture.IsEmpty()) parts.push_back({std::move(picture), {caption.pictureX, caption.pictureY}});
    for (CaptionPart& part : parts) {
        MoveInto(frame, part);
        MakeRoomForTime(part, time, frame);
    }
    // A long text needs more room than the settings have for it. The last part is drawn above the others.
    if (parts.size() == 2 && CoversLetters(parts[1], parts[0], caption) &&
        !MoveBeside(parts[1], RectOf(parts[0]), time, frame))
        std::swap(parts[0], parts[1]);
    return parts;
}

void MakeTranslucent(PixelPicture& picture, COLORREF left, int percent)
{
    const uint32_t leftOut = PixelOf(left), opacity = 100 - std::clamp(percent, 0, 100);
    // A value with a set highest byte is no real colour, so nothing is left out.
    const bool isNone = left >> 24; // the picker's automatic colour
    for (uint32_t& pixel : picture.pixels) {
        const uint32_t color = pixel & ~OpaqueBits;
        // The opacity is scaled and the colour stays: 255 at 30 percent becomes 255 * 70 / 100 =
        // 178.
        pixel = color == leftOut && !isNone ? 0 : (pixel >> 24) * opacity / 100 << 24 | color;
    }
}

// Each change leads to the opposite side of the frame. The places only depend on the time, so that all
// programs show the same.
std::vector<PlacedPicture> PlaceCaption(const RecordingOverlays& overlays, int64_t milliseconds)
{
    const CSize frame = overlays.frameSize;
    const int64_t change = overlays.ChangesBefore(milliseconds);
    // The standard fixes the numbers of this generator for each seed, so the number of the change
    // determines all places.
    std::minstd_rand random{uint32_t(change)};
    random.discard(5); // The first numbers are similar for all seeds.
    // The remainder is used because the results of the standard distributions differ between
    // libraries. `most` must not be negative, which the room calculated below ensures.
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };

    const CRect keys = InMiddle({WidestKeyCaption, KeyCaptionHeight}, frame);
    std::vector<PlacedPicture> usual, placed;
    for (const CaptionPart& part : overlays.captionParts) usual.push_back({&part.picture, RectOf(part)});
    // Until the first change, the parts stay where the settings put them.
    if (change == 0) return usual;
    for (const CaptionPart& part : overlays.captionParts) {
        const CRect own = RectOf(part);
        const int across = std::max<int>(frame.cx - own.Width(), 0),
                  down = std::max<int>(frame.cy - own.Height(), 0);
        // A wide text has more room below or above.
        const bool movesAcross = across >= down;
        // Tells whether the usual place is in the left or upper half, from which the first change
        // leads away.
        const bool startsLow = movesAcross ? own.left < across / 2 : own.top < down / 2;
        const auto place = [&](int room, bool isMain) {
            if (!isMain) return upTo(room);
            // In the main direction the part stays within a third of the room from one side. With
            // a room of 300 and a usual place at the left, change 1 gives 200 to 300 and change 2
            // gives 0 to 100.
            const int fromSide = upTo(room / 3);
            return startsLow == (change % 2 == 0) ? fromSide : room - fromSide;
        };
        const auto isFree = [&](const CRect& tried, bool besideKeys) {
            const auto covers = [&](const CRect& other) { return !tried.Common(other).IsEmpty(); };
            return !covers(overlays.timePlace) && !(besideKeys && covers(keys)) &&
                   std::ranges::none_of(placed, covers, &PlacedPicture::place);
        };
        std::optional<CRect> found;
        // A part with a hole for the time stays in place without the checks of isFree.
        if (part.isFixed) found = own;
        constexpr int attempts = 100; // Only in the first half, the middle stays free for pressed keys.
        for (int i = 0; i < attempts && !found; ++i) {
            // Each attempt takes two random numbers, first for x and then for y. Another order or
            // number of calls would move the captions of existing recordings.
            const int x = place(across, movesAcross), y = place(down, !movesAcross);
            if (isFree({CPoint(x, y), own.Size()}, i < attempts / 2)) found = {CPoint(x, y), own.Size()};
        }
        // One part without a free place sends all of them back, since a mixture could overlap.
        if (!found) return usual; // where the parts don't cover each other
        placed.push_back({&part.picture, *found});
    }
    return placed;
}

std::vector<PlacedPicture> PlaceKeys(const RecordingOverlays& overlays, int key)
{
    // Negative and unknown keys show nothing.
    if (key < 0 || key >= std::ssize(overlays.keys)) return {};
    const PixelPicture& picture = overlays.keys[key];
    return {{&picture, InMiddle(SizeOf(picture), overlays.frameSize)}};
}
