// The work of the writer thread: writes the frames and the matching sound to a file. When it is full,
// continues with NAME_2, NAME_3 and so on.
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

    // These functions return false after a failure.
    bool Open() { return OpenPart(); }
    bool Write(CapturedFrame frame);
    // Saves as much as possible, even after a failure. The sound must have ended.
    [[nodiscard]] bool Finish(const ProgressCallback& progress);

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
    std::optional<int> partBegin; // the first frame of the open file
    int frames = 0;
    int64_t samplesWritten = 0;
    SharedCanvas lastPicture;
    std::deque<int64_t> clicks; // the samples at which the clicks can be heard
};
