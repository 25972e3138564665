/*
 * Streams samples into a WAV file and updates both sizes in its header after each part. Create or
 * Continue comes first, then Write, then Close. All bytes pass through WriteAt, where `failed` is
 * lasting: after one error nothing more is written, and Close reports it.
 */
#include "audio/wav/wavwriter.h"

#include "audio/wav/wavreader.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"

bool WavWriter::Create(const CString& path, const PcmFormat& format)
{
    *this = {};
    if (format.IsValid()) file = OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ, CREATE_ALWAYS);
    const WavHeader header(format, 0);
    dataStart = sizeof header;
    return WriteAt(0, &header, sizeof header);
}

bool WavWriter::Continue(const CString& path, const PcmFormat& format)
{
    if (GetFileSizeByName(path) == 0) return Create(path, format);
    *this = {};
    WavReader old;
    if (old.Open(path) && old.Layout().format == format) {
        file = OpenFileForWrite(path);
        // New samples extend the last data chunk, since only that one can grow at the end of the
        // file.
        dataStart = old.Layout().data.back().position;
        dataBytes = old.Layout().data.back().bytes;
    }
    // Removes everything after the samples.
    failed = !WriteAt(dataStart + dataBytes, nullptr, 0) || !SetEndOfFile(file);
    return !failed;
}

bool WavWriter::Write(const void* samples, size_t bytes)
{
    // The header has 32-bit sizes. Setting `failed` first makes WriteAt refuse the whole part.
    if (dataStart + dataBytes + int64_t(bytes) > UINT32_MAX) failed = true;
    if (!WriteAt(dataStart + dataBytes, samples, bytes)) return false;
    dataBytes += int64_t(bytes);
    return WriteSizes();
}

bool WavWriter::Close()
{
    file.Reset();
    return !failed;
}

bool WavWriter::WriteSizes()
{
    // The data size stands directly before the samples, even if a continued file has a longer
    // header than ours.
    const uint32_t riff = uint32_t(dataStart + dataBytes - 8), data = uint32_t(dataBytes);
    return WriteAt(offsetof(WavHeader, riffBytes), &riff, sizeof riff) &&
           WriteAt(dataStart - int64_t(sizeof data), &data, sizeof data);
}

bool WavWriter::WriteAt(int64_t position, const void* data, size_t count)
{
    failed = failed || !file || !SetFilePointerEx(file, {.QuadPart = position}, nullptr, FILE_BEGIN) ||
             WriteBytes(file, data, count) != count;
    return !failed;
}
