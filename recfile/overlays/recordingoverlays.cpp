/*
 * Turns the stored blocks of a recording into pictures that are ready to draw, and converts images
 * and fonts between their forms. One count of remaining pixels passes through all decoding in the
 * main constructor, so a large early picture can leave later ones empty. The constructor for the
 * recorder's settings builds such blocks first and then takes the same way.
 */
#include "recfile/overlays/recordingoverlays.h"

#include "common/drawing/pictureheader.h"
#include "common/text/installedface.h"
#include "framework/wide.h"
#include "recfile/overlays/captionparts.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/writing/newblocks.h"

namespace {

constexpr uint32_t OpaqueBits = 0xFF000000;
// This limits a single picture: 6000 by 6000 just fits.
constexpr uint64_t MaxOverlayPixels = 36'000'000;
// Of all pictures in a recording. The player's background and the logo in the caption can be photos, and the
// others are small.
constexpr int64_t MaxPixelsTogether = 2 * MaxOverlayPixels;

// Combines the mask and the colours of a cursor into a picture with opacity and, where needed, an
// inverting one. A cursor that exceeds the remaining pixels comes back empty.
CursorPicture DecodeCursor(const StoredCursor& stored, int64_t& pixelsLeft)
{
    const PixelPicture mask = DecodeCursorBitmap(stored.mask);
    PixelPicture color = DecodeCursorBitmap(stored.color);
    pixelsLeft -= std::ssize(mask.pixels) + std::ssize(color.pixels);
    if (pixelsLeft < 0) return {};
    // Without a colour bitmap, the mask has double height and holds the colours in its lower half:
    // of 32 by 64, these are the last 1024 pixels.
    if (stored.color.empty()) {
        const size_t half = size_t(mask.width) * (mask.height / 2);
        color = {mask.width, mask.height / 2, {mask.pixels.end() - half, mask.pixels.end()}};
    }
    CursorPicture cursor{{stored.hotSpotX, stored.hotSpotY}, color};
    // If any pixel has some opacity, the colours carry their own transparency, and the mask isn't
    // needed.
    if (std::ranges::any_of(color.pixels, [](uint32_t pixel) { return pixel & OpaqueBits; })) return cursor;
    // The loop reads a mask pixel for each colour pixel, so a smaller mask would be read beyond
    // its end.
    if (mask.width != color.width || mask.height < color.height) return {};

    // Where the mask is transparent, the colour inverts the background.
    for (size_t i = 0; i < color.pixels.size(); ++i) {
        // A mask of 0 shows the colour opaquely. Otherwise black leaves the background and white
        // inverts it. The picture comes first, because the next line erases the colour.
        cursor.picture.pixels[i] = mask.pixels[i] ? 0 : color.pixels[i] | OpaqueBits;
        if (!mask.pixels[i]) color.pixels[i] = 0;
    }
    if (std::ranges::any_of(color.pixels, std::identity())) cursor.inverted = std::move(color);
    return cursor;
}

} // namespace

RecordingOverlays::RecordingOverlays(const VideoStreamInfo& video, const StoredBlocks& blocks)
    : frameSize(video.width, video.height), player(blocks.player), caption(blocks.caption),
      timePlace(PlaceOfTime(blocks.timeStamp, frameSize))
{
    int64_t pixelsLeft = MaxPixelsTogether;
    playerPicture = DecodePicture(blocks.playerPicture, pixelsLeft);
    PixelPicture logo =
        caption.showPicture ? DecodePicture(blocks.captionPicture, pixelsLeft) : PixelPicture();
    // Must come before the parts are made, because they take over the logo's pixels.
    MakeTranslucent(logo, caption.transparentColor, caption.transparency);
    captionParts = MakeCaptionParts(caption, std::move(logo), timePlace, frameSize);
    // A cursor that can't be decoded keeps an empty entry, so that the shape numbers still find
    // the right ones.
    for (const StoredCursor& cursor : blocks.cursors) cursors.push_back(DecodeCursor(cursor, pixelsLeft));
    for (const CString& key : blocks.keys) keys.push_back(DecodePicture(key, pixelsLeft));
    if (!video.effectsOff) cursorEffects = blocks.cursorEffects;
}

