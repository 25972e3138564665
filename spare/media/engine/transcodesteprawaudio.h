// Runs a conversion that stores its sound as raw samples instead of encoding it.
#pragma once

#include <cstdio>

#include "media/engine/conversionjob.h"

// Works like ConversionJob::Step, but appends the sound to the file, with the samples of all channels
// interleaved. The frame receives the newest sound, if there is any.
bool TranscodeStepRawAudio(ConversionJob& job, AVFrame& newest, std::FILE* rawAudio);
