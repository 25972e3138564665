#include "recfile/stored/framerecords.h"

#include <algorithm>

constexpr int MaxFrameCount = 1 << 24;
constexpr int64_t WindowBytes = 16 << 10;

bool FrameRecords::Open(const ByteSource& newSource, const VideoStreamInfo& newVideo)
{
    source = &newSource, video = newVideo;
    end = std::min(VideoDataPosition + video.dataBytes, source->Size());
    const int64_t indexBytes = int64_t(video.frameCount) * 4;
    if (!IsUsableVideo(video) || video.frameCount > MaxFrameCount || indexBytes > end - VideoDataPosition)
        return false;
    index.resize(video.frameCount);
    return !index.empty() && source->Read(VideoDataPosition, index.data(), indexBytes);
}

template<class Value>
bool FrameRecords::Peek(int64_t& position, Value& value)
{
    const int64_t behind = position + sizeof value;
    if (behind > end) return false;
    if (position < windowPosition || behind > windowPosition + std::ssize(window)) {
        windowPosition = position;
        window.resize(size_t(std::min(WindowBytes, end - position)));
        if (!source->Read(position, window.data(), std::ssize(window))) return window.clear(), false;
    }
    std::memcpy(&value, window.data() + (position - windowPosition), sizeof value);
    position = behind;
    return true;
}

bool FrameRecords::IsThere(int frame) const
{
    return frame >= 0 && frame < Count() && index[frame] >= Count() * 4 &&
           VideoDataPosition + index[frame] < end;
}

std::optional<FrameRecord> FrameRecords::Read(int frame)
{
    if (!IsThere(frame)) return {};
    FrameRecord record{.position = VideoDataPosition + index[frame]};
    uint8_t changed = 0;
    if (!Peek(record.position, changed) || !Peek(record.position, record.key)) return {};
    if (changed > 1 || record.key < (changed ? -1 : 0) || record.key >= frame) return {};
    if (changed && !Peek(record.position, record.length)) return {};
    if (record.length < 0 || record.length > std::min<int64_t>(end - record.position, MaxFrameBytes))
        return {};
    return record;
}

bool FrameRecords::ReadData(const FrameRecord& record, CString& data) const
{
    const int64_t offset = record.position - windowPosition;
    if (offset >= 0 && offset + record.length <= std::ssize(window))
        return data.assign(window, size_t(offset), size_t(record.length)), true;
    data.resize(record.length);
    return source->Read(record.position, data.data(), record.length);
}

FrameMarks FrameRecords::ReadMarks(int frame)
{
    FrameMarks marks;
    const auto record = Read(frame);
    if (!record) return marks;
    int64_t position = record->position + record->length;
    if (video.cursorPresent && !Peek(position, marks.cursor)) return marks;
    if (int8_t key = -1; video.keysPresent && Peek(position, key)) marks.key = key;
    return marks;
}

void AppendFrameRecord(CString& target, const VideoStreamInfo& video, int key, std::string_view packed,
                       const FrameMarks& marks)
{
    target += char(!packed.empty());
    target += BytesOf(int32_t(key));
    if (!packed.empty()) AppendCounted(target, packed);
    if (video.cursorPresent) target += BytesOf(marks.cursor);
    if (video.keysPresent) target += char(marks.key);
}
