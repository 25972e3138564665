// Copies a range of a recording behind what a writer has so far.
#pragma once

#include "recfile/framecodec.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/storedblocks.h"

class RangeCopy
{
public:
    using Progress = std::function<bool(double)>;

    explicit RangeCopy(RecordingWriter& writer) : writer(writer) {}

    // A range without frames is no recording.
    RecordingError Open(const CString& source, int64_t startMs, int64_t endMs);
    // Opens the writer with the source's size, rate, head text and blocks.
    bool StartOutput(const CString& path);
    bool CopyFrames(const Progress& progress);
    // Makes the writer's sound exactly as long as its frames were after CopyFrames.
    bool CopySound();

private:
    bool CopyPacked(RecordingOutput& output, const Progress& progress);
    bool CopyScaled(const VideoStreamInfo& target, const Progress& progress);
    FrameMarks MarksOf(int frame, RecordingOutput& output);

    RecordingWriter& writer;
    CString path;
    RecordingFile file;
    FrameDecoder decoder;
    StoredBlocks blocks;
    int first = 0, end = 0;               // frames of the source
    int firstWritten = 0, endWritten = 0; // of the output
    std::vector<int> cursors, keys;       // their indexes in the output
};
