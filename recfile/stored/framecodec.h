// The rule by which frames are stored. A key frame is the whole picture; a changed frame is a list of patches
// to the picture before it; an unchanged one has no data. Nothing here needs Windows.
#pragma once

#include <array>
#include <memory>
#include <stop_token>

#include "common/system/parallel.h"
#include "recfile/stored/framerecords.h"

// A frame on its way into the file.
struct PlainFrame
{
    int key = -1;                        // the number of its key frame; -1 when it is one
    std::shared_ptr<const CString> data; // not packed yet; null for an unchanged frame
};

class FrameEncoder
{
public:
    FrameEncoder(int width, int height);

    // The next frame, from rows of 3 or 4 bytes a pixel.
    PlainFrame Encode(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes);
    PlainFrame Repeat();
    // The next frame comes packed from another recording: only its key is returned. What is encoded after it
    // is a key frame.
    int Skip(bool isKey);

private:
    std::shared_ptr<CString> FreePicture();
    bool FindPatches(const CString& picture, size_t from, size_t to, CString& patches) const;
    PlainFrame Key(std::shared_ptr<CString> picture);

    int width, height;
    size_t frameBytes;
    int frameCount = 0, lastKey = -1;
    int changedSinceKey = 0;
    size_t patchBytesSinceKey = 0;
    std::shared_ptr<CString> previous;
    // Fresh memory costs more than the comparing, so pictures come back here when they are packed.
    struct Pool;
    std::shared_ptr<Pool> pool;
};

// Packs a frame's data into the buffer, which is used again for the next one.
std::string_view PackFrameData(std::string_view data, CString& buffer);
size_t MostPackedBytes(size_t plainBytes);

class FrameDecoder
{
public:
    // The source must outlive it.
    bool Open(const ByteSource& source, const VideoStreamInfo& video) { return records.Open(source, video); }

    // The rows of that frame, until the next call. From a damaged record to the next key frame they are the
    // last good picture. Null when there is none.
    const uint8_t* Show(int frame);
    // False when they only stand in for it.
    bool Shows(int frame) const { return key >= 0 && current == frame && !frozen; }

    FrameRecords records;

private:
    int FindKey(int frame);
    bool LoadKey(int frame);
    void Advance(int frame);
    bool ApplyPatches(const FrameRecord& record);
    std::optional<size_t> Unpack(const FrameRecord& record);
    void UnpackAhead(int frame);

    CString picture, unpacked, packed;
    int key = -1, current = -1; // that the picture shows
    bool frozen = false;        // by a damaged record behind the key
    std::vector<int> damagedKeys;

    // The records after the current one are unpacked while the caller works on the picture.
    struct Ahead
    {
        int64_t position = -1;
        CString packed, unpacked;
        std::optional<size_t> size;
        BackgroundTask unpacking; // goes first, since it uses the others
    };
    std::array<Ahead, 4> ahead;
};

// Whether the data of all these frames can be unpacked: they carry a check sum. All processors take part.
bool AreFramesWhole(const ByteSource& source, const VideoStreamInfo& video, int first, int end,
                    std::stop_token stop);

// Rows of 3 bytes a pixel as opaque ones of 4.
void ExpandFrame(const uint8_t* frame, int width, int height, uint8_t* target, ptrdiff_t targetStride);
