// Makes single frames on a worker. Of the requests that wait for it, only the newest counts.
#pragma once

#include <condition_variable>
#include <functional>

#include "editor/render/frames/compositor.h"
#include "framework/thread.h"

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
    // Waits for the frame that is being made.
    void CloseSources();

private:
    void Work(const std::stop_token& stop);

    const DrawingLibraries& libraries;
    const Ready ready;
    std::mutex lock, readerLock;
    std::condition_variable_any asked;
    std::optional<StillRequest> wanted;
    SourceFaults faults;
    LayerReader reader{faults};
    CThread worker;
};
