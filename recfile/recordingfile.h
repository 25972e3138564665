// Opens a recording, which may be a part of a larger file. Other programs can use the file at the same time.
#pragma once

#include <atomic>
#include <memory>

#include "framework/handles.h"
#include "recfile/encryptedbody.h"
#include "recfile/recordingformat.h"
#include "recfile/editing/selfplayingexe.h"
#include "recfile/stored/bytesource.h"

// Reads any file. A file that can't be opened is empty.
class FileSource : public ByteSource
{
public:
    FileSource() = default;
    explicit FileSource(const CString& path);

    bool IsOpen() const { return bool(file); }
    // Returns whether a part of the file couldn't be read, as after its disk was removed. It must then be
    // opened again.
    bool IsLost() const { return *isLost; }
    int64_t Size() const override { return size; }

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override;

    CHandle file;
    int64_t size = 0;
    std::shared_ptr<std::atomic<bool>> isLost = std::make_shared<std::atomic<bool>>(false);
};

// Positions start at the first byte of the recording.
class RecordingFile : public ByteSource
{
public:
    // Without the right password, only the segment headers can be read, and nothing if all is encrypted.
    RecordingError Open(const CString& path, const CString& password = {});
    int64_t Size() const override { return place.bytes; }

    FileSource whole;
    RecordingPlace place;
    RecordingHead head;                       // decrypted
    std::unique_ptr<EncryptedBody> encrypted; // null unless everything is encrypted
    bool lacksFrames = false;                 // The header claims more frames than there are.

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override;
    RecordingError ReadHead(const CString& password);
};

// Returns the stored form, which is encrypted if its lead says so. Returns nothing if the encryption fails.
std::optional<CString> StoreHead(const RecordingHead& head, const CString& key);
constexpr size_t ProtectedHeadBytes = 1024; // after the lead
