// Reads a sound segment and converts it to a given format.
#pragma once

#include <functional>
#include <memory>

#include "recfile/stored/segments.h"

class MediaReader;
class SystemMp3Sound;

class SegmentSound
{
public:
    // The source must exist longer than this object. Sound that must be converted is copied into the folder.
    SegmentSound(const ByteSource& source, const SoundSegment& segment, int rate, int channels,
                 const CString& tempFolder = {});
    ~SegmentSound();

    // Returns this many interleaved frames, and fewer only at the end or after a failure.
    std::vector<int16_t> Read(int64_t first, int64_t count);
    // Returns NotARecording if the sound can't be read, and WriteFailed if there was no room for the copy.
    RecordingError Fault() const { return fault; }
    // Passes all samples to the function in parts. Returns false if the function does, if there are none, and
    // after a failure.
    bool ReadAll(const std::function<bool(std::string_view)>& take);

private:
    void OpenCopy(const CString& tempFolder);
    std::vector<int16_t> Decode(int64_t first, int64_t count);

    const ByteSource& source;
    SoundSegment segment;
    int rate, channels;
    RecordingError fault = RecordingError::None;
    CString copy;
    std::unique_ptr<MediaReader> reader;
    std::unique_ptr<SystemMp3Sound> plainMp3; // used instead
    std::vector<int16_t> ahead;               // decoded samples after the last range
    int64_t next = 0;                         // the end of the last range
};

// Returns the folder, or the user's temporary folder for an empty text.
CString TempFolderOr(const CString& folder);
