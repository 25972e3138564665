/*
 * Builds the blocks that a recording stores besides its frames, and reads the player's window back
 * from them. BlocksFromSettings fills the window through SetPlayerWindow and the caption through
 * SetCaption, which turns places relative to the frame into pixels. Pictures are kept as the bytes
 * of whole image files, and an empty text means that there is none. StoreCursor and EncodePng turn
 * cursors and pictures from memory into such bytes.
 */
#include "recfile/writing/newblocks.h"

#include <shlwapi.h>

#include "common/drawing/bmpfile.h"
#include "common/drawing/imagefiles.h"
#include "common/files/captionoverlaysettings.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "recfile/recordingfile.h"
#include "recfile/overlays/captionparts.h"

namespace {

// Returns an empty string if the file is missing or larger than readers accept.
CString ReadPictureFile(const CString& path)
{
    const FileSource file(path);
    return ByteReader(file).Bytes(file.Size());
}

// Scales a picture file, unless both sides are 0. A single 0 keeps the picture's shape. The colour must
// become transparent before, because scaling mixes it with others.
CString InSize(CString file, CSize size, COLORREF transparentColor)
{
    if (size.cx <= 0 && size.cy <= 0) return file;
    PixelPicture picture = ToPixelPicture(LoadImageFromBytes(std::as_bytes(std::span(file))).get());
    // A file that yields no pixels is passed on unchanged instead of being dropped.
    if (picture.IsEmpty()) return file;
    // At most one side is missing here. With a picture of 400 x 200 and a height of 50, the width
    // becomes 400 * 50 / 200 = 100. At least 1 pixel remains where a very narrow picture would be
    // rounded to 0.
    if (size.cx <= 0) size.cx = std::max(1, MulDiv(picture.width, size.cy, picture.height));
    if (size.cy <= 0) size.cy = std::max(1, MulDiv(picture.height, size.cx, picture.width));
    MakeTranslucent(picture, transparentColor, 0);
    const ImagePtr scaled = ResizeImage(ToImage(picture).get(), size.cx, size.cy);
    return scaled ? EncodePng(*scaled) : file;
}

void SetCaption(StoredBlocks& blocks, const CaptionOverlaySettings& settings, CSize frame)
{
    // The settings count in thousandths of the frame, so 250 in a frame 1920 pixels wide is 480.
    // MulDiv rounds to the nearest pixel and can't overflow in between.
    const auto across = [&](int tenths) { return MulDiv(tenths, frame.cx, 1000); };
    const auto down = [&](int tenths) { return MulDiv(tenths, frame.cy, 1000); };
    if (settings.showImage) {
        const CSize size(across(settings.imageWidth), down(settings.imageHeight));
        blocks.captionPicture = InSize(ReadPictureFile(settings.imageFile), size, settings.transparentColor);
    }
    // The picture must be loaded before this, because showPicture depends on its bytes and not on
    // the setting. So a missing picture file just turns the picture off.
    blocks.caption = {.showText = settings.showText,
                      .x = across(settings.textX),
                      .y = down(settings.textY),
                      .width = across(settings.textWidth),
                      .height = down(settings.textHeight),
                      .font = StoreFont(settings.font),
                      .textColor = settings.fontColor,
                      .backgroundColor = settings.backgroundColor,
                      .fillBackground = settings.fillBackground,
                      .showPicture = !blocks.captionPicture.empty(),
                      .pictureX = across(settings.imageX),
                      .pictureY = down(settings.imageY),
                      .changeInterval = settings.changeInterval,
                      .transparency = settings.transparency,
                      .transparentColor = settings.transparentColor};
    // Must follow the assignment above, which replaces the whole block, including its text.
    SetFieldText(blocks.caption.text, settings.text);
}

void ReleaseMemoryStream(IStream* stream)
{
    stream->Release();
}

} // namespace

StoredBlocks BlocksFromSettings(const CString& settingsFile, CSize frame)
{
    StoredBlocks blocks;
    if (settingsFile.empty() || !FileExists(settingsFile)) return blocks;
    SetPlayerWindow(blocks, ReadPlayerWindowSettings(settingsFile));
    CaptionOverlaySettings caption;
    ReadCaptionOverlaySettings(settingsFile, caption);
    // Replaces what the caption held after the other settings were read, so it belongs between
    // that and SetCaption.
    caption.fillBackground = ReadProfileBool(settingsFile, "UserInfoEdit", "shifouxianshiwenzibeijingse");
    SetCaption(blocks, caption, frame);
    return blocks;
}

void SetPlayerWindow(StoredBlocks& blocks, const PlayerWindowSettings& settings)
{
    // This resets the whole block, so the title and the controls are filled in afterwards.
    blocks.player = {.showState = uint8_t(settings.mode),
                     .noBorder = settings.noBorder,
                     .backgroundColor = settings.backgroundColor};
    SetFieldText(blocks.player.title, settings.title);
    std::ranges::copy(settings.playControls, blocks.player.playControls);
    // StoredImage stands for the picture that is already in the blocks. GetPlayerWindow returns
    // it, so its settings can be changed and passed back without losing the picture. Any other
    // name replaces the picture, and that of a missing file removes it.
    if (settings.imageFile != PlayerWindowSettings::StoredImage)
        blocks.playerPicture = ReadPictureFile(settings.imageFile);
}

PlayerWindowSettings GetPlayerWindow(const StoredBlocks& blocks)
{
    PlayerWindowSettings settings{.title = FieldText(blocks.player.title),
                                  .mode = blocks.player.showState,
                                  .noBorder = blocks.player.noBorder != 0,
                                  .backgroundColor = blocks.player.backgroundColor,
                                  .imageFile =
                                      blocks.playerPicture.empty() ? "" : PlayerWindowSettings::StoredImage};
    std::ranges::copy(blocks.player.playControls, settings.playControls.begin());
    return settings;
}

std::optional<StoredCursor> StoreCursor(HCURSOR cursor)
{
    const std::optional<CursorImage> image = ReadCursorImage(cursor);
    if (!image) return {};
    return StoredCursor{0, image->hotSpot.x, image->hotSpot.y, BitmapToBmp(image->mask, 1),
                        BitmapToBmp(image->color, 32)};
}

CString EncodePng(Gdiplus::Bitmap& picture)
{
    const Owner<IStream*, ReleaseMemoryStream> stream(SHCreateMemStream(nullptr, 0));
    const std::optional<CLSID> encoder = FindImageEncoder("image/png");
    ULARGE_INTEGER size;
    if (!stream || !encoder || picture.Save(stream, &*encoder, nullptr) != Gdiplus::Ok ||
        FAILED(IStream_Size(stream, &size)))
        return {};
    CString file(size_t(size.QuadPart), '\0');
    // Saving leaves the position behind the last byte, where nothing could be read.
    IStream_Reset(stream);
    return SUCCEEDED(IStream_Read(stream, file.data(), ULONG(file.size()))) ? file : CString();
}
