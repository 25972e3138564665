// The frame index of a recording and the records that it leads to.
#pragma once

#include <optional>

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

struct FrameRecord
{
    int key = -1;         // the number of its key frame; -1 when it is one
    int64_t position = 0; // of its packed data, behind which its marks stand
    int length = 0;       // 0 for an unchanged frame
};

class FrameRecords
{
public:
    // Reads the index. The source must outlive it.
    bool Open(const ByteSource& source, const VideoStreamInfo& video);
    const VideoStreamInfo& Video() const { return video; }
    int Count() const { return int(index.size()); }

    // Whether the index names a place inside the file.
    bool IsThere(int frame) const;
    // Nothing for a damaged one.
    std::optional<FrameRecord> Read(int frame);
    // Whether the next record begins where this one and loose pictures behind it end. Bytes that were lost
    // read as an unchanged frame.
    bool ReachesNext(int frame);
    bool ReadData(const FrameRecord& record, CString& data) const;
    FrameMarks ReadMarks(int frame);

private:
    template<class Value>
    bool Peek(int64_t& position, Value& value);

    const ByteSource* source = nullptr;
    VideoStreamInfo video;
    int64_t end = 0;
    std::vector<int32_t> index;
    // Hours of unchanged frames are thousands of tiny records in a row.
    CString window;
    int64_t windowPosition = 0;
};

// How many frames the index really has: a head may claim more than there are, and the rest of the index is 0.
int CountStoredFrames(const ByteSource& source, const VideoStreamInfo& video);

// No data make an unchanged frame.
void AppendFrameRecord(CString& target, const VideoStreamInfo& video, int key, std::string_view packed,
                       const FrameMarks& marks);
// What a record takes at most beside its data.
constexpr int FrameRecordOverhead = 1 + 4 + 4 + sizeof(CursorState) + 1;
