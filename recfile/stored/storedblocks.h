// The blocks that follow the pictures and the sound, as they are stored and in their order.
#pragma once

#include "recfile/overlays/cursoreffect.h"
#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

struct StoredCursor
{
    int32_t isIcon = 0, hotSpotX = 0, hotSpotY = 0;
    CString mask, color; // .bmp files; without colour, the mask has double height
    bool operator==(const StoredCursor&) const = default;
};

constexpr size_t MaxCursorEffects = 10000;

// RangeCopy passes them on to parts of a recording. It must clear or move what belongs to certain pictures.
struct StoredBlocks
{
    PlayerWindowBlock player;
    CString playerPicture;
    CaptionOverlayBlock caption;
    CString captionPicture;
    CString quiz;
    TimeStampSettings timeStamp;
    std::vector<StoredCursor> cursors;
    CStringArray keys; // .png files
    std::vector<CursorEffectItem> cursorEffects;
};

// Returns whether a player draws a text or a picture over all frames.
bool HasCaption(const StoredBlocks& blocks);
// An effect without any settings only ends the one before. Then the player may mark the clicks.
inline bool ChangesCursor(const CursorEffectItem& effect)
{
    return effect != CursorEffectItem{.startMs = effect.startMs};
}

// A missing or damaged block, and all blocks after it, get the values of a recording without settings.
StoredBlocks ReadBlocks(const ByteSource& recording, const RecordingHead& head);
CString StoreBlocks(const StoredBlocks& blocks);

// Returns the picture as the blocks store it. ReadLoosePictures reads those that are between the frame
// records.
CString StorePicture(const StoredCursor& cursor);
inline CString StorePicture(const CString& png)
{
    return png;
}
void ReadLoosePictures(const ByteSource& recording, int32_t last, StoredBlocks& blocks);

// Returns the .sqz file that a production has appended to the recording.
CString ReadQuizTrailer(const ByteSource& recording, const RecordingHead& head);

// Decodes a cursor's .bmp file with 1, 24 or 32 bits and keeps the fourth byte. Returns an empty picture for
// other files.
PixelPicture DecodeCursorBitmap(std::string_view bmp);
