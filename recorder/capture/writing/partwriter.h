// The work of the writer thread: frames go into a file with the sound that belongs to them, and into a
// further one, NAME_2, NAME_3, when that is full.
#pragma once

#include "recorder/capture/writing/recordingtarget.h"

using TargetMaker = std::function<std::unique_ptr<RecordingTarget>()>;

class PartWriter
{
public:
    PartWriter(const RecorderSettings& settings, TargetMaker makeTarget, CaptureQueues& queues)
        : settings(settings), makeTarget(std::move(makeTarget)), queues(queues)
    {
    }

    // Each is false after a failure.
    bool Open() { return OpenPart(); }
    bool Write(CapturedFrame frame);
    // Also after a failure it saves what it can. The sound must have ended.
    bool Finish(const ProgressReport& progress);

    int64_t BytesToComplete() const;
    CStringArray Files() const;

private:
    bool OpenPart();
    bool ClosePart();
    bool IsPartFull() const;
    int64_t SamplesBefore(int frame) const;
    bool WriteSound(bool all);
    void MixClicks(std::vector<int16_t>& samples);

    const RecorderSettings& settings;
    const TargetMaker makeTarget;
    CaptureQueues& queues;
    std::vector<std::unique_ptr<RecordingTarget>> parts;
    std::optional<int> partBegin; // the first frame of the open one
    int frames = 0;
    int64_t samplesWritten = 0;
    SharedCanvas lastPicture;
    std::deque<int64_t> clicks; // the samples at which their sounds begin
};
