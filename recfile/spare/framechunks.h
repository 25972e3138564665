// A frame's record as a recording holds it.
#pragma once

#include <optional>

#include "recfile/stored/framerecords.h"

struct FrameChunk
{
    CString packed; // zlib; empty for an unchanged frame
    FrameMarks marks;
};

// Nothing for a frame that is not there or is damaged, and for a recording that does not open.
std::optional<FrameChunk> ReadFrameChunk(const CString& path, int frame);
// Writes the packed data into a file.
bool ExtractFrameChunk(const CString& path, int frame, const CString& outputPath);
