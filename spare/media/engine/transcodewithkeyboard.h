// Runs a conversion that the user controls with keys: "q" stops it, and "?" lists the keys in the report.
#pragma once

#include <functional>

#include "media/engine/conversionjob.h"

// Opens the job and runs it to its end. A stopped job completes its files with what it has written so far.
// `readKey` returns the next key, or -1 if none was pressed, and must not wait. No keys are read with the
// option "-nostdin", or if the standard input is a source of the job. `progressCallback` is called like that
// of ConversionEngine, but not after the end.
void TranscodeWithKeyboard(
    ConversionJob& job, const std::function<int()>& readKey = [] { return -1; },
    const std::function<void(int64_t done, int64_t total)>& progressCallback = {});
