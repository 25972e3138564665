// Reads the frame index of a recording and the frames themselves.
#pragma once

#include <array>
#include <optional>

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

struct FrameRecord
{
    int key = -1;         // number of its key frame; -1 for a key frame
    int64_t position = 0; // of its compressed data, which is followed by its marks
    int length = 0;       // 0 for an unchanged frame
};

class FrameRecords
{
public:
    // Reads the index. The source must exist longer than this object.
    bool Open(const ByteSource& source, const VideoStreamInfo& video);
    const VideoStreamInfo& Video() const { return video; }
    int Count() const { return int(index.size()); }

    // Returns whether the index refers to a place inside the file.
    bool IsThere(int frame) const;
    // Returns nothing if the frame is damaged.
    std::optional<FrameRecord> Read(int frame);
    // Returns whether the next frame starts where this one ends, so that no bytes are missing.
    bool ReachesNext(int frame);
    bool ReadData(const FrameRecord& record, CString& data);
    FrameMarks ReadMarks(int frame);

private:
    struct Window
    {
        int64_t position = 0;
        CString bytes;
    };

    template<class Value>
    bool Peek(int64_t& position, Value& value);
    Window& Keep(int64_t position, CString bytes);
    const Window* FindWindow(int64_t position, int64_t count) const;

    const ByteSource* source = nullptr;
    VideoStreamInfo video;
    int64_t end = 0;
    std::vector<int32_t> index;
    // A cache, because hours of unchanged frames consist of thousands of tiny records, and because the ends
    // of large frames are read several times. It covers the frames that a decoder reads ahead.
    std::array<Window, 8> windows;
    size_t windowsRead = 0;
};

// Counts the frames in the index. The header may claim more than there are, and the rest of the index is 0.
int CountStoredFrames(const ByteSource& source, const VideoStreamInfo& video);

// Without data, it is an unchanged frame.
void AppendFrameRecord(CString& target, const VideoStreamInfo& video, int key, std::string_view packed,
                       const FrameMarks& marks);
// The maximum size of a frame without its data.
constexpr int FrameRecordOverhead = 1 + 4 + 4 + sizeof(CursorState) + 1;
