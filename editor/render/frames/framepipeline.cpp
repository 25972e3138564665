#include "editor/render/frames/framepipeline.h"

FramePipeline::FramePipeline(const ProjectContent& content, const DrawingLibraries& libraries,
                             const Plan& plan, SourceFaults& faults)
    : content(content), libraries(libraries), plan(plan), size(plan.size),
      decoder([this, &faults](std::stop_token) { DecodeAhead(faults); }),
      composer([this](std::stop_token stop) { ComposeAhead(stop); })
{
}

FramePipeline::~FramePipeline()
{
    decoded.Close();
    composed.Close();
}

void FramePipeline::DecodeAhead(SourceFaults& faults)
{
    LayerReader reader(faults);
    const int64_t last = plan.clock.CountIn(content.sequence.GetDuration()) - 1;
    for (int64_t frame = plan.clock.FrameAt(plan.startMs); frame <= last; ++frame) {
        frame = std::clamp<int64_t>(due, frame, last);
        const int64_t time = std::max(plan.clock.TimeOf(frame), plan.startMs * 1000);
        if (!decoded.Put(
                {frame, time / 1000, TimeOfRecords(content, time), reader.Read(content, time, true)}))
            break;
    }
    decoded.Close();
}

void FramePipeline::ComposeAhead(const std::stop_token& stop)
{
    while (std::optional<Decoded> next = decoded.Take()) {
        // A late frame gives way only to one that is there: else a slow source would show nothing at all.
        while (next->frame < due) {
            std::optional<Decoded> later = decoded.Take(std::chrono::milliseconds(0));
            if (!later) break;
            next = std::move(later);
        }
        if (stop.stop_requested()) break;
        ComposedFrame frame{next->ms, ComposeFrame(content, libraries, next->recordsMs, size, next->layers)};
        next.reset();
        if (plan.needsPixels) frame.picture->Pixels();
        if (!composed.Put(std::move(frame))) break;
    }
    composed.Close();
}
