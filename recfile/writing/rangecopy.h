// Appends a range of a recording to the output of a writer.
#pragma once

#include "framework/progresscallback.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/framecodec.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"

class Mp3Track;

// Returns the name under which FFmpeg reads this sound of the recording at the path.
CString NameOfSound(const RecordingFile& file, const CString& path, const SoundSegment& sound);

class RangeCopy
{
public:
    // Which sounds of a recording are copied. All of them together become a single one.
    enum Sounds
    {
        AllSounds,
        OwnSound,
        Music
    };

    explicit RangeCopy(RecordingWriter& writer) : writer(writer) {}

    // Fails if the range has no frames.
    RecordingError Open(const CString& source, int64_t startMs, int64_t endMs);
    // Opens the writer with the source's size, rate, head text and blocks.
    bool StartOutput(const CString& path);
    bool CopyFrames(const ProgressCallback& progress);
    // Appends the sound to that of a writer, usually the one with the frames. Makes it exactly as long as the
    // frames after CopyFrames.
    bool CopySound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress = {});
    // Does the same for all ranges of a writer. MP3 sound with the same format is copied without decoding it.
    static bool SpliceSounds(const std::vector<std::unique_ptr<RangeCopy>>& ranges, RecordingWriter& target,
                             Sounds sounds, const ProgressCallback& progress);

    // After CopyFrames and SpliceSounds: returns whether anything was unreadable, for example frames that
    // were replaced by the last good picture. Single changed bytes of the sound may go unnoticed.
    bool FoundDamage() const { return foundDamage || soundIsDamaged; }

private:
    RecordingError CopyFirstFrame(RecordingOutput& output);
    bool CopyPacked(RecordingOutput& output, const ProgressCallback& progress);
    bool CopyOtherFrames(RecordingOutput& output, const ProgressCallback& progress);
    bool CopyScaled(const VideoStreamInfo& target, const ProgressCallback& progress);
    bool DecodeSound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress);
    bool BeginSound(RecordingWriter& target, const AudioStreamInfo& source, Sounds sounds) const;
    double OutputSeconds(int frame) const;
    // Keeps the format of the first range with sound.
    bool AddTo(Mp3Track& track, Sounds sounds, std::optional<AudioStreamInfo>& format);
    std::optional<SoundSegment> Find(Sounds sounds) const;
    void SearchSound(std::stop_token stop);
    FrameMarks MarksOf(int frame, RecordingOutput& output);

    RecordingWriter& writer;
    CString path;
    RecordingFile file;
    std::optional<FrameDecoder> decoder; // until the frames are copied
    StoredBlocks blocks;
    bool foundDamage = false, soundIsDamaged = false;
    bool packsSound = false;              // although that of this range isn't packed
    int first = 0, end = 0;               // frames of the source
    int firstWritten = 0, endWritten = 0; // frames of the output
    std::vector<int> cursors, keys;       // indexes in the output
};
