// Implements RecoverUnfinishedRecordings of recordingwriter.h.
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/writing/growingfile.h"
#include "recfile/writing/newblocks.h"

namespace {

int64_t SecondOfCreation(const CString& path)
{
    WIN32_FILE_ATTRIBUTE_DATA facts{};
    GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &facts);
    const FILETIME& time = facts.ftCreationTime;
    return (int64_t(time.dwHighDateTime) << 32 | time.dwLowDateTime) / 10'000'000;
}

// The file will be moved into the recording, so it must belong to it: same folder and same time.
CString FindSound(const RecordingHead& head, const CString& path)
{
    constexpr int64_t shortTime = 600; // in seconds; both may have been copied since
    const CString name = GetFileNameOfPath(FieldText(head.header.soundPart));
    const CString sound = GetFolderOfPath(path) + "\\" + name;
    const int64_t apart = SecondOfCreation(sound) - SecondOfCreation(PartFile::NameFor(path));
    return SoundPart::IsOwnName(name) && std::abs(apart) < shortTime ? sound : "";
}

enum class Outcome
{
    Recovered,
    Empty,
    NotNow // The file is damaged, or another program uses it, or the disk is full.
};

Outcome Recover(const CString& path, const CString& settingsFile, bool deletesEmpty)
{
    using enum Outcome;
    PartFile file(path, PartFile::Left);
    file.keepUnfinished = true;
    RecordingFile found;
    if (!file.IsGood() || found.Open(PartFile::NameFor(path)) != RecordingError::None ||
        found.place.position > 0)
        return NotNow;
    RecordingHead& head = found.head;
    StoredBlocks blocks = BlocksFromSettings(settingsFile, {head.video.width, head.video.height});
    ReadLoosePictures(found, head.header.lastPicture, blocks);
    found.whole = {};
    if (head.video.frameCount == 0) {
        file.keepUnfinished = !deletesEmpty;
        if (const CString sound = FindSound(head, path); deletesEmpty && !sound.empty())
            ForceDeleteFile(sound);
        return Empty;
    }
    // The file is complete and only has to be renamed.
    if (head.header.totalBytes != 0)
        return head.header.totalBytes == file.Size() && file.Commit() ? Recovered : NotNow;

    // After a power failure, the header may describe more than was written.
    head.video.dataBytes = uint32_t(std::min<int64_t>(head.video.dataBytes, file.Size() - VideoDataPosition));
    // Recordings of older versions don't contain cursor pictures.
    if (auto arrow = StoreCursor(LoadCursorW(nullptr, IDC_ARROW)); arrow && blocks.cursors.empty())
        blocks.cursors.push_back(std::move(*arrow));
    return CompleteRecording(file, head, FindSound(head, path), blocks, MaxRecordingBytes) ? Recovered
                                                                                           : NotNow;
}

} // namespace

CStringArray RecoverUnfinishedRecordings(const CString& folder, const CString& settingsFile,
                                         const std::function<bool(std::string_view)>& isOurs,
                                         CStringArray* empty,
                                         const std::function<void(const CString&)>& onFailure)
{
    CStringArray recovered;
    for (const CString& name : ListFilesInFolder(folder, PartFile::NameFor("*"))) {
        const CString path = folder + "\\" + GetFileTitleOfPath(name);
        if (!isOurs(GetFileTitleOfPath(path)) || FileExists(path)) continue;
        const WriteFaultScope ownWriteFaults;
        const Outcome outcome = Recover(path, settingsFile, empty != nullptr);
        if (outcome == Outcome::Recovered) recovered.push_back(path);
        if (outcome == Outcome::Empty && empty) empty->push_back(path);
        if (outcome == Outcome::NotNow) onFailure(PartFile::NameFor(path));
    }
    return recovered;
}
