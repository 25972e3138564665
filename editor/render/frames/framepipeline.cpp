#include "editor/render/frames/framepipeline.h"

#include "common/system/parallel.h"
#include "editor/effects/pixels/sparememory.h"

namespace {

// Each thread needs memory for several pictures, so large ones allow fewer threads.
int ComposerCount(CSize size)
{
    constexpr int64_t mostPixels = 20'000'000;
    const int64_t fitting = mostPixels / std::max<int64_t>(int64_t(size.cx) * size.cy, 1);
    return int(std::clamp<int64_t>(fitting, 2, std::clamp(ProcessorCount(), 2, 8)));
}

} // namespace

FramePipeline::FramePipeline(SharedContent content, const DrawingLibraries& libraries, const Plan& plan,
                             SourceFaults& faults)
    : libraries(libraries), plan(plan), size(plan.size), content(std::move(content)),
      decoder([this, &faults](std::stop_token stop) { DecodeAhead(faults, std::move(stop)); })
{
    for (int i = ComposerCount(plan.size); i > 0; --i)
        composers.emplace_back([this](std::stop_token) { ComposeAhead(); });
}

FramePipeline::~FramePipeline()
{
    stopped = true;
    decoder.RequestStop();
    decoded.Close();
    composed.Close();
    composers.clear();
    DropSpareImageMemory();
}

FramePipeline::SharedContent FramePipeline::Content() const
{
    const std::lock_guard held(contentLock);
    return content;
}

void FramePipeline::SetContent(SharedContent changed)
{
    const std::lock_guard held(contentLock);
    content = std::move(changed);
}

void FramePipeline::DecodeAhead(SourceFaults& faults, std::stop_token stop)
{
    LayerReader reader(faults, std::move(stop));
    const int64_t last = plan.clock.CountIn(Content()->sequence.GetDuration()) - 1;
    for (int64_t frame = plan.clock.FrameAt(plan.startMs); frame <= last; ++frame) {
        frame = std::clamp<int64_t>(due, frame, last);
        const int64_t time = std::max(plan.clock.TimeOf(frame), plan.startMs * 1000);
        const SharedContent shown = Content();
        Decoded next{frame, time / 1000, TimeOfRecords(*shown, time), {}};
        try {
            next.layers = reader.Read(*shown, time, true);
        } catch (const std::bad_alloc&) { // would end the program if it left the thread
        }
        if (!decoded.Put(std::move(next))) break;
    }
    decoded.Close();
}

std::optional<FramePipeline::Decoded> FramePipeline::TakeDecoded(int64_t& turn)
{
    const std::lock_guard held(taking);
    std::optional<Decoded> next = stopped ? std::nullopt : decoded.Take();
    // A late frame is only skipped if the next one is ready. Otherwise, a slow source would show nothing.
    while (next && next->frame < due) {
        std::optional<Decoded> later = decoded.Take(std::chrono::milliseconds(0));
        if (!later) break;
        next = std::move(later);
    }
    turn = next ? taken++ : taken;
    return next;
}

void FramePipeline::AwaitTurn(int64_t turn)
{
    for (int64_t now; (now = handedOver) != turn;) handedOver.wait(now);
}

void FramePipeline::ComposeAhead()
{
    const SingleThreaded sideBySide;
    int64_t turn = 0;
    while (std::optional<Decoded> next = TakeDecoded(turn)) {
        const SharedContent shown = Content();
        ComposedFrame frame{next->ms, Compose(*next, *shown), shown};
        AwaitTurn(turn);
        composed.Put({std::move(frame), std::move(*next)});
        ++handedOver;
        handedOver.notify_all();
    }
    AwaitTurn(turn);
    composed.Close();
}

std::optional<ComposedFrame> FramePipeline::Take(std::chrono::milliseconds timeout)
{
    std::optional<Waiting> next = composed.Take(timeout);
    if (!next) return std::nullopt;
    if (SharedContent newest = Content(); plan.followsEdits && newest != next->frame.content) {
        next->frame.picture = Compose(next->source, *newest);
        next->frame.content = std::move(newest);
    }
    return std::move(next->frame);
}

SharedPicture FramePipeline::Compose(Decoded& next, const ProjectContent& shown) const
{
    try {
        if (!next.layers) return PictureOf({});
        SharedPicture picture = ComposeFrame(shown, libraries, next.recordsMs, size, *next.layers);
        if (!plan.followsEdits) next.layers.reset(); // frees memory
        return plan.finish ? plan.finish(std::move(picture)) : picture;
    } catch (const std::bad_alloc&) {
        return PictureOf({});
    }
}
