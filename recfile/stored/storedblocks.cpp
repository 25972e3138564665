/*
 * Converts the settings and pictures of a recording between StoredBlocks and bytes. The blocks
 * carry no tags, so ReadBlocks and StoreBlocks must keep exactly the same order, and a new block
 * needs a change in both. Cursor and key pictures can also lie loose in the file, where
 * ReadLoosePictures follows their chain from the last one to the first. DecodeCursorBitmap turns
 * BMP data into pixels.
 */
#include "recfile/stored/storedblocks.h"

namespace {

constexpr int MaxCursorSide = 1024;

struct CursorRecord
{
    int32_t isIcon, hotSpotX, hotSpotY, maskBytes, colorBytes;
};

#pragma pack(push, 1)
// Packed, because the position of the pixels is at offset 10 and would otherwise be aligned to 12.
struct BmpHeader
{
    uint8_t unused[10];
    uint32_t pixelPosition, infoBytes;
    int32_t width, height;
    uint16_t planes, bits;
};
#pragma pack(pop)

// The block is replaced only if both it and its picture could be read, so it keeps its former
// settings after a failure.
template<class Block>
void ReadWithPicture(ByteReader& reader, Block& block, CString& picture)
{
    const auto stored = reader.Get<Block>();
    picture = reader.Bytes(stored.pictureBytes);
    if (!reader.Failed()) block = stored;
}

template<class Block>
void StoreWithPicture(CString& bytes, Block block, const CString& picture)
{
    block.pictureBytes = int32_t(picture.size());
    bytes.append(BytesOf(block)).append(picture);
}

// Elements that were read before a failure stay in the list, and the incomplete one is dropped.
template<class Element, class ReadOne>
void ReadList(ByteReader& reader, size_t most, std::vector<Element>& list, ReadOne readOne)
{
    for (int left = reader.Count(reader.Get<int32_t>(), most); left; --left)
        if (Element element = readOne(); !reader.Failed()) list.push_back(std::move(element));
}

StoredCursor ReadCursor(ByteReader& reader)
{
    const auto record = reader.Get<CursorRecord>();
    // Braces guarantee evaluation from left to right, so the mask is read before the color, as
    // StorePicture writes them.
    return {record.isIcon, record.hotSpotX, record.hotSpotY, reader.Bytes(record.maskBytes),
            reader.Bytes(record.colorBytes)};
}

} // namespace

bool HasCaption(const StoredBlocks& blocks)
{
    return blocks.caption.showText || (blocks.caption.showPicture && !blocks.captionPicture.empty());
}

StoredBlocks ReadBlocks(const ByteSource& recording, const RecordingHead& head)
{
    StoredBlocks blocks;
    if (head.header.totalBytes <= 0) return blocks;
    ByteReader reader(recording, BlocksPosition(head));
    ReadWithPicture(reader, blocks.player, blocks.playerPicture);
    ReadWithPicture(reader, blocks.caption, blocks.captionPicture);
    // The quiz has no length of its own here. StoreBlocks writes only its bytes, so the header
    // must contain their number.
    blocks.quiz = reader.Bytes(head.header.quizBytes);
    blocks.timeStamp = reader.Get<TimeStampSettings>();
    ReadList(reader, MaxOverlayPictures, blocks.cursors, [&] { return ReadCursor(reader); });
    ReadList(reader, MaxOverlayPictures, blocks.keys, [&] { return reader.Counted(); });
    ReadList(reader, MaxCursorEffects, blocks.cursorEffects,
             [&] { return LoadCursorEffect(reader.Get<CursorEffectRecord>()); });
    return blocks;
}

