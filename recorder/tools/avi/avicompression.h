// Encodes the pictures of a film anew, into an AVI file.
#pragma once

#include <span>

#include "recorder/tools/longwork.h"

struct AviCompressor
{
    const char *name, *options;
};
// The settings know one by its place: new ones go to the end.
std::span<const AviCompressor> AviCompressors();

struct AviCompression
{
    CString source, destination;
    int compressor = 0;
    bool keepSound = false;

    enum Result
    {
        Failed, // or cancelled: an older destination is as it was
        Complete,
        SourceIsDamaged // the destination holds what could be read
    };
    // It takes long: call it on a worker.
    Result Run(const ProgressCallback& onProgress) const;
};
