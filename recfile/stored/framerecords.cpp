/*
 * Finds frames through an index of 32-bit offsets, which lies at VideoDataPosition and counts from
 * there, and parses the records behind it. Open must come first, because it loads the index and
 * sets the limit for later reads. Read checks the fields of a record and returns the position
 * behind them, where ReadData finds the compressed bytes and ReadMarks, after those, the cursor
 * and keys. Small reads go through Peek, which shares a ring of cached windows with ReadData.
 */
#include "recfile/stored/framerecords.h"

#include <algorithm>

constexpr int MaxFrameCount = 1 << 24;
constexpr int64_t WindowBytes = 16 << 10;
constexpr int64_t TailBytes = 64; // enough for a frame's marks and the start of the next record

bool FrameRecords::Open(const ByteSource& newSource, const VideoStreamInfo& newVideo)
{
    source = &newSource;
    video = newVideo;
    end = std::min(VideoDataPosition + video.dataBytes, source->Size());
    // Calculated in 64 bits and compared with the room in the file before the index is resized, so
    // a damaged frame count can't request a huge allocation.
    const int64_t indexBytes = int64_t(video.frameCount) * 4;
    if (!IsUsableVideo(video) || video.frameCount > MaxFrameCount || indexBytes > end - VideoDataPosition)
        return false;
    index.resize(video.frameCount);
    return !index.empty() && source->Read(VideoDataPosition, index.data(), indexBytes);
}

// Searches backwards for the last entry that isn't 0. With 1000 claimed frames of which 600 are
// stored, the first pass reads only entry 999 and lowers the count to 999. The second reads the
// other 999 entries, skips 399 zeros and ends at 600.
int CountStoredFrames(const ByteSource& source, const VideoStreamInfo& video)
{
    const int64_t room = std::min<int64_t>(video.dataBytes, source.Size() - VideoDataPosition) / 4;
    int64_t count = std::clamp<int64_t>(room, 0, video.frameCount);
    std::vector<int32_t> piece;
    while (count > 0) {
        // Usually, only the last entry is needed.
        const int64_t wanted = std::min<int64_t>(count, piece.empty() ? 1 : 1 << 16);
        piece.resize(size_t(wanted));
        if (!source.Read(VideoDataPosition + 4 * (count - wanted), piece.data(), 4 * wanted)) break;
        const auto last =
            std::find_if(piece.rbegin(), piece.rend(), [](int32_t entry) { return entry != 0; });
        count -= last - piece.rbegin();
        if (last != piece.rend()) break;
    }
    // If the file ends within its index, there are no pictures.
    int32_t first = 0;
    const bool isCut = count < video.frameCount;
    if (isCut && (!source.Read(VideoDataPosition, &first, sizeof first) ||
                  !source.Holds(VideoDataPosition + first, 1)))
        return 0;
    return int(count);
}

// Copies a value and moves the position behind it, but only on success. On a miss, the new window
// starts at the position itself, so the small records that follow are found in it.
template<class Value>
bool FrameRecords::Peek(int64_t& position, Value& value)
{
    if (position + int64_t(sizeof value) > end) return false;
    const Window* window = FindWindow(position, sizeof value);
    if (!window) {
        CString bytes(size_t(std::min(WindowBytes, end - position)), '\0');
        if (!source->Read(position, bytes.data(), std::ssize(bytes))) return false;
        window = &Keep(position, std::move(bytes));
    }
    std::memcpy(&value, &window->bytes[position - window->position], sizeof value);
    position += sizeof value;
    return true;
}

FrameRecords::Window& FrameRecords::Keep(int64_t position, CString bytes)
{
    return windows[windowsRead++ % windows.size()] = {position, std::move(bytes)};
}

const FrameRecords::Window* FrameRecords::FindWindow(int64_t position, int64_t count) const
{
    const auto found = std::ranges::find_if(windows, [&](const Window& window) {
        return position >= window.position && position + count <= window.position + std::ssize(window.bytes);
    });
    return found == windows.end() ? nullptr : &*found;
}

// Offsets below the size of the index would point into the index itself. With 100 frames, the
// smallest valid one is 400.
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
    // A key frame (-1) must have data, and other frames must refer to an earlier one. Frame 0 can
    // therefore only be a key frame.
    if (changed > 1 || record.key < (changed ? -1 : 0) || record.key >= frame) return {};
    if (changed && !Peek(record.position, record.length)) return {};
    if (record.length < 0 || record.length > std::min<int64_t>(end - record.position, MaxFrameBytes))
        return {};
    return record;
}

bool FrameRecords::ReachesNext(int frame)
{
    const auto record = Read(frame);
    if (!record || frame + 1 >= Count()) return record.has_value();
    const int64_t marks = (video.cursorPresent ? sizeof(CursorState) : 0) + (video.keysPresent ? 1 : 0);
    const int64_t next = VideoDataPosition + index[frame + 1];
    int64_t position = record->position + record->length + marks;
    // Loose pictures may lie between two records. A negative size is refused because it would move
    // the position backwards, perhaps forever.
    for (LoosePicture picture; position < next; position += picture.bytes)
        if (!Peek(position, picture) || picture.mark != LoosePicture::Mark || picture.bytes < 0) return false;
    return position == next;
}

bool FrameRecords::ReadData(const FrameRecord& record, CString& data)
{
    if (const Window* window = FindWindow(record.position, record.length)) {
        data.assign(window->bytes, size_t(record.position - window->position), size_t(record.length));
        return true;
    }
    // Reads a little more than the data and keeps that tail as a window, so ReadMarks and the Read
    // of the next frame usually need no further access to the file.
    const int64_t behind = record.position + record.length;
    data.resize(size_t(record.length + std::clamp<int64_t>(end - behind, 0, TailBytes)));
    if (!source->Read(record.position, data.data(), std::ssize(data))) return false;
    Keep(behind, data.substr(record.length));
    data.resize(record.length);
    return true;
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

// Must match the order in which Read and ReadMarks parse. An unchanged frame has no length field,
// so it takes 5 bytes plus its marks.
void AppendFrameRecord(CString& target, const VideoStreamInfo& video, int key, std::string_view packed,
                       const FrameMarks& marks)
{
    target += char(!packed.empty());
    target += BytesOf(int32_t(key));
    if (!packed.empty()) AppendCounted(target, packed);
    if (video.cursorPresent) target += BytesOf(marks.cursor);
    if (video.keysPresent) target += char(marks.key);
}
