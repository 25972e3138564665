// The file for the sound of a recording in progress, with uncompressed samples or MP3. It can be used on any
// thread.
#pragma once

#include <mutex>

#include "audio/mp3/mp3writer.h"
#include "recfile/recordingformat.h"

// Returns the folder, or the user's temporary folder for an empty text.
CString TempFolderOr(const CString& folder);

class SoundPart
{
public:
    // The recovery finds the sound of an interrupted recording by its name, which is a number. That of a
    // draft gets the name of a DraftPath, because nobody needs it after an interruption.
    explicit SoundPart(bool isDraft) : isDraft(isDraft) {}

    bool Begin(const CString& folder, const CString& programFolder, const AudioStreamInfo& format,
               int kilobitsPerSecond);
    // For a sound file that is already compressed: Write takes its bytes, and the format contains its
    // duration.
    bool BeginPacked(const CString& folder, const AudioStreamInfo& format);
    // Also returns false after End.
    bool Write(const void* samples, size_t bytes);
    void End();
    void Delete();

    const CString& Path() const { return path; }
    // Returns whether Begin could have created this name for a recording that isn't a draft.
    static bool IsOwnName(std::string_view name);

    // Includes the current duration and size.
    AudioStreamInfo Info() const;
    int64_t SampleCount() const; // for each channel

private:
    bool Create(const CString& folder);

    const bool isDraft;
    mutable std::mutex lock;
    CString path;
    AudioStreamInfo format;
    CHandle file;
    Mp3Writer mp3;
    int64_t sampleBytes = 0;
    bool isOpen = false, isPacked = false;
};
