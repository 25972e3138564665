// Copies a range of a recording behind what a writer has so far.
#pragma once

#include "framework/progresscallback.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/framecodec.h"
#include "recfile/stored/storedblocks.h"

class Mp3Track;

class RangeCopy
{
public:
    explicit RangeCopy(RecordingWriter& writer) : writer(writer) {}

    // A range without frames is no recording.
    RecordingError Open(const CString& source, int64_t startMs, int64_t endMs);
    // Opens the writer with the source's size, rate, head text and blocks.
    bool StartOutput(const CString& path);
    bool CopyFrames(const ProgressCallback& progress);
    // Makes the writer's sound exactly as long as its frames were after CopyFrames.
    bool CopySound(const ProgressCallback& progress = {});
    // The same for all ranges of a writer. MP3 sound of one format is copied as it is packed.
    static bool SpliceSounds(const std::vector<std::unique_ptr<RangeCopy>>& ranges,
                             const ProgressCallback& progress);

    // After CopyFrames and SpliceSounds: something could not be read, such as frames for which the last good
    // picture stands. Nothing in MP3 sound tells of damage within a frame of it.
    bool FoundDamage() const { return foundDamage; }

private:
    RecordingError CopyFirstFrame(RecordingOutput& output);
    bool CopyPacked(RecordingOutput& output, const ProgressCallback& progress);
    bool CopyScaled(const VideoStreamInfo& target, const ProgressCallback& progress);
    double OutputSeconds(int frame) const;
    // The format stays that of the first range with sound.
    bool AddTo(Mp3Track& track, std::optional<AudioStreamInfo>& format);
    FrameMarks MarksOf(int frame, RecordingOutput& output);

    RecordingWriter& writer;
    CString path;
    RecordingFile file;
    std::optional<FrameDecoder> decoder; // until the frames are copied
    StoredBlocks blocks;
    bool foundDamage = false;
    int first = 0, end = 0;               // frames of the source
    int firstWritten = 0, endWritten = 0; // of the output
    std::vector<int> cursors, keys;       // their indexes in the output
};
