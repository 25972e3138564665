// Encodes and decodes frames. A key frame contains the whole picture. A changed frame contains the
// differences to the previous picture, and an unchanged one has no data.
//
// All data is compressed without loss, except for key frames of films: they may be JPEG files, each followed
// by its checksum. VideoStreamInfo::compression is then FilmCompression.
#pragma once

#include <array>
#include <memory>
#include <stop_token>

#include "common/drawing/rowbands.h"
#include "common/system/parallel.h"
#include "recfile/stored/framerecords.h"

// An encoded frame that has not been compressed yet.
struct PlainFrame
{
    int key = -1;                        // number of its key frame; -1 for a key frame
    std::shared_ptr<const CString> data; // not compressed yet; null for an unchanged frame
};

class FrameEncoder
{
public:
    FrameEncoder(int width, int height);

    // Encodes the next frame from rows with 3 or 4 bytes per pixel.
    PlainFrame Encode(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes);
    PlainFrame Repeat();
    // Counts a frame that is copied from another recording, and returns the number of its key frame like
    // PlainFrame::key. The next encoded frame will be a key frame.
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
    // Reuses the memory of compressed pictures, because allocating it takes longer than comparing them.
    struct Pool;
    std::shared_ptr<Pool> pool;
};

// Compresses the data of a frame into the buffer, which can be reused for the next one.
std::string_view PackFrameData(std::string_view data, CString& buffer);
// Does the same for a frame that has data. The pictures of films may lose a little quality.
std::string_view PackFrame(const PlainFrame& frame, bool isFilm, int width, int height, CString& buffer);
// Does the same for the key frame of a film, which loses a little quality if that makes it much smaller.
std::string_view PackFilmPicture(std::string_view picture, int width, int height, CString& buffer);
// Returns the picture as such a JPEG file, or an empty text after a failure.
CString PackWithLoss(std::string_view picture, int width, int height);
// Returns whether the packed data of a key frame has lost quality.
bool IsFilmPicture(std::string_view packed);
size_t MostPackedBytes(size_t plainBytes);

class FrameDecoder
{
public:
    // The source must exist longer than this object.
    bool Open(const ByteSource& source, const VideoStreamInfo& video) { return records.Open(source, video); }

    // Returns the rows of that frame, which are valid until the next call. From a damaged frame up to the
    // next key frame, returns the last good picture. Returns null if there is none.
    const uint8_t* Show(int frame);
    // Returns false if the last good picture replaces the frame.
    bool Shows(int frame) const { return key >= 0 && current == frame && !frozen; }

    // Counts the changes of the picture. It is 0 before the first one.
    uint64_t Changes() const { return changes; }
    // Returns the rows that have changed since that number of changes, or all if it is too long ago.
    RowBands ChangedSince(uint64_t former) const;

    FrameRecords records;

private:
    int FindKey(int frame);
    bool LoadKey(int frame);
    void Advance(int frame);
    bool ApplyPatches(const FrameRecord& record);
    std::optional<size_t> Unpack(const FrameRecord& record);
    void UnpackAhead(int frame);

    CString picture, unpacked, packed;
    int key = -1, current = -1; // of the current picture
    bool frozen = false;        // because of a damaged frame after the key frame
    void NoteChange(const RowBands& rows);
    uint64_t changes = 0;
    std::vector<RowBands> lastChanges; // a ring
    std::vector<int> damagedKeys;

    // The records after the current one are decompressed while the caller works on the picture.
    struct Ahead
    {
        int64_t position = -1;
        CString packed, unpacked;
        std::optional<size_t> size;
        BackgroundTask unpacking; // declared last, because it uses the others
    };
    std::array<Ahead, 4> ahead;
};

// Tells whether the data of frames can be unpacked, which their checksums show.
class FrameCheck
{
public:
    explicit FrameCheck(FrameRecords& records) : records(records) {}
    bool IsWhole(int frame);

private:
    FrameRecords& records;
    CString packed, piece;
};
// Checks all these frames on all processors.
bool AreFramesWhole(const ByteSource& source, const VideoStreamInfo& video, int first, int end,
                    std::stop_token stop);

// Converts rows with 3 bytes per pixel to opaque ones with 4 bytes.
void ExpandFrame(const uint8_t* frame, int width, int height, uint8_t* target, ptrdiff_t targetStride);
