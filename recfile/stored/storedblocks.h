// The blocks behind pictures and sound, as the file has them and in its order.
#pragma once

#include "recfile/overlays/cursoreffect.h"
#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

struct StoredCursor
{
    int32_t isIcon = 0, hotSpotX = 0, hotSpotY = 0;
    CString mask, color; // .bmp files; without colour the mask has double height
    bool operator==(const StoredCursor&) const = default;
};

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

// What is missing or damaged, and all behind it, is as in a recording without settings.
StoredBlocks ReadBlocks(const ByteSource& recording, const RecordingHead& head);
CString StoreBlocks(const StoredBlocks& blocks);

// The .sqz file that a production has put behind the recording's end.
CString ReadQuizTrailer(const ByteSource& recording, const RecordingHead& head);

// The pixels of a cursor's .bmp file of 1, 24 or 32 bits, with the fourth byte as it is there. Empty for
// others.
PixelPicture DecodeCursorBitmap(std::string_view bmp);
