// Joins ranges of recordings to a new one. The first range sets its size, rate, head text and blocks, and the
// first one with sound sets the sound format. Background music remains separate. Quizzes are dropped. Frames
// with the same size are copied without decoding them.
#pragma once

#include "framework/progresscallback.h"

#include "recfile/recordingwriter.h"

class RecordingJoiner
{
public:
    RecordingJoiner();
    // The output may be one of the sources. Name them if they may have different captions or only some of
    // them mark the mouse clicks, because the player treats all pictures of the output alike.
    void Begin(const CString& output, const CStringArray& sources = {});
    // Takes milliseconds. The end is exclusive and may exceed the source. If it returns false, the recording
    // can't be finished.
    bool Add(const CString& source, int64_t startMs = 0, int64_t endMs = INT32_MAX);
    // Returns the number of frames that were added so far.
    int FrameCount() const { return writer.FrameCount(); }
    // Gives the file its final name and replaces an existing one. `soundProgress` reports the copying of
    // delayed sound.
    [[nodiscard]] bool Finish(const ProgressCallback& soundProgress = {});
    RecordingError LastError() const { return writer.lastError; }
    // Returns whether parts of a source were unreadable. The result contains the readable parts.
    bool SourceWasDamaged() const { return sourceWasDamaged; }
    void Abort(); // also called by the destructor
    ~RecordingJoiner();

    // Reports the progress of the current range.
    ProgressCallback progress;
    // Set it to copy MP3 sound in Finish without decoding it. That is fast and lossless. But if the sound
    // starts with a later range, it is shifted by up to half an MP3 frame and replaces the last hundredths of
    // a second of the previous sound.
    bool splicesMp3 = false;

private:
    CString output;
    RecordingWriter writer;
    RecordingWriter music; // only a sound file
    std::vector<std::unique_ptr<RangeCopy>> waiting;
    bool failed = false, sourceWasDamaged = false, drawsCaptions = false, marksClicks = false;
};

// MP3 sound is copied without decoding it, and cut at the exact sample. `sourceWasDamaged` is set like that
// of the joiner.
[[nodiscard]] bool CopyRecordingRangeByPath(const CString& output, const CString& source, int64_t startMs,
                                            int64_t endMs, const ProgressCallback& progress = {},
                                            bool* sourceWasDamaged = nullptr);
