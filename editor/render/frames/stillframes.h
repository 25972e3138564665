// Makes single frames on a worker. Of the requests that wait for it, only the newest counts.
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

// On the caller's thread. The film's very end shows its last picture.
SharedImage MakeStillFrame(const StillRequest& request, const DrawingLibraries& libraries,
                           LayerReader& reader);

class StillFrames
{
public:
    // Called by the worker.
    using Ready = std::function<void(StillRequest request, SharedImage frame, CStringArray faults)>;
    StillFrames(const DrawingLibraries& libraries, Ready ready);

    void Request(StillRequest request);
    // Drops the request that waits, and returns when the frame that is being made is ready.
    void CloseSources();

private:
    const DrawingLibraries& libraries;
    const Ready ready;
    SourceFaults faults;
    LayerReader reader{faults};
    LatestJob job;
};
