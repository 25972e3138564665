// Makes one recording of ranges of others. The first range gives it size, rate, head text and blocks, the
// first one with sound its format of sound; quizzes are left out. Frames of the same size and rate are copied
// as they are packed.
#pragma once

#include "recfile/recordingwriter.h"

class RecordingJoiner
{
public:
    // The output may be one of the sources.
    void Begin(const CString& output);
    // Milliseconds; the end is not included and may lie behind the source's. After false, nothing can be
    // finished.
    bool Add(const CString& source, int64_t startMs = 0, int64_t endMs = INT32_MAX);
    // The file takes its name now, over an older one.
    bool Finish();
    RecordingError LastError() const { return writer.lastError; }
    void Abort(); // as the destructor does
    ~RecordingJoiner() { Abort(); }

    // Is told how much of a range is done, from 0 to 1. False stops the work.
    std::function<bool(double)> progress;

private:
    CString output;
    RecordingWriter writer;
    bool failed = false;
};

bool CopyRecordingRangeByPath(const CString& output, const CString& source, int64_t startMs, int64_t endMs);
