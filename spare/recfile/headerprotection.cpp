#include "spare/recfile/headerprotection.h"

#include "common/files/fileaccess.h"
#include "recfile/recordingfile.h"

bool ProtectRecordingHeader(const CString& path, const CString& password)
{
    RecordingFile file;
    if (password.empty() || file.Open(path) != RecordingError::None) return false;
    file.head.lead = 2;
    const auto head = StoreHead(file.head, password);
    return head &&
           WriteFileAt(path, head->data(), sizeof file.head.lead + ProtectedHeadBytes, file.place.position);
}
