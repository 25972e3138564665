// The samples of one sound segment in a wanted format.
#pragma once

#include <functional>
#include <memory>

#include "recfile/stored/segments.h"

class MediaReader;
class SystemMp3Sound;

class SegmentSound
{
public:
    // The source must outlive it. Sound that must be converted is copied into the folder while this lives.
    SegmentSound(const ByteSource& source, const SoundSegment& segment, int rate, int channels,
                 const CString& tempFolder = {});
    ~SegmentSound();

    // So many samples of each channel, in turn: fewer only at the end and after a failure.
    std::vector<int16_t> Read(int64_t first, int64_t count);
    // NotARecording when its sound cannot be read, WriteFailed when there was no room for the copy.
    RecordingError Fault() const { return fault; }
    // Gives all of it to the function piece by piece. False when that says so, when there is nothing, and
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
    std::unique_ptr<SystemMp3Sound> plainMp3; // in its place
    std::vector<int16_t> ahead;               // decoded beyond the last range
    int64_t next = 0;                         // where that ended
};

// The folder itself, or the user's temporary one for an empty text.
CString TempFolderOr(const CString& folder);
