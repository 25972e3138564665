// Makes the frames of a film in their order, a few ahead of whoever takes them: one thread decodes, another
// one composes.
#pragma once

#include <atomic>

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
        bool needsPixels = true; // else a decoded picture that nothing changes stays as it is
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
    void ComposeAhead(const std::stop_token& stop);

    const ProjectContent& content;
    const DrawingLibraries& libraries;
    const Plan plan;
    std::atomic<int64_t> due = 0; // a frame's number
    std::atomic<CSize> size;
    Channel<Decoded> decoded{6};
    Channel<ComposedFrame> composed{4};
    CThread decoder, composer;
};
