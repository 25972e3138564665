// One recording from its first frame to its end: compares and packs the frames, collects the pictures of
// cursors and keys, and keeps all of it within the limits. Any thread may call it.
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

    // After an error all further frames get the same.
    RecordingError AddPixels(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes,
                             const FrameMarks& marks);
    RecordingError AddPicture(Gdiplus::Bitmap& picture);
    RecordingError AddRepeat(const FrameMarks& marks);
    // The data of another recording's frame: whole, or patches to the one before. It is written at once and
    // stays the caller's: fresh memory for each frame would cost more than the copying.
    RecordingError AddPacked(bool isKey, PackedFrame& frame);

    // -1 when there is no room.
    int AddCursor(const StoredCursor& cursor) { return AddToList(blocks.cursors, cursor); }
    int AddKey(const CString& png) { return AddToList(blocks.keys, png); }

    void SetSound(std::shared_ptr<SoundPart> sound);
    bool HasRoomForSound(size_t bytes) const { return BytesWritten() + int64_t(bytes) <= sizeLimit; }

    int FrameCount() const { return frameCount; }
    int64_t BytesWritten() const;

    bool Complete();
    void Discard();

    const VideoStreamInfo video;
    GrowingFile file;
    int inheritedFrames = 0; // from the file that it replaces, which stays unless they are all written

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

    std::mutex framesLock; // is taken before the other one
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
