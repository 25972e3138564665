// Tells how far a conversion has come: in the engine's log, and in "key=value" lines where "-progress" wants
// them.
#pragma once

#include <array>

#include "media/engine/conversionjob.h"

class ProgressReport
{
public:
    explicit ProgressReport(const ConversionJob& job);

    // Writes twice a second at most.
    void Update();
    void Finish();

private:
    void Write(bool isLast);
    CString QuantizerHistogram(double quality);

    const ConversionJob& job;
    std::unique_ptr<AVIOContext, ReleaseByValue<avio_close>> output;
    const int64_t startedAt = av_gettime_relative();
    int64_t writtenAt = startedAt;
    std::array<int, 32> qualities{}; // how often each was the last one
};
