// Runs one conversion: opens the files, connects inputs and outputs, and processes packet by packet.
#pragma once

#include <functional>

#include "media/engine/output/streamchoice.h"

struct FileGroup;

class ConversionJob
{
public:
    // Opens the inputs and plans the outputs. The callback interrupts reads that block. The function decides
    // about existing files if neither "-y" nor "-n" does; without it, they are kept and the job ends.
    ConversionJob(const CStringArray& arguments, AVIOInterruptCB interrupt,
                  std::function<bool(const CString& name)> mayReplace = {});

    // Opens the decoders and encoders, and writes the headers of the files.
    void Open();
    // Processes the next packet. Returns false if nothing is left to do.
    bool Step();
    // Drops what devices deliver, and the time that has passed. Returns false if no input is a device.
    bool SkipDevices();
    // Writes the remaining data, completes the outputs and gives them their final names. Only a stopped job
    // may have an empty output. `beforeKeep` is called before the final names are given, and may throw.
    void Finish(bool wasStopped, const std::function<void()>& beforeKeep = {});
    bool HasDevices() const;
    // Keeps what a failed job has written.
    void FinishAfterFailure();

    // Returns the converted time in microseconds. The total is 0 if it isn't known.
    int64_t Done() const;
    int64_t Total() const;
    int64_t WrittenBytes() const;

    EngineOptions settings;
    InputFiles inputs;
    FilterGraphs graphs;
    OutputFiles outputs;

private:
    void OpenInput(FileGroup& group);
    void OpenOutput(FileGroup& group);
    void KeepDurationOf(OutputFile& output) const;
    OutputStream* NextOutput();
    void EndWaiting();
    void CloseFullFiles();
    void ReportMapping();
    void ReportEnd() const;
    void CheckDecoding() const;

    int64_t carriedTime = INT64_MAX; // "-t" before an input limits the next output.
};