CString StoreBlocks(const StoredBlocks& blocks)
{
    CString bytes;
    StoreWithPicture(bytes, blocks.player, blocks.playerPicture);
    // A copy, so that the caller's caption keeps its text.
    CaptionOverlayBlock caption = blocks.caption;
    // Somebody who gets the recording could read a text in the file that was switched off.
    if (!caption.showText) SetFieldText(caption.text, "");
    StoreWithPicture(bytes, caption, blocks.captionPicture);
    bytes.append(blocks.quiz).append(BytesOf(blocks.timeStamp));

    bytes += BytesOf(int32_t(blocks.cursors.size()));
    for (const StoredCursor& cursor : blocks.cursors) bytes += StorePicture(cursor);
    bytes += BytesOf(int32_t(blocks.keys.size()));
    for (const CString& key : blocks.keys) AppendCounted(bytes, key);
    bytes += BytesOf(int32_t(blocks.cursorEffects.size()));
    for (const CursorEffectItem& effect : blocks.cursorEffects) bytes += BytesOf(StoreCursorEffect(effect));
    return bytes;
}

CString StorePicture(const StoredCursor& cursor)
{
    const CursorRecord record{cursor.isIcon, cursor.hotSpotX, cursor.hotSpotY, int32_t(cursor.mask.size()),
                              int32_t(cursor.color.size())};
    return CString(BytesOf(record)).append(cursor.mask).append(cursor.color);
}

// Each loose picture contains the position of the one before it, and 0 ends the chain. Positions
// must become smaller with every step, otherwise a damaged chain could run in a circle. Both lists
// should be empty at the start, because they are reversed as a whole to restore the order of the
// file.
void ReadLoosePictures(const ByteSource& recording, int32_t last, StoredBlocks& blocks)
{
    ByteReader reader(recording);
    for (int32_t position = last; position > 0;) {
        reader.MoveTo(position);
        const auto picture = reader.Get<LoosePicture>();
        if (picture.mark != LoosePicture::Mark || picture.before >= position) break;
        if (picture.isKeys)
            blocks.keys.push_back(reader.Bytes(picture.bytes));
        else
            blocks.cursors.push_back(ReadCursor(reader));
        if (reader.Failed() || std::max(blocks.keys.size(), blocks.cursors.size()) > MaxOverlayPictures)
            break;
        position = picture.before;
    }
    std::ranges::reverse(blocks.keys);
    std::ranges::reverse(blocks.cursors);
}

CString ReadQuizTrailer(const ByteSource& recording, const RecordingHead& head)
{
    return head.header.totalBytes > 0 ? ByteReader(recording, head.header.totalBytes).Counted() : CString();
}

// Returns the pixels from the top row down, or an empty picture if the size or format isn't
// supported.
PixelPicture DecodeCursorBitmap(std::string_view bmp)
{
    const MemorySource source(bmp);
    const auto header = ByteReader(source).Get<BmpHeader>();
    const int width = header.width, height = header.height, bits = header.bits;
    if (width < 1 || width > MaxCursorSide || height < 1 || height > 2 * MaxCursorSide) return {};
    // Rows of a BMP are padded to 4 bytes: 33 pixels with 1 bit take (33 + 31) / 32 * 4 = 8 bytes.
    const size_t stride = (width * bits + 31) / 32 * 4;
    // Has to precede the loop, which reads the rows through a plain pointer without further
    // checks.
    if ((bits != 1 && bits != 24 && bits != 32) || !source.Holds(header.pixelPosition, stride * height))
        return {};
    // Both palette entries of a picture with 1 bit per pixel at once: color 0 is in the lower half
    // and color 1 in the upper half. Other formats don't use it.
    const auto table = ByteReader(source, 14ll + header.infoBytes).Get<uint64_t>();

    PixelPicture picture{width, height};
    // The file stores the bottom row first.
    for (int y = height - 1; y >= 0; --y) {
        const char* const row = bmp.data() + header.pixelPosition + y * stride;
        for (int x = 0; x < width; ++x) {
            uint32_t pixel = 0;
            // The highest bit is the leftmost pixel. For x = 10, that is byte 1 with the mask
            // 0x20, and a set bit selects the upper half of the table.
            if (bits == 1)
                pixel = uint32_t(table >> (row[x / 8] & 0x80 >> x % 8 ? 32 : 0)) & 0xFFFFFF;
            else
                std::memcpy(&pixel, row + x * bits / 8, bits / 8);
            picture.pixels.push_back(pixel);
        }
    }
    return picture;
}
