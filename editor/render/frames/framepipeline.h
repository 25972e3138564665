// Makes the frames of a film in their order, a few ahead of whoever takes them. One thread decodes; several
// others compose a frame each, so the work on one frame may take longer than the frame is seen.
#pragma once

#include <atomic>
#include <functional>

#include "editor/render/channel.h"
#include "editor/render/frames/compositor.h"
#include "editor/project/content/frameclock.h"
#include "framework/thread.h"

struct ComposedFrame
{
    int64_t ms = 0;
    SharedPicture picture;
};

class FramePipeline
{
public:
    struct Plan
    {
        FrameClock clock;
        int64_t startMs = 0;
        CSize size;
        // The last work on a frame, for several at once. It may hand over what it was given.
        std::function<SharedPicture(SharedPicture)> finish;
    };
    // What it is given must outlive it.
    FramePipeline(const ProjectContent& content, const DrawingLibraries& libraries, const Plan& plan,
                  SourceFaults& faults);
    ~FramePipeline();

    // Nothing when the time is up or the film at its end.
    std::optional<ComposedFrame> Take(std::chrono::milliseconds timeout) { return composed.Take(timeout); }
    bool IsAtEnd() const { return composed.IsDrained(); }

    // For playback: frames that are over at this time are left out.
    void SkipTo(int64_t ms) { due = plan.clock.FrameAt(ms); }
    void Resize(CSize wanted) { size = wanted; }

private:
    struct Decoded
    {
        int64_t frame, ms, recordsMs;
        std::vector<Layer> layers;
    };

    void DecodeAhead(SourceFaults& faults);
    std::optional<Decoded> TakeDecoded(int64_t& turn);
    void ComposeAhead();
    // Waits until all frames before have been handed over.
    void AwaitTurn(int64_t turn);

    const ProjectContent& content;
    const DrawingLibraries& libraries;
    const Plan plan;
    std::atomic<int64_t> due = 0; // a frame's number
    std::atomic<CSize> size;
    Channel<Decoded> decoded{6};
    Channel<ComposedFrame> composed{4};
    std::mutex taking;
    int64_t taken = 0; // under the lock
    std::atomic<int64_t> handedOver = 0;
    std::atomic<bool> stopped = false;
    CThread decoder;
    std::vector<CThread> composers;
};
