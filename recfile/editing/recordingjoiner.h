// Makes one recording of ranges of others. The first range gives it size, rate, head text and blocks, the
// first one with sound its format of sound; quizzes are left out. Frames of the same size and rate are copied
// as they are packed.
#pragma once

#include "framework/progresscallback.h"
#include "recfile/recordingwriter.h"

class RecordingJoiner
{
public:
    RecordingJoiner();
    // The output may be one of the sources.
    void Begin(const CString& output);
    // Milliseconds; the end is not included and may lie behind the source's. After false, nothing can be
    // finished.
    bool Add(const CString& source, int64_t startMs = 0, int64_t endMs = INT32_MAX);
    // The file takes its name now, over an older one. `soundProgress` is told about sound that has waited.
    bool Finish(const ProgressCallback& soundProgress = {});
    RecordingError LastError() const { return writer.lastError; }
    // Whether a source had unreadable parts: the result holds what could be read.
    bool SourceWasDamaged() const { return sourceWasDamaged; }
    void Abort(); // as the destructor does
    ~RecordingJoiner();

    // Is told how much of a range is done, from 0 to 1. False stops the work.
    ProgressCallback progress;
    // The sound waits for Finish, where MP3 is copied as it is packed. That is fast and loses nothing, but
    // sound that begins with a later range is moved by up to half an MP3 frame, and takes the last hundredths
    // of a second from the sound before it.
    bool splicesMp3 = false;

private:
    CString output;
    RecordingWriter writer;
    std::vector<std::unique_ptr<RangeCopy>> waiting;
    bool failed = false, sourceWasDamaged = false;
};

// MP3 sound is copied as it is packed, and cut at the sample. `sourceWasDamaged` gets what the joiner says.
bool CopyRecordingRangeByPath(const CString& output, const CString& source, int64_t startMs, int64_t endMs,
                              const ProgressCallback& progress = {}, bool* sourceWasDamaged = nullptr);
