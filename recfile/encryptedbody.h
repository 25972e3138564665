// Reads a recording that is encrypted completely, not only in the first part of its header.
#pragma once

#include <mutex>

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

class EncryptedBody
{
public:
    // Everything from here on is encrypted.
    static constexpr int64_t Begin =
        offsetof(RecordingHead, header) + offsetof(RecordingHeader, formatMark) + sizeof(uint32_t);

    // Such a recording has this format mark instead of the usual one.
    static constexpr uint32_t Mark = 0x32465256;

    explicit EncryptedBody(CString password) : password(std::move(password)) {}

    // Reads the file in which the recording begins at `base` and ends at `end`. The position, which isn't
    // before Begin, starts at the recording's first byte. Can be called from any thread.
    bool Read(const ByteSource& file, int64_t base, int64_t end, int64_t position, char* buffer,
              size_t count);

private:
    bool Load(const ByteSource& file, int64_t base, int64_t end, int64_t wanted);

    const CString password;
    std::mutex mutex;
    CString piece; // the latest decrypted part
    int64_t pieceBegin = 0;
};
