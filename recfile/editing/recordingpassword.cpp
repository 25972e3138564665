#include "recfile/editing/recordingpassword.h"

#include "recfile/data/datacipher.h"
#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"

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
    return (CheckRecordingPassword(path) == RecordingError::None || IsOnlyHeaderEncrypted(path)) &&
           EncryptWholeRecording(path, path, password, progress);
}

bool EncryptWholeRecording(const CString& path, const CString& target, const CString& password,
                           const ProgressCallback& progress)
{
    RecordingFile file;
    if (password.empty() || file.Open(path, password) != RecordingError::None) return false;
    file.head.lead = 2;
    file.head.header.formatMark = EncryptedBody::Mark;
    const auto head = StoreHead(file.head, password);
    if (!head) return false;

    PartFile result(target);
    result.Report(progress, file.whole.Size());
    result.Append(file.whole, 0, file.place.position);
    CString before = head->substr(0, size_t(EncryptedBody::Begin));
    result.Append(before);
    const bool isEncrypted = file.ReadPieces(
        EncryptedBody::Begin, file.Size() - EncryptedBody::Begin, [&](std::string_view piece) {
            const auto bytes = DataCipher::EncipherPart(password, piece, before);
            if (bytes) before = *bytes;
            return bytes && result.Append(*bytes);
        });
    const int64_t end = file.place.position + file.place.bytes;
    result.Append(file.whole, end, file.whole.Size() - end);
    file.whole = {}; // Windows can't replace an open file
    return isEncrypted && result.Commit();
}
