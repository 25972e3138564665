// Runs a conversion that the user controls with keys. "q" stops it, and "?" lists the others in the report.
#pragma once

#include <functional>

#include "media/engine/conversionjob.h"

// The state of the output stream that is furthest behind. Times are in microseconds.
struct StepProgress
{
    int file = 0;
    int64_t frame = 0;
    int framesPerSecond = 0; // of the film; 0 during its first second
    double quality = 0;      // of the last picture, as measured by the encoder
    int64_t videoBytes = 0;  // of all streams
    double videoKbits = 0;   // per second
    int64_t position = 0, total = 0;
};

// Asks on the console whether the job may replace this file. Pass it to the job's constructor.
bool AskOverwrite(const CString& name);

struct TranscodeCallbacks
{
    // Returns the next key, or -1 if none was pressed. It must not wait.
    std::function<int()> readKey = [] { return -1; };
    // Called after every step.
    std::function<void(const StepProgress& progress)> onStep = [](const StepProgress&) {};
    // Called when the inputs have ended or a step has failed, but not when the user stops the job.
    std::function<void(bool hasFailed, const CString& message)> onEnd = [](bool, const CString&) {};
};

// Opens the job and runs it to its end. A stopped job completes its files with what it has written so far. No
// keys are read with the option "-nostdin", or if the standard input is a source of the job.
void TranscodeWithKeyboard(ConversionJob& job, const TranscodeCallbacks& callbacks = {});
