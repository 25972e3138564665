#include "recfile/editing/recordingpassword.h"

#include "framework/writefault.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/exedirectory.h"
#include "recfile/writing/encryptedcopy.h"

RecordingError CheckRecordingPassword(const CString& path, const CString& password)
{
    return RecordingFile().Open(path, password);
}

bool IsOnlyHeaderEncrypted(const CString& path)
{
    RecordingFile file;
    return file.Open(path) == RecordingError::NeedsPassword && IsUsableVideo(file.head.video);
}

bool ProtectRecording(const CString& path, const CString& password, const ProgressCallback& progress,
                      const CString& player)
{
    const bool isOpen = CheckRecordingPassword(path) == RecordingError::None || IsOnlyHeaderEncrypted(path);
    RecordingFile file;
    if (!isOpen || password.empty() || file.Open(path, password) != RecordingError::None) return false;
    const bool isExe = file.place.bytes != file.whole.Size();
    const FileSource newPlayer(isExe ? player : "");
    std::optional<ExeDirectory> directory;
    int64_t start = 0; // of what follows the player
    if (isExe && !player.empty()) {
        directory = ReadExeDirectory(file.whole);
        if (!directory || newPlayer.Size() == 0) return false;
        start = std::ranges::min(directory->entries, {}, &ExeEntry::position).position;
        for (ExeEntry& entry : directory->entries) entry.position += uint32_t(newPlayer.Size() - start);
    }
    const int64_t bytes = file.whole.Size() - start + newPlayer.Size();
    if (bytes > MaxRecordingBytes) {
        NoteWriteError(RecordingIsFull);
        return false;
    }
    PartFile result(path);
    result.isChangedTarget = true;
    result.Report(progress, bytes);
    result.Append(newPlayer, 0, newPlayer.Size());
    result.Append(file.whole, start, file.place.position - start);
    const bool isEncrypted = AppendEncrypted(result, file, file.head, password);
    const int64_t end = file.place.position + file.place.bytes;
    result.Append(file.whole, end, (directory ? directory->position : file.whole.Size()) - end);
    if (directory) {
        directory->position = result.Size();
        result.Append(StoreExeDirectory(*directory));
    }
    file.whole = {}; // Windows can't replace an open file
    return isEncrypted && result.Commit();
}