static StoredBlocks BlocksWithTime(CSize size, const CString& settingsFile, const TimeStampSettings& stamp)
{
    StoredBlocks blocks = BlocksFromSettings(settingsFile, size);
    blocks.timeStamp = stamp;
    return blocks;
}

RecordingOverlays::RecordingOverlays(CSize size, const CString& settingsFile, const TimeStampSettings& stamp)
    : RecordingOverlays({.width = size.cx, .height = size.cy}, BlocksWithTime(size, settingsFile, stamp))
{
}

PixelPicture ToPixelPicture(Gdiplus::Bitmap* image)
{
    // Multiplies in 64 bits, so that huge sides can't wrap round to a small product.
    if (!image || uint64_t(image->GetWidth()) * image->GetHeight() > MaxOverlayPixels) return {};
    PixelPicture picture{int(image->GetWidth()), int(image->GetHeight())};
    picture.pixels.resize(size_t(picture.width) * picture.height);
    return ReadPixels(*image, picture.pixels.data()) ? picture : PixelPicture{};
}

// Returns 0 for metafiles, whose size is unknown.
static int64_t ExpectedPixels(std::string_view file)
{
    const std::optional<PictureHeader> header = ReadPictureHeader(file);
    if (!header) return 0;
    const int64_t factor = ShrinkingFactor(double(header->width), double(header->height));
    // Both sides shrink, so the factor counts twice: 48'000'000 pixels at factor 2 become
    // 12'000'000.
    return header->Pixels() / factor / factor;
}

int64_t DecodedBytes(const StoredBlocks& blocks)
{
    int64_t pixels = ExpectedPixels(blocks.playerPicture) + ExpectedPixels(blocks.captionPicture);
    for (const CString& key : blocks.keys) pixels += ExpectedPixels(key);
    // The common limit caps the sum at 72'000'000 pixels, which are 288'000'000 bytes.
    return std::min(pixels, MaxPixelsTogether) * int64_t(sizeof(uint32_t));
}

PixelPicture DecodePicture(std::string_view file, int64_t& pixelsLeft)
{
    const int64_t expected = ExpectedPixels(file);
    // Refuses a picture before any decoding, and then leaves the count as it is.
    if (pixelsLeft <= 0 || expected > pixelsLeft) return {};
    PixelPicture picture = ToPixelPicture(LoadImageFromBytes(std::as_bytes(std::span(file))).get());
    // A damaged picture still costs its expected pixels, and a metafile, expected at 0, costs its
    // real ones.
    pixelsLeft -= std::max(expected, int64_t(std::ssize(picture.pixels)));
    return picture;
}

ImagePtr ToImage(const PixelPicture& picture)
{
    if (picture.IsEmpty()) return nullptr;
    return MakeImage({picture.width, picture.height}, [&](uint8_t* row, int stride) {
        // Goes row by row, because the image's row distance may differ from the width times 4.
        for (size_t at = 0; at < picture.pixels.size(); at += picture.width, row += stride)
            std::memcpy(row, &picture.pixels[at], picture.width * 4);
    });
}

// The numbers have the same positions in both structures.
static_assert(offsetof(StoredFont, faceName) == offsetof(LOGFONTW, lfFaceName));

StoredFont StoreFont(const LOGFONTW& font)
{
    StoredFont stored;
    std::memcpy(static_cast<void*>(&stored), &font, offsetof(StoredFont, faceName));
    // A name that fills the field has no closing zero, so the length is limited.
    SetFieldText(stored.faceName, Narrow({font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)}));
    return stored;
}

LOGFONTW LoadFont(const StoredFont& stored)
{
    LOGFONTW font{};
    std::memcpy(&font, &stored, offsetof(StoredFont, faceName));
    // `copy` adds no closing zero. Leaving out the last character of the zeroed field provides it.
    Wide(InstalledFace(FieldText(stored.faceName), stored.weight)).copy(font.lfFaceName, LF_FACESIZE - 1);
    return font;
}
