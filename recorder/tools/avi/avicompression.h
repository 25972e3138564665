// Encodes the pictures of a film again, into an AVI file.
#pragma once

#include <span>

#include "recorder/tools/longwork.h"

struct AviCompressor
{
    const char *name, *options;
    const char* range; // of the brightness: "tv", or "auto" for that of the format
    // The colour matrix that players assume.
    enum
    {
        OfSize,
        OfTelevision, // in all sizes
        OfSource
    } matrix;
};
// The settings store the index, so add new ones at the end.
std::span<const AviCompressor> AviCompressors();

struct AviCompression
{
    CString source, destination;
    int compressor = 0;
    bool keepSound = false;

    enum Result
    {
        Failed, // or cancelled; an existing file is unchanged
        Complete,
        SourceIsDamaged // the file contains the readable parts
    };
    // Call it on a worker thread, because it takes long.
    Result Run(const ProgressCallback& onProgress) const;
};
