// A recording opened for reading, wherever in its file it lies. Others may read and write the file meanwhile.
#pragma once

#include "framework/handles.h"
#include "recfile/recordingformat.h"
#include "recfile/editing/selfplayingexe.h"
#include "recfile/stored/bytesource.h"

// Any file. One that cannot be opened is empty.
class FileSource : public ByteSource
{
public:
    FileSource() = default;
    explicit FileSource(const CString& path);

    bool IsOpen() const { return bool(file); }
    int64_t Size() const override { return size; }

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override;

    CHandle file;
    int64_t size = 0;
};

// Positions count from the recording's first byte.
class RecordingFile : public ByteSource
{
public:
    // Without the right password, only the segment headers of the head are known.
    RecordingError Open(const CString& path, const CString& password = {});
    int64_t Size() const override { return place.bytes; }

    FileSource whole;
    RecordingPlace place;
    RecordingHead head;       // deciphered
    bool lacksFrames = false; // that its head had claimed

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override
    {
        return whole.Read(place.position + position, buffer, count);
    }
};

// As the file holds it: enciphered when its lead says so. Nothing when the cipher fails.
std::optional<CString> StoreHead(const RecordingHead& head, const CString& password);
constexpr size_t ProtectedHeadBytes = 1024; // behind the lead
