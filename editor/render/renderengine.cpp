/*
 * Plays a project by pacing composed frames against the position of the sound output. The pacer
 * thread runs Play, which sets up the sound, the device and the frame pipeline, and then stays in
 * Pace until the project ends or is stopped. Other threads change `orders` under the lock and wake
 * the pacer, which compares them with those it knows. In the other direction, Publish stores the
 * news under the same lock and calls `onNews`, and the receiver fetches them with TakeNews.
 */
#include "editor/render/renderengine.h"

#include <mmsystem.h>

#include <cmath>
#include <utility>

#include "common/system/awake.h"
#include "editor/render/sound/soundmixer.h"

using namespace std::chrono_literals;

namespace {

// Mixes the sound in advance on its own thread, so that the device never waits for a file.
class SoundAhead
{
public:
    // Each chunk reaches 200 ms further: from 1000, the first ends at 1200 and the second at 1400.
    // An empty chunk ends the loop, as does a channel that takes no more.
    SoundAhead(const RenderItems& items, int64_t startMs, const PcmFormat& format, SourceFaults& faults)
        : thread([=, this, &items, &faults](std::stop_token stop) {
              SoundMixer mixer(items, startMs, format, faults, stop);
              for (int64_t ms = startMs + ChunkMs;; ms += ChunkMs) {
                  std::vector<int16_t> chunk = mixer.MixUntil(ms);
                  if (chunk.empty() || !chunks.Put(std::move(chunk))) break;
              }
              chunks.Close();
          })
    {
    }
    ~SoundAhead()
    {
        thread.RequestStop();
        // Ends a Put that is still waiting for room, so that the thread can finish. The thread is
        // declared after the channel and therefore destroyed before it.
        chunks.Close();
    }

    // Returns 1 for a filled block, 0 if no chunk arrived within 10 ms, and -1 when no more will
    // come.
    int FillStreamBlock(AudioBlock& block)
    {
        const std::optional<std::vector<int16_t>> chunk = chunks.Take(10ms);
        if (!chunk) return chunks.IsDrained() ? -1 : 0;
        block.SetInterleaved(chunk->data(), chunk->size() * sizeof(int16_t));
        return 1;
    }

private:
    static constexpr int64_t ChunkMs = 200;

    Channel<std::vector<int16_t>> chunks{10};
    CThread thread;
};

} // namespace

// The pacer is the last member, so Play finds all others constructed, and they outlive its thread.
RenderEngine::RenderEngine(RenderItems items, const DrawingLibraries& libraries, int64_t startMs, CSize size,
                           std::function<void()> onNews, LayerReader::Sources sources, OpenDevice openDevice)
    : items(std::move(items)), libraries(libraries), startMs(startMs), onNews(std::move(onNews)),
      sources(std::move(sources)), openDevice(std::move(openDevice)), orders{size},
      pacer([this](std::stop_token) { Play(); })
{
}

// The frame and the faults are handed over once, while the time, the content and `ended` stay for
// the next call.
RenderEngine::News RenderEngine::TakeNews()
{
    const std::lock_guard held(lock);
    CStringArray told = faults.TakeNew();
    told.insert(told.end(), news.faults.begin(), news.faults.end());
    news.faults.clear();
    return {std::exchange(news.frame, nullptr), news.ms, news.content, news.ended, std::move(told)};
}

template<class Change>
void RenderEngine::Order(const Change& change)
{
    // Changing the orders under the lock ensures that AwaitOrders can't miss the notice between
    // its check and its wait.
    const std::lock_guard held(lock);
    change();
    ordered.notify_one();
}

void RenderEngine::SetPaused(bool paused)
{
    Order([&] { orders.paused = paused; });
}

void RenderEngine::Resize(CSize size)
{
    Order([&] { orders.size = size; });
}

void RenderEngine::SetContent(std::shared_ptr<const ProjectContent> content)
{
    Order([&] { orders.content = std::move(content); });
}

void RenderEngine::Stop()
{
    Order([&] { orders.stopped = true; });
}

// Returns at once if the orders already differ from `known`, otherwise after the timeout at the
// latest. Several changes may arrive as one, and a pause that is undone in time isn't noticed.
RenderEngine::Orders RenderEngine::AwaitOrders(const Orders& known, std::chrono::milliseconds timeout)
{
    std::unique_lock held(lock);
    ordered.wait_for(held, timeout, [&] { return orders != known; });
    return orders;
}

