// A finished recording taken apart, so that parts can be exchanged, and written again in its place. In a
// self-playing file, everything around it stays.
#pragma once

#include <functional>

#include "framework/progresscallback.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"
#include "recfile/writing/partfile.h"

class RecordingRewrite
{
public:
    struct Sound
    {
        AudioStreamInfo info;
        std::function<bool(PartFile&)> append;
    };
    // As it is. The source must stay until the recording is saved.
    static Sound Copied(const ByteSource& source, const SoundSegment& segment);

    bool Open(const CString& path, const CString& password = {});
    bool Save(const ProgressCallback& progress = {});

    RecordingFile old;
    RecordingHead head;
    std::optional<Sound> samples;
    std::vector<Sound> soundFiles;
    StoredBlocks blocks;
    std::optional<CString> trailer; // nothing: the old one

private:
    int64_t ExpectedBytes() const;
    bool WriteSounds(PartFile& file);
    bool WriteRecording(PartFile& file);
    bool WriteRestOfExe(PartFile& file) const;

    CString path, password;
};
