/*
 * Writes settings as raw structures into fixed places of one file. Each WriteConfigBlock converts
 * its settings to a block with a fixed layout and hands it to Write, which turns the place into a
 * byte offset. The sizes and the order of the members are therefore the file format.
 */
#include "recorder/settings/configblocks.h"

#include "common/files/fileaccess.h"
#include "recfile/overlays/recordingoverlays.h"

namespace {

// Positions in units of 2048 bytes. The caption needs more than one unit, so it is the last.
enum Place
{
    // The numbers are part of the file format: 2 is byte 4096, 4 is 8192, and the two after it are
    // 10240 and 12288.
    WmvPlace = 2,
    PlayerPlace = 4,
    TimeStampPlace,
    CaptionPlace
};

struct StoredPlayer
{
    char title[260] = {};
    int32_t mode = 0, noBorder = 0;
    uint32_t backgroundColor = 0;
    char imageFile[260] = {};
    int32_t controlCount = 9;
    std::array<uint8_t, 9> controls{};
    uint8_t unused[11] = {};
};
// Catches padding or a changed member: 260 + 4 + 4 + 4 + 260 + 4 + 9 + 11 = 556.
static_assert(sizeof(StoredPlayer) == 556);

// In a recording, the block is the same up to the picture's length, which replaces its path.
constexpr size_t CaptionValues = offsetof(CaptionOverlayBlock, pictureBytes);
struct StoredCaption
{
    char values[CaptionValues];
    char imageFile[260];
};
// The path takes 260 bytes, so the values before it take 2164. The total exceeds 2048, so a block
// placed after this one would need a later unit than the next.
static_assert(sizeof(StoredCaption) == 2424);

// Copies the bytes of the block as they are, so it must not contain pointers or objects such as
// CString.
template<class Block>
bool Write(const CString& path, Place place, const Block& block)
{
    return WriteFileAt(path, &block, sizeof block, place * 2048);
}

} // namespace

TimeStampSettings StoreTimeStamp(const TimeStampStyle& stamp)
{
    return {stamp.x,
            stamp.y,
            stamp.width,
            stamp.height,
            StoreFont(stamp.font),
            stamp.textColor,
            stamp.backgroundColor,
            stamp.fillBackground};
}

bool WriteConfigBlock(const CString& path, const WmvRecordBlock& block)
{
    return Write(path, WmvPlace, block);
}

bool WriteConfigBlock(const CString& path, const PlayerWindowSettings& player)
{
    // Members that aren't named here keep their defaults, such as a controlCount of 9.
    StoredPlayer block{.mode = player.mode,
                       .noBorder = player.noBorder,
                       .backgroundColor = player.backgroundColor,
                       .controls = player.playControls};
    SetFieldText(block.title, player.title);
    SetFieldText(block.imageFile, player.imageFile);
    return Write(path, PlayerPlace, block);
}

bool WriteConfigBlock(const CString& path, const TimeStampStyle& stamp)
{
    return Write(path, TimeStampPlace, StoreTimeStamp(stamp));
}

bool WriteConfigBlock(const CString& path, const CaptionOverlaySettings& caption)
{
    CaptionOverlayBlock values{.showText = caption.showText,
                               .x = caption.textX,
                               .y = caption.textY,
                               .width = caption.textWidth,
                               .height = caption.textHeight,
                               .font = StoreFont(caption.font),
                               .textColor = caption.fontColor,
                               .backgroundColor = caption.backgroundColor,
                               .fillBackground = caption.fillBackground,
                               .showPicture = caption.showImage,
                               .pictureX = caption.imageX,
                               .pictureY = caption.imageY,
                               .changeInterval = caption.changeInterval,
                               .transparency = caption.transparency,
                               .transparentColor = caption.transparentColor};
    // Shortens the text to the limit in bytes without splitting a character at the end.
    SetFieldText(values.text, WholeCharacters(caption.text, LongestCaption));
    StoredCaption block;
    // Stops before pictureBytes, because the path of the picture follows here instead.
    std::memcpy(block.values, &values, CaptionValues);
    SetFieldText(block.imageFile, caption.imageFile);
    return Write(path, CaptionPlace, block);
}
