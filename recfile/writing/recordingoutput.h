// Writes one recording: compares and compresses the frames, collects the pictures of cursors and keys, and
// respects all limits. It can be used on any thread.
#pragma once

#include <atomic>

#include "recfile/overlays/dibcanvas.h"
#include "recfile/stored/storedblocks.h"
#include "recfile/writing/growingfile.h"

class RecordingOutput
{
public:
    RecordingOutput(const CString& path, const RecordingHead& head, StoredBlocks blocks, int frameLimit,
                    int64_t sizeLimit);

    // After an error, all further frames return the same error.
    RecordingError AddPixels(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes,
                             const FrameMarks& marks);
    RecordingError AddPicture(Gdiplus::Bitmap& picture);
    RecordingError AddRepeat(const FrameMarks& marks);
    // Takes the data of another recording's frame, which is complete or contains the differences to the
    // previous one. It is written immediately and still belongs to the caller, because allocating memory for
    // each frame would take longer than copying it.
    RecordingError AddPacked(bool isKey, PackedFrame& frame);

    // Returns -1 if there is no room.
    int AddCursor(const StoredCursor& cursor) { return AddToList(blocks.cursors, cursor); }
    int AddKey(const CString& png) { return AddToList(blocks.keys, png); }
    // Sets how the cursor looks from this effect's start on. Does nothing if there is no room.
    void SetCursorEffect(CursorEffectItem effect);

    void SetSound(std::shared_ptr<SoundPart> sound);
    bool HasRoomForSound(size_t bytes) const { return BytesWritten() + int64_t(bytes) <= sizeLimit; }

    // Tells whether the next pictures are those of a film, which may lose a little quality.
    void TakeFilm(bool isFilm)
    {
        packer.Wait();
        packer.packsFilm = isFilm;
    }

    int FrameCount() const { return frameCount; }
    int64_t BytesWritten() const;

    bool Complete();
    void Discard();

    const VideoStreamInfo video;
    GrowingFile file;
    int inheritedFrames = 0; // of the file that it replaces, which is kept unless all of them are written

private:
    template<class Add>
    RecordingError AddFrame(Add add);
    bool Queue(PlainFrame frame, const FrameMarks& marks);
    bool Queue(PackedFrame frame);
    bool HasRoomFor(int64_t bytes) const;
    template<class Element>
    int AddToList(std::vector<Element>& list, const Element& element);

    const int frameLimit;
    const int64_t sizeLimit;

    std::mutex framesLock; // Lock it before the other one.
    FrameEncoder encoder;
    std::optional<DibCanvas> canvas;
    RecordingError error = RecordingError::None;
    std::atomic<int> frameCount = 0;

    mutable std::mutex lock;
    StoredBlocks blocks;
    int64_t blockBytes;
    std::shared_ptr<SoundPart> sound;

    FramePacker packer;
};
