/*
 * Checks passwords by trying to open the recording, and protects one by writing an encrypted copy
 * that replaces it.
 */
#include "recfile/editing/recordingpassword.h"

#include "recfile/recordingfile.h"
#include "recfile/writing/encryptedcopy.h"
#include "recfile/writing/execopy.h"

RecordingError CheckRecordingPassword(const CString& path, const CString& password)
{
    return RecordingFile().Open(path, password);
}

bool IsOnlyHeaderEncrypted(const CString& path)
{
    RecordingFile file;
    // The file asks for a password, yet its video description is readable, so that part can't be
    // encrypted.
    return file.Open(path) == RecordingError::NeedsPassword && IsUsableVideo(file.head.video);
}

bool ProtectRecording(const CString& path, const CString& password, const ProgressCallback& progress,
                      const CString& player)
{
    // This rules out recordings that are encrypted completely. The later Open then checks the
    // password, which matters if the header is already encrypted.
    const bool isOpen = CheckRecordingPassword(path) == RecordingError::None || IsOnlyHeaderEncrypted(path);
    RecordingFile file;
    if (!isOpen || password.empty() || file.Open(path, password) != RecordingError::None) return false;
    PartFile result(path);
    result.isChangedTarget = true;
    result.Report(progress, file.whole.Size());
    if (!CopyAround(result, file, player, [&] { return AppendEncrypted(result, file, file.head, password); }))
        return false;
    file.whole = {}; // Windows can't replace an open file
    return result.Commit();
}
