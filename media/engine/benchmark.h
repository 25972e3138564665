// Measures the processor time and the memory of the process for the options "-benchmark" (whole job) and
// "-benchmark_all" (each step). The results go to the engine's log.
#pragma once

#include <cstdint>

int64_t UserCpuTime(); // microseconds

// Measures the step during which it exists.
class BenchmarkPoint
{
public:
    BenchmarkPoint(bool isWanted, const char* work, int file, int stream)
        : work(work), file(file), stream(stream), startedAt(isWanted ? UserCpuTime() : -1)
    {
    }
    BenchmarkPoint(const BenchmarkPoint&) = delete;
    ~BenchmarkPoint();

private:
    const char* const work;
    const int file, stream;
    const int64_t startedAt;
};

void ReportBenchmark(int64_t startedAt);
