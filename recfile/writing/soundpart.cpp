/*
 * Stores sound in a file of its own while it arrives. Begin or BeginPacked creates the file, Write
 * appends to it, and End closes it. An open file handle means that bytes are written as they are;
 * without one, Write passes them to the MP3 writer. A failed or partial write ends the part for
 * good.
 */
#include "recfile/writing/soundpart.h"

#include <tuple>

#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/wide.h"

CString TempFolderOr(const CString& folder)
{
    if (!folder.empty()) return folder;
    wchar_t path[MAX_PATH + 1];
    const DWORD length = GetTempPathW(MAX_PATH + 1, path);
    // On success, the path ends with a backslash, which is removed because callers add their own.
    // A greater length means that the buffer was too small.
    return length > 0 && length <= MAX_PATH ? Narrow({path, length - 1}) : ".";
}

bool SoundPart::IsOwnName(std::string_view name)
{
    return !name.empty() && name.find_first_not_of("0123456789") == name.npos;
}

bool SoundPart::Create(const CString& folder)
{
    // CREATE_NEW never overwrites a file. If the name is taken, the next number is tried; any
    // other error ends the loop, which would otherwise run forever in a missing folder.
    for (ULONGLONG number = GetTickCount64(); !file; ++number) {
        path = isDraft ? DraftPath(folder + "\\sound") : folder + Format("\\%llu", number);
        file = OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ, CREATE_NEW);
        if (!file && GetLastError() != ERROR_FILE_EXISTS) return false;
    }
    return true;
}

bool SoundPart::BeginPacked(const CString& folder, const AudioStreamInfo& wanted)
{
    format = wanted;
    return isOpen = isPacked = Create(folder);
}

bool SoundPart::Begin(const CString& folder, const CString& programFolder, const AudioStreamInfo& wanted,
                      int kilobitsPerSecond)
{
    format = wanted;
    if (!Create(folder)) return false;
    if (format.codecKind == PcmSound) return isOpen = true;
    // Creating the file has reserved its name. The handle is closed because the MP3 writer opens
    // the path itself, and because Write chooses by it.
    file.Reset();
    mp3.folder = programFolder;
    mp3.channels = format.channels;
    isOpen = mp3.Open(path, kilobitsPerSecond, format.sampleRate);
    if (!isOpen) ForceDeleteFile(path);
    return isOpen;
}

bool SoundPart::Write(const void* samples, size_t bytes)
{
    const std::lock_guard guard(lock);
    if (!isOpen) return false;
    const size_t written = file ? WriteBytes(file, samples, bytes) : mp3.WritePcm(samples, bytes) ? bytes : 0;
    sampleBytes += written;
    // After a gap, all further sound would be played at the wrong time.
    return isOpen = written == bytes;
}

void SoundPart::End()
{
    const std::lock_guard guard(lock);
    isOpen = false;
    file.Reset();
    // A failure only loses the last tenth of a second. Earlier ones were returned by Write.
    if (format.codecKind == Mp3Sound) std::ignore = mp3.Close();
}

void SoundPart::Delete()
{
    // The handle doesn't share deletion, so the file must be closed first.
    End();
    ForceDeleteFile(path);
}

AudioStreamInfo SoundPart::Info() const
{
    const std::lock_guard guard(lock);
    AudioStreamInfo info = format;
    // Samples have 2 bytes: 176400 bytes with 2 channels at 44100 Hz last one second. For packed
    // sound, sampleBytes counts compressed bytes, so the given duration stays.
    if (!isPacked) info.duration = float(double(sampleBytes) / 2 / format.channels / format.sampleRate);
    info.dataBytes = uint32_t(std::min(
        isPacked || format.codecKind == PcmSound ? sampleBytes : mp3.BytesWritten(), MaxRecordingBytes));
    return info;
}

int64_t SoundPart::SampleCount() const
{
    const std::lock_guard guard(lock);
    return sampleBytes / 2 / format.channels;
}
