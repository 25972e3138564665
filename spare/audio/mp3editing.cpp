/*
 * Edits MP3 files by loading them whole, working on the bytes in memory and writing the result
 * back. Inserting and appending all lead to SpliceMp3 and Save, except that an empty target simply
 * receives the source. Positions in time come from the engine, which is called with the same kind
 * of arguments as a command line.
 */
#include "spare/audio/mp3editing.h"

#include <io.h>

#include <algorithm>

#include "audio/mp3/mp3layout.h"
#include "spare/audio/mp3engine/mp3engine.h"
#include "spare/audio/mp3splicing.h"
#include "common/files/fileaccess.h"
#include "common/text/time.h"
#include "framework/file.h"
#include "spare/common/fileaccess.h"

namespace {

// Empty bytes stand for a failed cut or splice, so they must not replace the file. The bool
// becomes the 1 or 0 that the callers return.
int Save(const CString& path, const std::vector<uint8_t>& bytes)
{
    return !bytes.empty() &&
           ReplaceWholeFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

} // namespace

std::vector<uint8_t> ReadMp3Range(const CString& path, double startSeconds, double endSeconds)
{
    return CutMp3(LoadFileToBuffer(path), startSeconds, endSeconds);
}

std::vector<uint8_t> ReadMp3RangeFrom(int descriptor, double startSeconds, double endSeconds)
{
    constexpr unsigned step = 1 << 16;
    std::vector<uint8_t> file;
    // The start value only lets the loop begin. Each pass adds room for 65536 bytes and then
    // shrinks the buffer to what was read, so 0 at the end of the file or -1 after an error adds
    // nothing and stops.
    for (int read = step; read > 0;) {
        const size_t had = file.size();
        file.resize(had + step);
        read = _read(descriptor, &file[had], step);
        file.resize(had + size_t(std::max(read, 0)));
    }
    _close(descriptor);
    return CutMp3(file, startSeconds, endSeconds);
}

int InsertMp3DataAt(std::span<const uint8_t> piece, const CString& path, double seconds)
{
    return Save(path, SpliceMp3(LoadFileToBuffer(path), piece, seconds));
}

int InsertMp3FileAt(const CString& source, const CString& target, double seconds)
{
    return InsertMp3DataAt(LoadFileToBuffer(source), target, seconds);
}

int AppendMp3Data(std::span<const uint8_t> piece, const CString& path)
{
    return InsertMp3DataAt(piece, path, -1);
}

int AppendMp3File(const CString& source, const CString& target)
{
    if (GetFileSizeByName(target) > 0) return InsertMp3FileAt(source, target, -1);
    const std::vector<uint8_t> bytes = LoadFileToBuffer(source);
    // Only a source with at least one MP3 frame is copied, so other data doesn't create a target.
    return !Mp3Layout(bytes).frames.empty() && Save(target, bytes);
}

int64_t CopyMp3FramesRange(const CString& source, double startSeconds, double endSeconds,
                           const CString& target)
{
    const std::vector<uint8_t> file = LoadFileToBuffer(source),
                               range = CutMp3(file, startSeconds, endSeconds);
    // Returns before the target is touched, because tags without any frames would be useless
    // there.
    if (range.empty()) return 0;
    const Mp3Layout layout(file);
    std::vector<uint8_t> copy(layout.head.begin(), layout.head.end());
    copy.insert(copy.end(), range.begin(), range.end());
    copy.insert(copy.end(), layout.tail.begin(), layout.tail.end());
    // The result counts only the range, without the head and tail that were written around it.
    return AppendBufferToFile(target, copy.data(), copy.size()) ? std::ssize(range) : 0;
}

int64_t Mp3ByteOffsetAt(const CString& path, double seconds)
{
    if (seconds >= 0)
        return Mp3EngineByteOffset({"progfile", "-q", "-s", FormatDuration(seconds), "-t", "00:00:01", path});
    const std::vector<uint8_t> file = LoadFileToBuffer(path);
    // Leaves out the tail, so that data inserted at this offset comes before a closing tag.
    return file.empty() ? -1 : std::ssize(file) - std::ssize(Mp3Layout(file).tail);
}

int64_t Mp3BytesPerSecond(const CString& path)
{
    // The difference removes what lies before the first sound, such as a tag. With offsets of 1000
    // and 17000 the result is 16000.
    const int64_t start = Mp3ByteOffsetAt(path, 0);
    return start < 0 ? -1 : Mp3ByteOffsetAt(path, 1) - start;
}

int ProbeMp3File(const CString& path)
{
    return Mp3EngineProbe({"progfile", "-q", path});
}
