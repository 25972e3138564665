// Makes single frames on a worker thread. Only the latest request is processed.
#pragma once

#include "editor/render/frames/compositor.h"
#include "framework/thread.h"

struct StillRequest
{
    std::shared_ptr<const ProjectContent> content;
    int64_t ms = 0;
    CSize size;
    bool operator==(const StillRequest&) const = default;
};

// Runs on the calling thread. At the end of the project, returns its last picture. `withCursor` is that of
// LayerReader::Read.
SharedImage MakeStillFrame(const StillRequest& request, const DrawingLibraries& libraries,
                           LayerReader& reader, bool withCursor = false);

class StillFrames
{
public:
    // Called on a worker thread, which may end later than this object, so use CWnd::Poster. If there wasn't
    // enough memory, the frame is empty.
    using Ready = std::function<void(StillRequest request, SharedImage frame, CStringArray faults)>;
    StillFrames(const DrawingLibraries& libraries, Ready ready);
    ~StillFrames();

    void Request(StillRequest request);
    // Returns open files with which another thread can continue. Returns none while a frame is being made.
    LayerReader::Sources TakeSources();
    // Returns at once, drops all requests, and closes the files as soon as they respond.
    void CloseSources();

private:
    class Worker;

    const DrawingLibraries& libraries;
    const Ready ready;
    BackgroundPtr<Worker> worker;
};
