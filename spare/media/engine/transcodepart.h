// Converts only the beginning of a film.
#pragma once

#include "media/engine/conversionjob.h"

struct TranscodedPart
{
    CString name; // of the first output
    int64_t milliseconds = 0;
    int64_t soundBytes = 0; // as samples of 16 bits
};
// Opens the job, runs it until the limit or the end of its inputs, and completes its files.
TranscodedPart TranscodePart(ConversionJob& job, int64_t milliseconds);
