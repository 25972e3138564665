// The file that takes the sound while a recording is made: bare samples or MP3. Any thread may call it.
#pragma once

#include <mutex>

#include "audio/mp3/mp3writer.h"
#include "recfile/recordingformat.h"

class SoundPart
{
public:
    bool Begin(const CString& folder, const CString& programFolder, const AudioStreamInfo& format,
               int kilobitsPerSecond);
    // For a sound file that is packed already: Write takes its bytes, and the format knows its duration.
    bool BeginPacked(const CString& folder, const AudioStreamInfo& format);
    // False too after End.
    bool Write(const void* samples, size_t bytes);
    void End();
    void Delete();

    const CString& Path() const { return path; }
    // Whether Begin could have chosen this name.
    static bool IsOwnName(std::string_view name);

    // With duration and bytes so far.
    AudioStreamInfo Info() const;
    int64_t SampleCount() const; // of each channel

private:
    bool Create(const CString& folder);

    mutable std::mutex lock;
    CString path;
    AudioStreamInfo format;
    CHandle file;
    Mp3Writer mp3;
    int64_t sampleBytes = 0;
    bool isOpen = false, isPacked = false;
};
