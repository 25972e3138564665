// RecoverUnfinishedRecordings of recordingwriter.h.
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/writing/growingfile.h"
#include "recfile/writing/newblocks.h"

namespace {

// The file will be taken in and deleted, so a head may name only what a writer can have made.
CString FindSound(const RecordingHead& head, const CString& folder)
{
    const CString named = FieldText(head.header.soundPart), name = GetFileNameOfPath(named);
    if (!SoundPart::IsOwnName(name)) return {};
    const CString beside = folder + "\\" + name;
    return FileExists(beside) || named == name ? beside : named;
}

bool Recover(const CString& path)
{
    PartFile file(path, PartFile::Left);
    file.keepUnfinished = true;
    RecordingFile found;
    if (!file.IsGood() || found.Open(PartFile::NameFor(path)) != RecordingError::None ||
        found.place.position > 0)
        return false;
    found.whole = {};
    RecordingHead& head = found.head;
    if (head.video.frameCount == 0) return false;
    // Only the renaming was still to do.
    if (head.header.totalBytes != 0) return head.header.totalBytes == file.Size() && file.Commit();

    // After a power cut the head may know more than the disk.
    head.video.dataBytes = uint32_t(std::min<int64_t>(head.video.dataBytes, file.Size() - VideoDataPosition));
    StoredBlocks blocks;
    if (auto arrow = StoreCursor(LoadCursorW(nullptr, IDC_ARROW)))
        blocks.cursors.push_back(std::move(*arrow));
    return CompleteRecording(file, head, FindSound(head, GetFolderOfPath(path)), blocks, MaxRecordingBytes);
}

} // namespace

CStringArray RecoverUnfinishedRecordings(const CString& folder)
{
    CStringArray recovered;
    for (const CString& name : ListFilesInFolder(folder, PartFile::NameFor("*"))) {
        const CString path = folder + "\\" + GetFileTitleOfPath(name);
        if (!FileExists(path) && Recover(path)) recovered.push_back(path);
    }
    return recovered;
}
