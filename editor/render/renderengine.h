// Plays a copy of the content on its own threads. The sound is the clock: each frame is passed on when its
// time is heard, and late frames are skipped. Only the destructor waits, so windows keep it in a
// BackgroundPtr.
#pragma once

#include <atomic>
#include <functional>

#include "audio/waveoutput.h"
#include "editor/project/renderitems.h"
#include "editor/render/frames/framepipeline.h"

class RenderEngine
{
public:
    using OpenDevice = decltype(WaveOutput::openDevice);

    // Starts at once. `onNews` is called on another thread when there is something new to take, even after
    // Stop. It continues with the open sources.
    RenderEngine(RenderItems items, const DrawingLibraries& libraries, int64_t startMs, CSize size,
                 std::function<void()> onNews, LayerReader::Sources sources = {},
                 OpenDevice openDevice = WaveOutput().openDevice);
    ~RenderEngine() { Stop(); }

    struct News
    {
        SharedImage frame;                             // the latest one; null if it hasn't changed
        int64_t ms = 0;                                // of the frame
        std::shared_ptr<const ProjectContent> content; // that the frame shows
        bool ended = false;
        CStringArray faults;
    };
    News TakeNews();

    void SetPaused(bool paused);
    void Resize(CSize size);
    // Continues with a changed content. It must fulfil HasSameClips.
    void SetContent(std::shared_ptr<const ProjectContent> content);
    void Stop();
    // Returns whether the project has sound, but no device plays it.
    bool LacksDevice() const { return lacksDevice; }

    // Only tests and unused code call this.

    // Returns whether its threads have ended and its sources are closed.
    bool IsOver() const { return !pacer.IsRunning(); }

private:
    struct Orders
    {
        CSize size;
        bool paused = false, stopped = false;
        std::shared_ptr<const ProjectContent> content; // null: unchanged
        bool operator==(const Orders&) const = default;
    };

    void Play();
    void Pace(FramePipeline& frames, WaveOutput& output);
    Orders AwaitOrders(const Orders& known, std::chrono::milliseconds timeout);
    template<class Change>
    void Order(const Change& change);
    void ReportLostOutput();
    void Publish(const ComposedFrame* frame);

    const RenderItems items;
    const DrawingLibraries& libraries;
    const int64_t startMs;
    const std::function<void()> onNews;
    LayerReader::Sources sources;
    const OpenDevice openDevice;
    SourceFaults faults;
    std::atomic<bool> lacksDevice = false;

    std::mutex lock;
    std::condition_variable ordered;
    Orders orders;
    News news;
    CThread pacer;
};
