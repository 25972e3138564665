// What "-benchmark" tells of a job and "-benchmark_all" of each of its steps, in the engine's log: processor
// time and memory of the whole process.
#pragma once

#include <cstdint>

int64_t UserCpuTime(); // microseconds

// Lives as long as the step that it measures.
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
