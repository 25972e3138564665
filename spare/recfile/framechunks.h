// Reads the data of a frame as it is stored in a recording.
#pragma once

#include <optional>

#include "recfile/stored/framerecords.h"

struct FrameChunk
{
    CString packed; // zlib; empty for an unchanged frame
    FrameMarks marks;
};

// Returns nothing if the frame is missing or damaged, or if the recording can't be opened.
std::optional<FrameChunk> ReadFrameChunk(const CString& path, int frame);
// Writes the packed data to a file.
bool ExtractFrameChunk(const CString& path, int frame, const CString& outputPath);
