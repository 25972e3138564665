// Reads everything that a recording contains besides pictures and sound, and draws it over a frame.
#pragma once

#include "common/drawing/images.h"
#include "recfile/overlays/cursoreffect.h"
#include "recfile/recordingformat.h"

struct StoredBlocks;

struct CursorPicture
{
    CPoint hotSpot;
    PixelPicture picture;
    PixelPicture inverted; // white where it inverts the background; usually empty
};

// Threads can share it, because it never changes after it was read.
struct RecordingOverlays
{
    RecordingOverlays() = default;
    RecordingOverlays(const VideoStreamInfo& video, const StoredBlocks& blocks);
    // Reads the overlays that the recorder's settings would add to a recording, without cursors and keys.
    RecordingOverlays(CSize frameSize, const CString& settingsFile);

    CSize frameSize;
    PlayerWindowBlock player;
    PixelPicture playerPicture;
    CaptionOverlayBlock caption;
    PixelPicture captionPicture; // with the transparency that the block sets
    TimeStampSettings timeStamp;
    std::vector<CursorPicture> cursors;
    std::vector<PixelPicture> keys;
    std::vector<CursorEffectItem> cursorEffects; // by the time since the recording's start
};

// Draws the caption and its picture, the cursor and the pressed keys over a frame that fills the rectangle.
// The effect may be null. GDI changes the fourth byte of the pixels on which it draws.
void DrawCaptionOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                        const CursorEffectItem* effect, const FrameMarks& marks);
// Returns whether DrawCaptionOverlay would draw anything.
bool HasCaptionOverlay(const RecordingOverlays& overlays, const FrameMarks& marks);

void DrawPixelPicture(HDC dc, const CRect& target, const PixelPicture& picture);
PixelPicture ToPixelPicture(Gdiplus::Bitmap* image); // empty for null
// Decodes a picture file unless it has more than this many pixels, and subtracts them. So all pictures that a
// file contains have a common limit. The result is also empty if the picture is damaged.
PixelPicture DecodePicture(std::string_view file, int64_t& pixelsLeft);
ImagePtr ToImage(const PixelPicture& picture); // null for an empty picture

StoredFont StoreFont(const LOGFONTW& font);
LOGFONTW LoadFont(const StoredFont& font);
