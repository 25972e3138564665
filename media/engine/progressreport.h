// Reports the progress of a conversion in the engine's log, and as "key=value" lines for
// "-progress".
#pragma once

#include <array>

#include "media/engine/conversionjob.h"

class ProgressReport
{
public:
    explicit ProgressReport(const ConversionJob& job);

    // Writes at most twice a second.
    void Update();
    void Finish();

private:
    void Write(bool isLast);
    void WriteTotals() const;
    CString QuantizerHistogram(double quality);

    const ConversionJob& job;
    std::unique_ptr<AVIOContext, ReleaseByValue<avio_close>> output;
    const int64_t startedAt = av_gettime_relative();
    int64_t writtenAt = startedAt;
    std::array<int, 32> qualities{}; // how often each value was the last one
};
