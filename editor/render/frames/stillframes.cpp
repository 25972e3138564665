/*
 * Composes single frames of a project and hands them to a callback. StillFrames creates its worker
 * with the first request, and again with the next one after CloseSources. The worker's job calls
 * MakeStillFrame, which reads the layers with the worker's reader and composes them in the
 * requested size. The reader stays with the worker, so a request can continue with the sources of
 * the previous one.
 */
#include "editor/render/frames/stillframes.h"

#include "common/system/latestjob.h"
#include "editor/project/content/frameclock.h"

SharedImage MakeStillFrame(const StillRequest& request, const DrawingLibraries& libraries,
                           LayerReader& reader, bool withCursor)
{
    ForgetFileStamps();
    const ProjectContent& content = *request.content;
    // With a duration of 5000, a request for 5000 uses 4999. In an empty project, -1 becomes 0.
    const int64_t duration = content.GetDuration(),
                  ms = std::max<int64_t>(request.ms == duration ? duration - 1 : request.ms, 0);
    // Uses the frame that the project shows at this time, which may have started earlier.
    const FrameClock clock = FrameClock::OfRate(content.sequence.FrameRate());
    // Past the end, the time isn't aligned to a frame but only converted to microseconds, so 6000
    // becomes 6000000.
    const int64_t time = ms < duration ? clock.TimeAt(ms) : ms * 1000;
    return ComposeFrame(content, libraries, time, request.size, reader.Read(content, time, withCursor),
                        [&](const CString& path) { return reader.drawings.Read(path); })
        ->Pixels();
}

class StillFrames::Worker
{
public:
    Worker(const DrawingLibraries& libraries, Ready ready) : libraries(libraries), ready(std::move(ready)) {}

    void Stop() { stop.request_stop(); }
    void Request(StillRequest request)
    {
        job.Run([this, request = std::move(request)] {
            faults.Forget();
            SharedImage frame;
            try {
                const std::lock_guard held(reading);
                frame = MakeStillFrame(request, libraries, reader);
            } catch (const std::bad_alloc&) { // would end the program if it left the thread
                frame = std::make_shared<const PixelImage>();
            }
            // After a stop, what the reader returned is useless, so it isn't passed on.
            if (!stop.stop_requested()) ready(request, std::move(frame), faults.TakeNew());
        });
    }

    LayerReader::Sources TakeSources()
    {
        // Waiting here could block the caller for as long as a file takes to respond.
        const std::unique_lock held(reading, std::try_to_lock);
        return held ? reader.TakeSources() : LayerReader::Sources();
    }

private:
    const DrawingLibraries& libraries;
    const Ready ready;
    std::stop_source stop;
    SourceFaults faults;
    std::mutex reading; // protects the reader
    // Uses `faults` and `stop`, so it is declared after them. The job follows, so it is destroyed
    // before everything it uses.
    LayerReader reader{faults, stop.get_token()};
    LatestJob job;
};

StillFrames::StillFrames(const DrawingLibraries& libraries, Ready ready)
    : libraries(libraries), ready(std::move(ready))
{
}

StillFrames::~StillFrames()
{
    CloseSources();
}

void StillFrames::Request(StillRequest request)
{
    if (!worker) worker = MakeBackground<Worker>(libraries, ready);
    worker->Request(std::move(request));
}

LayerReader::Sources StillFrames::TakeSources()
{
    return worker ? worker->TakeSources() : LayerReader::Sources();
}

void StillFrames::CloseSources()
{
    if (worker) worker->Stop();
    worker.reset();
}
