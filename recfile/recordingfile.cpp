#include "recfile/recordingfile.h"

#include "framework/file.h"
#include "recfile/data/datacipher.h"
#include "recfile/stored/exedirectory.h"
#include "recfile/stored/framerecords.h"
#include "recfile/stored/segments.h"

FileSource::FileSource(const CString& path)
    : file(OpenFileHandle(path, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE,
                          OPEN_EXISTING))
{
    if (LARGE_INTEGER bytes; file && GetFileSizeEx(file, &bytes)) size = bytes.QuadPart;
}

bool FileSource::Fetch(int64_t position, void* buffer, size_t count) const
{
    OVERLAPPED place{};
    place.Offset = DWORD(position);
    place.OffsetHigh = DWORD(position >> 32);
    DWORD read = 0;
    return ReadFile(file, buffer, DWORD(count), &read, &place) && read == count;
}

RecordingError RecordingFile::Open(const CString& path, const CString& password)
{
    whole = FileSource(path);
    place = FindRecording(whole).value_or(RecordingPlace{});
    if (!Read(0, &head, sizeof head) || !IsUsableVideo(head.video)) return RecordingError::NotARecording;
    const int frames = CountStoredFrames(*this, head.video);
    lacksFrames = frames < head.video.frameCount;
    if (lacksFrames) SetFrameCount(head, frames);
    if (head.lead < 0) return RecordingError::None;

    const auto plain =
        DataCipher::DecipherBuffer(password, BytesOf(head.header).substr(0, ProtectedHeadBytes));
    head.header = {};
    if (password.empty()) return RecordingError::NeedsPassword;
    const std::string_view check(head.header.checkText, sizeof head.header.checkText);
    if (!plain || plain->compare(offsetof(RecordingHeader, checkText), check.size(), check) != 0)
        return RecordingError::WrongPassword;
    plain->copy(reinterpret_cast<char*>(&head.header), ProtectedHeadBytes);
    if (lacksFrames) SetFrameCount(head, frames);
    return RecordingError::None;
}

std::optional<CString> StoreHead(const RecordingHead& head, const CString& password)
{
    CString bytes(BytesOf(head));
    if (head.lead < 0) return bytes;
    const auto hidden =
        DataCipher::EncipherBuffer(password, BytesOf(head.header).substr(0, ProtectedHeadBytes));
    if (!hidden) return {};
    return bytes.replace(sizeof head.lead, ProtectedHeadBytes, *hidden);
}
