// Reads a recording that is encrypted completely, not only in the first part of its header.
#pragma once

#include <mutex>

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

class EncryptedBody
{
public:
    // Everything from here on is encrypted, except for the salt.
    static constexpr int64_t Begin =
        offsetof(RecordingHead, header) + offsetof(RecordingHeader, formatMark) + sizeof(uint32_t);
    // The salt has the place of the sound's path, which a finished recording doesn't need.
    static constexpr int64_t SaltBytes = 16;
    static_assert(Begin == offsetof(RecordingHead, header) + offsetof(RecordingHeader, soundPart));

    // Such a recording has one of these format marks instead of the usual one. Each belongs to one way to
    // calculate the key.
    static constexpr uint32_t Mark = 0x33465256, MarkWithoutSalt = 0x32465256; // that of earlier versions
    static bool IsMark(uint32_t mark) { return mark == Mark || mark == MarkWithoutSalt; }

    // Returns the key for a recording with this header. It takes a moment to calculate, so that nobody can
    // try millions of passwords.
    static CString KeyFor(const RecordingHeader& stored, const CString& password);

    EncryptedBody(CString key, uint32_t mark)
        : key(std::move(key)), begin(mark == Mark ? Begin + SaltBytes : Begin)
    {
    }

    const CString& Key() const { return key; }
    // Reads the file in which the recording begins at `base` and ends at `end`. The position, which isn't
    // before Begin, starts at the recording's first byte. Can be called from any thread.
    bool Read(const ByteSource& file, int64_t base, int64_t end, int64_t position, char* buffer,
              size_t count);

private:
    bool Load(const ByteSource& file, int64_t base, int64_t end, int64_t wanted);

    const CString key;
    const int64_t begin;
    std::mutex mutex;
    CString piece; // the latest decrypted part
    int64_t pieceBegin = 0;
};
