// Reads the pictures of a recording or of a self-playing file, in any order. One reader belongs to one thread
// at a time; any number of them read one file.
#pragma once

#include <optional>

#include "media/framereader.h"
#include "recfile/overlays/recordingoverlays.h"

class DibCanvas;

struct DecodedFrame
{
    ImagePtr bitmap; // without cursor and overlays
    FrameMarks marks;
};

class RecordingReader : public FrameReader
{
public:
    RecordingReader();
    ~RecordingReader();

    // False leaves it closed, and lastError says why.
    bool Open(const CString& path, const CString& password = {});
    void Close();
    bool IsOpen() const { return bool(state); }

    // Goes to a time in milliseconds or to a frame's number. False at or past the end, where it goes to the
    // last frame.
    bool Seek(int64_t value, bool isFrame = false);
    int Position() const { return position; } // a frame's number

    // The picture at the position: a new opaque bitmap of 32 bits with alpha. A damaged frame is the last
    // good one; null when there is none.
    ImagePtr RenderFrame(bool withOverlays = true);
    // The same with its overlays, scaled into the rectangle, and without a bitmap between.
    bool DrawFrame(HDC dc, const CRect& target);
    // The same as pixels, which stay until the next call. A cursor effect takes the place of the recording's
    // own.
    const DibCanvas* Compose(bool withOverlays = true, const CursorEffectItem* effect = nullptr);
    // Whether the picture that was given last stood in for a damaged frame.
    bool ShowedDamagedFrame() const;
    // Whether the recording has fewer frames than it claims.
    bool LacksFrames() const;
    // For those who draw the overlays themselves. Without a bitmap past the end.
    DecodedFrame DecodeFrame(int frame);
    // With overlays. A recording shows its first stream, whichever is named.
    ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) override;

    // How the cursor is drawn where the recording has no effect for it.
    std::optional<CursorEffectItem> usualEffect;

    // What Open has found.
    RecordingError lastError = RecordingError::None;
    RecordingHeader header;
    VideoStreamInfo video; // size, frameRate, frameCount
    std::shared_ptr<const RecordingOverlays> overlays;

private:
    struct State;

    std::unique_ptr<State> state;
    int position = 0;
};
