// One conversion: opens what a command line names, joins inputs and outputs, and goes on packet by packet.
#pragma once

#include "media/engine/output/streamchoice.h"

struct FileGroup;

class ConversionJob
{
public:
    // Opens the inputs and settles what the outputs get. The callback stops reads that would wait for ever.
    ConversionJob(const CStringArray& arguments, AVIOInterruptCB interrupt);

    // Opens decoders and encoders and writes the files' headers.
    void Open();
    // Comes a little further. False when there is nothing left to do.
    bool Step();
    // What devices deliver meanwhile is left out, and the time with it. False when no input is a device.
    bool SkipDevices();
    // Writes what is under way, completes the outputs and gives them their names. Only a stopped job may have
    // written nothing.
    void Finish(bool wasStopped);
    bool HasDevices() const;
    // Keeps what a failed job has written.
    void FinishAfterFailure();

    // Of the job's time, microseconds. The total is 0 when nobody knows it.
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
    OutputStream* NextOutput();
    void EndWaiting();
    void CloseFullFiles();
    void CheckDecoding() const;

    int64_t carriedTime = INT64_MAX; // "-t" before an input limits the next output
};