void RenderEngine::Play()
{
    const Sequence& sequence = items.content->sequence;
    const PcmFormat format = SoundFormatOf(sequence);
    const FramePipeline::Plan plan{FrameClock::OfRate(sequence.FrameRate()), startMs,
                                   AwaitOrders({}, 0ms).size,
                                   [](SharedPicture frame) {
                                       frame->Pixels(); // converted here, not on the displaying thread
                                       return frame;
                                   },
                                   true};
    SoundAhead sound(items, startMs, format, faults);

    WaveOutput output;
    output.openDevice = openDevice;
    if (!HasClips(sequence, TrackType::Audio)) output.openDevice = [](const PcmFormat&) { return nullptr; };
    output.refillCallback = [&sound](AudioBlock& block) { return sound.FillStreamBlock(block); };
    // Opening the device takes as long as the first picture.
    CThread opener([&](std::stop_token) { output.OpenOutput(format); });
    FramePipeline frames(items.content, libraries, plan, faults, std::move(sources));
    opener.Join();
    // Keeps the clock at the start until Pace has waited for the first frame and resumes the
    // output.
    output.Pause();
    output.StartStream();

    timeBeginPeriod(1); // without this, waits are rounded up to 16 ms
    Pace(frames, output);
    timeEndPeriod(1);
}

void RenderEngine::Pace(FramePipeline& frames, WaveOutput& output)
{
    constexpr auto pollInterval = 10ms, longestWaitForFirstFrame = 300ms;
    std::optional<ComposedFrame> next = frames.Take(longestWaitForFirstFrame);
    // Matches the output that Play has paused, so the first orders without a pause resume it.
    Orders known{.paused = true};
    std::optional<StayAwake> awake; // while it plays
    const bool hasSound = HasClips(items.content->sequence, TrackType::Audio);
    bool isLost = false;
    for (auto timeout = 0ms;;) {
        const Orders now = AwaitOrders(known, timeout);
        if (now.stopped) return;
        if (now.paused != known.paused) {
            now.paused ? output.Pause() : output.Resume();
            now.paused ? awake.reset() : void(awake.emplace(StayAwake::Pictures));
        }
        frames.Resize(now.size);
        if (now.content != known.content) {
            frames.SetContent(now.content);
            // This frame has already left the pipeline, so SetContent alone would leave it with
            // the old content.
            if (next) frames.Update(*next);
        }
        known = now;
        // While paused, only new orders need attention. During playback, the branches below choose
        // a longer wait where there is nothing to do yet.
        timeout = now.paused ? 1000ms : 0ms;
        if (now.paused) continue;

        if (!next) next = frames.Take(pollInterval);
        const double heard = double(startMs) + output.PlayedMilliseconds();
        lacksDevice = hasSound && output.IsSilent();
        // `isLost` stays set, so the loss is reported once.
        if (!isLost && (isLost = output.IsOutputLost())) ReportLostOutput();
        frames.SkipTo(int64_t(heard));
        // Once the output has finished, the remaining frames no longer wait for their time.
        if (next && (next->ms <= heard || output.IsFinished())) {
            Publish(&*next);
            next.reset();
        } else if (next) {
            // With a frame at 1040 and 1033.4 heard, waits 7 ms. Rounding down would turn the last
            // fraction of a millisecond into a busy loop.
            timeout = std::min(pollInterval, std::chrono::milliseconds(int64_t(std::ceil(next->ms - heard))));
        } else if (frames.IsAtEnd()) {
            // The last frames may be out before the sound ends, so the end is announced only after
            // both.
            if (output.IsFinished()) return Publish(nullptr);
            timeout = pollInterval;
        }
    }
}

// The message is sent with the next frame.
void RenderEngine::ReportLostOutput()
{
    const std::lock_guard held(lock);
    news.faults.emplace_back("The sound device is gone. Pause and play to look for another one.");
}

// Null means that the project has ended.
void RenderEngine::Publish(const ComposedFrame* frame)
{
    {
        // A frame that hasn't been taken yet is replaced, so a slow receiver gets only the latest.
        const std::lock_guard held(lock);
        if (frame) {
            news.frame = frame->picture->Pixels();
            news.ms = frame->ms;
            news.content = frame->content;
        }
        news.ended = !frame;
    }
    // Called without the lock, because the receiver may call TakeNews right here, which locks it
    // again.
    onNews();
}
