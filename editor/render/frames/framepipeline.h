// Makes the frames of a project in their order, a few in advance. One thread decodes, and several others each
// compose a frame. So composing a frame may take longer than it is visible.
#pragma once

#include <atomic>
#include <functional>

#include "common/system/channel.h"
#include "editor/render/frames/compositor.h"
#include "editor/render/frames/drawingreader.h"
#include "editor/project/content/frameclock.h"
#include "framework/memoryshare.h"
#include "framework/thread.h"

struct ComposedFrame
{
    int64_t ms = 0;
    SharedPicture picture;
    std::shared_ptr<const ProjectContent> content; // that it shows
};

class FramePipeline
{
public:
    struct Plan
    {
        FrameClock clock;
        int64_t startMs = 0;
        CSize size;
        // The last operation on a frame, which runs on several threads at once. It may return its argument.
        std::function<SharedPicture(SharedPicture)> finish;
        // For playback: Take and Update compose frames again if the content has changed since.
        bool followsEdits = false;
    };
    // The libraries and the faults must exist longer than this object. Open sources save the time to open
    // them again.
    FramePipeline(std::shared_ptr<const ProjectContent> content, const DrawingLibraries& libraries,
                  const Plan& plan, SourceFaults& faults, LayerReader::Sources sources = {});
    ~FramePipeline();

    // Returns nothing after the timeout, and at the end of the project. If there wasn't enough memory for a
    // frame, its picture is empty.
    std::optional<ComposedFrame> Take(std::chrono::milliseconds timeout);
    // Composes the frame that was taken last again if the content has changed since.
    void Update(ComposedFrame& frame);
    bool IsAtEnd() const { return composed.IsDrained(); }

    // For playback: skips frames that end before this time.
    void SkipTo(int64_t ms) { due = plan.clock.FrameAt(ms); }
    void Resize(CSize wanted) { size = wanted; }
    // Uses a changed content from now on. It must fulfil HasSameClips.
    void SetContent(std::shared_ptr<const ProjectContent> changed);

private:
    using SharedContent = std::shared_ptr<const ProjectContent>;
    struct Decoded
    {
        int64_t frame, ms, time;                  // the last one is when it is composed, in microseconds
        std::optional<std::vector<Layer>> layers; // missing if there wasn't enough memory
        std::unique_ptr<MemoryShare> memory;      // for the pictures of the layers
    };
    struct Waiting
    {
        ComposedFrame frame;
        Decoded source; // without layers if they aren't needed any more
    };

    SharedContent Content() const;
    void DecodeAhead(SourceFaults& faults, std::stop_token stop);
    int64_t NewBytes(const std::vector<Layer>& layers);
    std::optional<Decoded> TakeDecoded(int64_t& turn);
    void ComposeAhead();
    SharedPicture Compose(Decoded& next, const ProjectContent& shown);
    // Waits until all previous frames have been passed on.
    void AwaitTurn(int64_t turn);

    const DrawingLibraries& libraries;
    const Plan plan;
    std::atomic<int64_t> due = 0; // number of a frame
    std::atomic<CSize> size;
    // Large pictures are not decoded as far ahead as small ones.
    MemoryBudget ahead{600 << 20};
    LayerReader::Sources sources;     // for the decoding thread
    std::vector<SharedPicture> known; // the pictures of the last frame, used by the decoding thread
    Channel<Decoded> decoded{6};
    Channel<Waiting> composed{4};
    mutable std::mutex contentLock;
    SharedContent content;
    Decoded lastTaken; // for Update
    std::mutex taking;
    int64_t taken = 0; // protected by the lock
    std::atomic<int64_t> handedOver = 0;
    std::stop_source stopping;
    DrawingReader drawings; // for the composing threads
    CThread decoder;
    std::vector<CThread> composers;
};
