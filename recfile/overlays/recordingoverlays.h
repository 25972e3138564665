// What a recording holds beside pictures and sound, and drawing it over a frame.
#pragma once

#include "common/drawing/images.h"
#include "recfile/overlays/cursoreffect.h"
#include "recfile/recordingformat.h"

struct StoredBlocks;

struct CursorPicture
{
    CPoint hotSpot;
    PixelPicture picture;
    PixelPicture inverted; // white where it turns the ground into its opposite; mostly empty
};

// Never changed once it is read, so threads share it.
struct RecordingOverlays
{
    RecordingOverlays() = default;
    RecordingOverlays(const VideoStreamInfo& video, const StoredBlocks& blocks);
    // Those that a recording would get from the recorder's settings, without cursors and keys.
    RecordingOverlays(CSize frameSize, const CString& settingsFile);

    CSize frameSize;
    PlayerWindowBlock player;
    PixelPicture playerPicture;
    CaptionOverlayBlock caption;
    PixelPicture captionPicture; // as translucent as the block says
    TimeStampSettings timeStamp;
    std::vector<CursorPicture> cursors;
    std::vector<PixelPicture> keys;
    std::vector<CursorEffectItem> cursorEffects; // by the time from the recording's start
};

// Draws the caption and its picture, the cursor and the pressed keys over a frame that fills the rectangle.
// The effect may be null. GDI leaves the fourth byte of the pixels that it touches undefined.
void DrawCaptionOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                        const CursorEffectItem* effect, const FrameMarks& marks);
// Whether that would draw anything.
bool HasCaptionOverlay(const RecordingOverlays& overlays, const FrameMarks& marks);

void DrawPixelPicture(HDC dc, const CRect& target, const PixelPicture& picture);
PixelPicture ToPixelPicture(Gdiplus::Bitmap* image); // empty for none
ImagePtr ToImage(const PixelPicture& picture);       // null for an empty one

StoredFont StoreFont(const LOGFONTW& font);
LOGFONTW LoadFont(const StoredFont& font);
