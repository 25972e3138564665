/*
 * Gives access to a recording inside a file as if it were plain and stood alone. Reads pass from
 * RecordingFile::Fetch, which adds the place of the recording and decrypts where needed, to
 * FileSource::Fetch. Open finds the recording, reads its head, corrects the number of frames and
 * finally decrypts a protected header. There are two forms of encryption: one covers nearly the
 * whole recording, the other only the start of the header, and StoreHead writes the latter.
 */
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
    // The size is taken once, so growth of the file after this isn't seen. If opening fails, it
    // stays 0.
    if (LARGE_INTEGER bytes; file && GetFileSizeEx(file, &bytes)) size = bytes.QuadPart;
}

bool FileSource::Fetch(int64_t position, void* buffer, size_t count) const
{
    // The position goes with the call, so reads don't depend on a file pointer. Position
    // 0x140000000 is split into 0x40000000 and a high part of 1.
    OVERLAPPED place{};
    place.Offset = DWORD(position);
    place.OffsetHigh = DWORD(position >> 32);
    DWORD read = 0;
    if (ReadFile(file, buffer, DWORD(count), &read, &place)) return read == count;
    // Reading past the end is no sign of a lost disk. The flag is behind a pointer, so this const
    // method can set it.
    if (GetLastError() != ERROR_HANDLE_EOF) *isLost = true;
    return false;
}

// Returns nothing if the key is wrong.
static std::optional<CString> DecryptedHead(const RecordingHeader& stored, const CString& key)
{
    const RecordingHeader usual;
    const std::string_view check(usual.checkText, sizeof usual.checkText);
    std::optional<CString> plain;
    if (!key.empty()) plain = DataCipher::DecipherBuffer(key, BytesOf(stored).substr(0, ProtectedHeadBytes));
    // Deciphering with a wrong key may still give bytes, so the check text has to match as well.
    if (plain && plain->compare(offsetof(RecordingHeader, checkText), check.size(), check) != 0)
        plain.reset();
    return plain;
}

bool RecordingFile::Fetch(int64_t position, void* buffer, size_t count) const
{
    // Bytes before EncryptedBody::Begin are stored plain. A read of 100 bytes that starts 40
    // before it takes 40 directly and 60 through the decryption; one that starts behind it gets a
    // negative number here, which is limited to 0.
    const int64_t plain = encrypted ? EncryptedBody::Begin - position : int64_t(count);
    const size_t first = size_t(std::clamp<int64_t>(plain, 0, int64_t(count)));
    return whole.Read(place.position + position, buffer, int64_t(first)) &&
           (first == count ||
            encrypted->Read(whole, place.position, place.position + place.bytes, position + int64_t(first),
                            static_cast<char*>(buffer) + first, count - first));
}

// Decrypts everything after the format mark if necessary.
RecordingError RecordingFile::ReadHead(const CString& password)
{
    // The first read must return the stored bytes, so a key from an earlier call must not be
    // applied.
    encrypted.reset();
    if (!Read(0, &head, sizeof head)) return RecordingError::NotARecording;
    if (EncryptedBody::IsMark(head.header.formatMark)) {
        const CString key = EncryptedBody::KeyFor(head.header, password);
        const bool isRight = DecryptedHead(head.header, key).has_value();
        if (isRight) encrypted = std::make_unique<EncryptedBody>(key, head.header.formatMark);
        // This second read goes through the decryption that was just set up, and replaces the
        // encrypted head.
        if (!isRight || !Read(0, &head, sizeof head)) {
            head = {};
            return password.empty() ? RecordingError::NeedsPassword : RecordingError::WrongPassword;
        }
        head.header.formatMark = RecordingHeader().formatMark;
    }
    return IsUsableVideo(head.video) ? RecordingError::None : RecordingError::NotARecording;
}

RecordingError RecordingFile::Open(const CString& path, const CString& password)
{
    whole = FileSource(path);
    place = FindRecording(whole).value_or(RecordingPlace{});
    if (const RecordingError error = ReadHead(password); error != RecordingError::None) return error;
    const int frames = CountStoredFrames(*this, head.video);
    lacksFrames = frames < head.video.frameCount;
    // If the header claims 100 frames and 80 are stored, the head is set to 80.
    if (lacksFrames) SetFrameCount(head, frames);
    if (head.lead < 0) return RecordingError::None;

    const std::optional<CString> plain = DecryptedHead(head.header, encrypted ? encrypted->Key() : password);
    // Cleared before the check, so a wrong password leaves no encrypted bytes in the header. The
    // video and audio formats stay readable.
    head.header = {};
    if (!plain) return password.empty() ? RecordingError::NeedsPassword : RecordingError::WrongPassword;
    plain->copy(reinterpret_cast<char*>(&head.header), ProtectedHeadBytes);
    // The decrypted header has overwritten the one that was corrected above, so the correction is
    // repeated.
    if (lacksFrames) SetFrameCount(head, frames);
    return RecordingError::None;
}

std::optional<CString> StoreHead(const RecordingHead& head, const CString& key)
{
    CString bytes(BytesOf(head));
    if (head.lead < 0) return bytes;
    const auto hidden = DataCipher::EncipherBuffer(key, BytesOf(head.header).substr(0, ProtectedHeadBytes));
    if (!hidden) return {};
    // Replaces bytes 4 to 1027. The lead, the format mark and the stream formats stay readable, as
    // Open needs them before it can check a password.
    return bytes.replace(sizeof head.lead, ProtectedHeadBytes, *hidden);
}
