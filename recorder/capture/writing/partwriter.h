// The work of the writer thread: writes the frames and the matching sound to a file. When it is full,
// continues with NAME_2, NAME_3 and so on. Its last sound may come much later, for example after a pause, so
// the full file stays open until then.
#pragma once

#include <atomic>

#include "framework/thread.h"
#include "recorder/capture/writing/recordingtarget.h"

using TargetMaker = std::function<std::unique_ptr<RecordingTarget>()>;

class PartWriter
{
public:
    // `largestFile` is the number of bytes that a file can have on the disk.
    PartWriter(const RecorderSettings& settings, TargetMaker makeTarget, CaptureQueues& queues,
               int64_t largestFile = INT64_MAX)
        : settings(settings), makeTarget(std::move(makeTarget)), queues(queues), largestFile(largestFile)
    {
    }

    // These functions return false after a failure.
    bool Open() { return OpenPart(); }
    bool Write(CapturedFrame frame);
    // Saves as much as possible, even after a failure. The sound must have ended.
    [[nodiscard]] bool Finish(const ProgressCallback& progress);

    int64_t BytesToComplete() const;
    CStringArray Files() const;

private:
    struct Part
    {
        std::unique_ptr<RecordingTarget> file;
        int begin;                   // its first frame
        std::optional<int> end = {}; // the first frame of the next part
    };

    bool OpenPart();
    bool IsPartFull() const;
    int64_t SamplesBefore(int frame) const;
    bool WriteArrivedSound();
    // With `all`, waits for all samples of the part.
    bool WriteSound(const Part& part, bool all);
    void MixClicks(std::vector<int16_t>& samples);
    // This copies all sound into the file, which can take longer than pictures can wait on a slow disk.
    void CloseInBackground(RecordingTarget& file);

    const RecorderSettings& settings;
    const TargetMaker makeTarget;
    CaptureQueues& queues;
    const int64_t largestFile;
    std::vector<Part> parts;
    size_t closedParts = 0;
    int frames = 0;
    int64_t samplesWritten = 0;
    SharedCanvas lastPicture;
    std::deque<int64_t> clicks; // the samples at which the clicks can be heard
    std::atomic<bool> hasFailedToClose = false;
    CThread closing;
};
