// Splits a finished recording into its parts, so that some can be replaced, and writes it again. The rest of
// a self-playing file doesn't change.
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
    // Copies the sound unchanged. The source must exist until the recording is saved.
    static Sound Copied(const ByteSource& source, const SoundSegment& segment);

    // If everything is encrypted, it remains so, and the sounds aren't listed because they can't be replaced.
    bool Open(const CString& path, const CString& password = {});
    [[nodiscard]] bool Save(const ProgressCallback& progress = {});

    RecordingFile old;
    RecordingHead head;
    std::optional<Sound> samples;
    std::vector<Sound> soundFiles;
    StoredBlocks blocks;
    std::optional<CString> trailer; // nothing: keeps the old one
    // If everything in a self-playing file is encrypted, it gets this program, unless the path is empty. The
    // players of earlier versions can't open what is encrypted now.
    CString player;

private:
    int64_t ExpectedBytes() const;
    bool WriteSounds(PartFile& file);
    bool WriteRecording(PartFile& file);
    bool WriteEncrypted(PartFile& file);

    CString path, password;
};
