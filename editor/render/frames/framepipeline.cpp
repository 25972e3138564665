/*
 * Decodes frames on one thread, composes them on several, and passes them on in their order.
 * DecodeAhead puts the layers of each frame into the first channel. Each ComposeAhead thread takes
 * a frame together with a turn number, composes it, and waits for its turn before it uses the
 * second channel. Take keeps the layers of the last frame, so that Update can compose it again
 * with newer content. The content is never changed in place, but its pointer is replaced under a
 * lock.
 */
#include "editor/render/frames/framepipeline.h"

#include "common/system/parallel.h"
#include "editor/effects/pixels/sparememory.h"

namespace {

// Each thread needs memory for several pictures, so large ones allow fewer threads.
int ComposerCount(CSize size)
{
    constexpr int64_t mostPixels = 20'000'000;
    // A frame of 3840 x 2160 has 8,294,400 pixels, so 2 fit. At 1920 x 1080, 9 fit, which the
    // number of processors and 8 then limit.
    const int64_t fitting = mostPixels / std::max<int64_t>(int64_t(size.cx) * size.cy, 1);
    return int(std::clamp<int64_t>(fitting, 2, std::clamp(ProcessorCount(), 2, 8)));
}

} // namespace

// The decoder starts in the initializer list, so the members that its thread uses must be declared
// before it.
FramePipeline::FramePipeline(SharedContent content, const DrawingLibraries& libraries, const Plan& plan,
                             SourceFaults& faults, LayerReader::Sources sources)
    : libraries(libraries), plan(plan), size(plan.size), sources(std::move(sources)),
      content(std::move(content)), drawings(faults, stopping.get_token()),
      decoder([this, &faults](std::stop_token stop) { DecodeAhead(faults, std::move(stop)); })
{
    for (int i = ComposerCount(plan.size); i > 0; --i)
        composers.emplace_back([this](std::stop_token) { ComposeAhead(); });
}

FramePipeline::~FramePipeline()
{
    stopping.request_stop();
    decoder.RequestStop();
    decoded.Close();
    composed.Close();
    composers.clear();
    // The decoder may wait for the memory of these frames.
    while (decoded.Take(std::chrono::milliseconds(0)) || composed.Take(std::chrono::milliseconds(0)))
        continue;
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
    LayerReader reader(faults, std::move(stop), std::move(sources));
    int64_t expectedBytes = 0; // Most frames need as much as the previous one.
    const int64_t last = plan.clock.CountIn(Content()->GetDuration()) - 1;
    for (int64_t frame = plan.clock.FrameAt(plan.startMs); frame <= last; ++frame) {
        // Jumps to the due frame, but not past the last one: at frame 10 with 25 due and 100 as
        // the last, it goes on with 25.
        frame = std::clamp<int64_t>(due, frame, last);
        // The first frame may begin before the start, if that lies in the middle of it.
        const int64_t exact = std::max(plan.clock.TimeOf(frame), plan.startMs * 1000),
                      time = Content()->sequence.FrameTimeAt(exact);
        Decoded next{frame, exact / 1000, time, {}};
        try {
            // Reserved before reading, when the real size isn't known yet, so the need of the
            // previous frame serves as the estimate.
            next.memory = std::make_unique<MemoryShare>(ahead, expectedBytes);
            next.layers = reader.Read(*Content(), time, true);
            expectedBytes = std::min(NewBytes(*next.layers), ahead.all);
        } catch (const std::bad_alloc&) { // would end the program if it left the thread
        }
        // A frame without layers is passed on too, and Compose makes an empty picture of it.
        if (!decoded.Put(std::move(next))) break;
    }
    decoded.Close();
}

// Returns the bytes of the pictures that the previous frame didn't have, and of all copies for composing.
int64_t FramePipeline::NewBytes(const std::vector<Layer>& layers)
{
    std::vector<SharedPicture> pictures;
    int64_t bytes = 0;
    const auto add = [&](const SharedPicture& picture) {
        if (!picture) return;
        const int64_t copy = int64_t(picture->Width()) * picture->Height() * 4;
        // At 1920 x 1080 a copy has 8,294,400 bytes. A picture that the previous frame had counts
        // once, a new one twice.
        bytes += std::ranges::count(known, picture) ? copy : 2 * copy;
        pictures.push_back(picture);
    };
    for (const Layer& layer : layers) {
        add(layer.picture);
        add(layer.following);
        for (const Layer& above : layer.aboveFollowing) add(above.picture);
    }
    known = std::move(pictures);
    return bytes;
}

std::optional<FramePipeline::Decoded> FramePipeline::TakeDecoded(int64_t& turn)
{
    // Held while waiting for a frame, so that turns are numbered in the order of the frames.
    const std::lock_guard held(taking);
    std::optional<Decoded> next = stopping.stop_requested() ? std::nullopt : decoded.Take();
    // A late frame is only skipped if the next one is ready. Otherwise, a slow source would show nothing.
    while (next && next->frame < due) {
        std::optional<Decoded> later = decoded.Take(std::chrono::milliseconds(0));
        if (!later) break;
        next = std::move(later);
    }
    // At the end the number isn't used up: all threads get the turn after the last frame, and none
    // blocks another.
    turn = next ? taken++ : taken;
    return next;
}

void FramePipeline::AwaitTurn(int64_t turn)
{
    // Each frame that is passed on wakes all waiting threads, so each must check the number again.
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
        // Counts even if the closed channel took nothing, or the threads with later turns would
        // wait forever.
        ++handedOver;
        handedOver.notify_all();
    }
    // Closing before the other threads have passed on their frames would lose these.
    AwaitTurn(turn);
    composed.Close();
}

std::optional<ComposedFrame> FramePipeline::Take(std::chrono::milliseconds timeout)
{
    std::optional<Waiting> next = composed.Take(timeout);
    if (!next) return std::nullopt;
    lastTaken = std::move(next->source);
    lastTaken.memory.reset(); // The decoder may need it for the next frame.
    // The content may have changed while the frame waited in the channel.
    Update(next->frame);
    return std::move(next->frame);
}

void FramePipeline::Update(ComposedFrame& frame)
{
    SharedContent newest = Content();
    // Compares the pointers, so any newly set content counts as a change.
    if (!plan.followsEdits || newest == frame.content) return;
    frame.picture = Compose(lastTaken, *newest);
    frame.content = std::move(newest);
}

SharedPicture FramePipeline::Compose(Decoded& next, const ProjectContent& shown)
{
    try {
        const NeedsAllImages untilFinished;
        if (!next.layers) return PictureOf({});
        SharedPicture picture = ComposeFrame(shown, libraries, next.time, size, *next.layers,
                                             [this](const CString& path) { return drawings.Read(path); });
        // Without edits to follow, Update returns early and never needs these layers again.
        if (!plan.followsEdits) { // frees memory
            next.layers.reset();
            next.memory.reset();
        }
        return plan.finish ? plan.finish(std::move(picture)) : picture;
    } catch (const std::bad_alloc&) {
        return PictureOf({});
    }
}
