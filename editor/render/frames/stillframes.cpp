#include "editor/render/frames/stillframes.h"

#include <utility>

#include "editor/project/content/frameclock.h"

SharedImage MakeStillFrame(const StillRequest& request, const DrawingLibraries& libraries,
                           LayerReader& reader)
{
    const ProjectContent& content = *request.content;
    const int64_t duration = content.sequence.GetDuration(),
                  ms = std::max<int64_t>(request.ms == duration ? duration - 1 : request.ms, 0);
    // The frame that the film has at this time, which may have begun before.
    const FrameClock clock = FrameClock::OfRate(content.sequence.FrameRate());
    const int64_t time = ms < duration ? clock.TimeAt(ms) : ms * 1000;
    return ComposeFrame(content, libraries, TimeOfRecords(content, time), request.size,
                        reader.Read(content, time, false))
        ->Pixels();
}

StillFrames::StillFrames(const DrawingLibraries& libraries, Ready ready)
    : libraries(libraries), ready(std::move(ready)), worker([this](std::stop_token stop) { Work(stop); })
{
}

void StillFrames::Request(StillRequest request)
{
    const std::lock_guard held(lock);
    wanted = std::move(request);
    asked.notify_one();
}

void StillFrames::CloseSources()
{
    const std::scoped_lock held(lock, readerLock);
    wanted.reset();
    reader.Close();
}

void StillFrames::Work(const std::stop_token& stop)
{
    std::unique_lock held(lock);
    while (asked.wait(held, stop, [this] { return wanted.has_value(); }) && !stop.stop_requested()) {
        StillRequest request = *std::exchange(wanted, std::nullopt);
        {
            const std::lock_guard reading(readerLock);
            held.unlock();
            faults.Forget();
            SharedImage frame = MakeStillFrame(request, libraries, reader);
            ready(std::move(request), std::move(frame), faults.TakeNew());
        }
        held.lock();
    }
}
