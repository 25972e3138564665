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

// The text or the picture that the recorder's settings put over a recording.
struct CaptionPart
{
    PixelPicture picture;
    CPoint place;         // in the frame, until the first change
    bool isFixed = false; // never changes its place
};

// Threads can share it, because it never changes after it was read.
struct RecordingOverlays
{
    RecordingOverlays() = default;
    RecordingOverlays(const VideoStreamInfo& video, const StoredBlocks& blocks);
    // Reads the overlays that the recorder's settings would add to a recording, without cursors and keys. The
    // stamp is empty if the pictures don't show the time.
    RecordingOverlays(CSize frameSize, const CString& settingsFile, const TimeStampSettings& stamp);

    // Returns how often the caption has changed its place since the recording's start. An interval of one
    // second stands for a fixed place, because it is the default.
    int64_t ChangesBefore(int64_t milliseconds) const
    {
        return caption.changeInterval > 1 ? milliseconds / 1000 / caption.changeInterval : 0;
    }

    CSize frameSize;
    PlayerWindowBlock player;
    PixelPicture playerPicture;
    CaptionOverlayBlock caption;
    std::vector<CaptionPart> captionParts; // ready to be drawn
    CRect timePlace;                       // of the time in the pictures; empty if they don't show it
    std::vector<CursorPicture> cursors;
    std::vector<PixelPicture> keys;
    std::vector<CursorEffectItem> cursorEffects; // by the time since the recording's start
};

// Draws the caption and its picture, the cursor and the pressed keys over a frame that fills the rectangle.
// The effect may be null. The time is that since the recording's start. GDI changes the fourth byte of the
// pixels on which it draws. Returns the places on which something was drawn.
std::vector<CRect> DrawCaptionOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                                      const CursorEffectItem* effect, const FrameMarks& marks,
                                      int64_t milliseconds = 0);
// Draws only the cursor.
std::vector<CRect> DrawCursorOverlay(HDC dc, const CRect& frame, const RecordingOverlays& overlays,
                                     const CursorEffectItem* effect, const CursorState& cursor);

// The size of the pictures of pressed keys that the recorder makes. Most are narrower.
constexpr int KeyCaptionHeight = 40, WidestKeyCaption = 320;

struct PlacedPicture
{
    const PixelPicture* picture; // belongs to the overlays
    CRect place;                 // in the frame
};
// Returns what is visible besides the cursor: the parts of the caption, or the pressed keys.
std::vector<PlacedPicture> PlaceCaption(const RecordingOverlays& overlays, int64_t milliseconds);
std::vector<PlacedPicture> PlaceKeys(const RecordingOverlays& overlays, int key);
// Returns whether DrawCaptionOverlay would draw anything.
bool HasCaptionOverlay(const RecordingOverlays& overlays, const FrameMarks& marks);

// Draws a ring around the place of a mouse click. The player and films show it where a recording has no
// cursor effect, unless its settings have switched it off. Returns its place.
CRect DrawClickRing(HDC dc, CPoint place, int click);
CPoint PlaceOfCursor(const RecordingOverlays& overlays, const CursorState& cursor);

void DrawPixelPicture(HDC dc, const CRect& target, const PixelPicture& picture);
PixelPicture ToPixelPicture(Gdiplus::Bitmap* image); // empty for null
// Decodes a picture file unless it has more than this many pixels, and subtracts them. So all pictures that a
// file contains have a common limit. The result is also empty if the picture is damaged.
PixelPicture DecodePicture(std::string_view file, int64_t& pixelsLeft);
ImagePtr ToImage(const PixelPicture& picture); // null for an empty picture
// Returns how many bytes the pictures of a recording need at most when they are decoded.
int64_t DecodedBytes(const StoredBlocks& blocks);

StoredFont StoreFont(const LOGFONTW& font);
LOGFONTW LoadFont(const StoredFont& font);
