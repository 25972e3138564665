// Makes single frames on a worker thread. Only the latest request is processed.
#pragma once

#include "common/system/latestjob.h"
#include "editor/render/frames/compositor.h"

struct StillRequest
{
    std::shared_ptr<const ProjectContent> content;
    int64_t ms = 0;
    CSize size;
    bool operator==(const StillRequest&) const = default;
};

// Runs on the calling thread. At the end of the film, returns its last picture.
SharedImage MakeStillFrame(const StillRequest& request, const DrawingLibraries& libraries,
                           LayerReader& reader);

class StillFrames
{
public:
    // Called on the worker thread. If there wasn't enough memory, the frame is empty.
    using Ready = std::function<void(StillRequest request, SharedImage frame, CStringArray faults)>;
    StillFrames(const DrawingLibraries& libraries, Ready ready);

    void Request(StillRequest request);
    // Drops the waiting request, and returns when the current frame is ready.
    void CloseSources();

private:
    const DrawingLibraries& libraries;
    const Ready ready;
    SourceFaults faults;
    LayerReader reader{faults};
    LatestJob job;
};
