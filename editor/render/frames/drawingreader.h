// Reads the pictures that callouts and effects draw over a frame. Like a clip, such a picture is awaited if
// its disk is away, and reported if it is missing. It can be used on any thread.
#pragma once

#include <map>

#include "editor/effects/pixels/pixelimage.h"
#include "editor/render/sourcefaults.h"

class DrawingReader
{
public:
    DrawingReader(SourceFaults& faults, std::stop_token stop) : faults(faults), stop(std::move(stop)) {}

    // Returns null if the path is empty or the picture can't be read.
    SharedImage Read(const CString& path);

private:
    SourceFaults& faults;
    const std::stop_token stop;
    std::mutex lock;
    std::map<CString, SourceReopening> reopenings;
};
