/*
 * Loads whole files into memory, has CutMp3 or SpliceMp3 build the new bytes, and replaces the
 * target with them. Empty bytes stand for a failure, so Save turns them down and leaves the target
 * alone.
 */
#include "audio/spare/mp3editing.h"

#include "audio/mp3/mp3layout.h"
#include "audio/spare/mp3splicing.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"

namespace {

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

int InsertMp3DataAt(std::span<const uint8_t> piece, const CString& path, double seconds)
{
    return Save(path, SpliceMp3(LoadFileToBuffer(path), piece, seconds));
}

int InsertMp3FileAt(const CString& source, const CString& target, double seconds)
{
    return InsertMp3DataAt(LoadFileToBuffer(source), target, seconds);
}

int AppendMp3File(const CString& source, const CString& target)
{
    // Here -1 stands for the end of the target.
    if (GetFileSizeByName(target) > 0) return InsertMp3FileAt(source, target, -1);
    const std::vector<uint8_t> bytes = LoadFileToBuffer(source);
    // A source without a single MP3 frame gives 0 and is not copied.
    return !Mp3Layout(bytes).frames.empty() && Save(target, bytes);
}
