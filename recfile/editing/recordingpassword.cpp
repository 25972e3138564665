#include "recfile/editing/recordingpassword.h"

#include "recfile/recordingfile.h"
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

bool ProtectRecording(const CString& path, const CString& password, const ProgressCallback& progress)
{
    const bool isOpen = CheckRecordingPassword(path) == RecordingError::None || IsOnlyHeaderEncrypted(path);
    RecordingFile file;
    if (!isOpen || password.empty() || file.Open(path, password) != RecordingError::None) return false;
    PartFile result(path);
    result.isChangedTarget = true;
    result.Report(progress, file.whole.Size());
    result.Append(file.whole, 0, file.place.position);
    const bool isEncrypted = AppendEncrypted(result, file, file.head, password);
    const int64_t end = file.place.position + file.place.bytes;
    result.Append(file.whole, end, file.whole.Size() - end);
    file.whole = {}; // Windows can't replace an open file
    return isEncrypted && result.Commit();
}
