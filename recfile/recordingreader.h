// Reads the pictures of a recording or a self-playing file in any order. Use a reader on one thread at a
// time. Several readers can use the same file.
#pragma once

#include <optional>

#include "common/drawing/rowbands.h"
#include "framework/memoryshare.h"
#include "media/framereader.h"
#include "recfile/overlays/recordingoverlays.h"

class DibCanvas;

struct DecodedFrame
{
    ImagePtr bitmap; // without the cursor and the overlays
    FrameMarks marks;
};

class RecordingReader : public FrameReader
{
public:
    RecordingReader();
    ~RecordingReader();

    // Returns false if it fails. lastError then has the reason. For threads that read recordings at the same
    // time: with `memory`, waits until no other large recording is being read, and sets it for a large one.
    // Keep it until the picture was copied and this object is closed, and don't open another recording
    // meanwhile.
    bool Open(const CString& path, const CString& password = {},
              std::shared_ptr<const MemoryShare>* memory = nullptr);
    void Close();
    bool IsOpen() const { return bool(state); }
    int64_t KeptBytes() const; // the memory that it uses until Close, approximately

    // Seeks to a time in milliseconds or to a frame number. At or after the end, returns false and seeks to
    // the last frame.
    bool Seek(int64_t value, bool isFrame = false);
    int Position() const { return position; } // the number of the frame

    // Returns the current picture as a new opaque bitmap of 32 bits with alpha. A damaged frame is replaced
    // by the last good one. Returns null if there is none.
    ImagePtr RenderFrame(bool withOverlays = true);
    // Draws the picture with its overlays into the rectangle, without creating a bitmap.
    bool DrawFrame(HDC dc, const CRect& target);
    enum Drawn
    {
        OnlyPicture,
        WithCursor,
        WithOverlays
    };
    // Returns the current picture. Reading other frames doesn't change it. The given cursor effect is drawn
    // instead of the one that the recording contains.
    std::shared_ptr<const DibCanvas> Compose(Drawn drawn = WithOverlays,
                                             const CursorEffectItem* effect = nullptr);
    // Returns the rows in which the last two pictures that Compose returned may differ.
    RowBands ChangedRows() const;
    // Returns the overlays of the current picture that WithCursor leaves out: the caption and the keys. They
    // belong to `overlays`.
    std::vector<PlacedPicture> OverlaysAbove() const;
    // Returns whether the last picture replaced a damaged frame.
    bool ShowedDamagedFrame() const;
    bool HasLostFile() const; // Its disk was removed. Open it again.
    // Returns whether the file ends before the recording does, or has fewer frames than its header claims.
    bool IsIncomplete() const;
    // For callers that draw the overlays themselves. After the end, the bitmap is null.
    DecodedFrame DecodeFrame(int frame);
    // Includes the overlays. A recording has only one stream, so the index is ignored.
    ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) override;

    // The result of Open.
    RecordingError lastError = RecordingError::None;
    RecordingHeader header;
    VideoStreamInfo video; // sets size, frameRate and frameCount
    std::shared_ptr<const RecordingOverlays> overlays;

private:
    void DrawOverlays(const DibCanvas& canvas, Drawn drawn, const CursorEffectItem* effect,
                      RowBands& rows) const;

    struct State;

    std::unique_ptr<State> state;
    int position = 0;
};
