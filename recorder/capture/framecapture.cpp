#include "recorder/capture/framecapture.h"

#include <cstring>

namespace {

// Limits the time until Stop and Continue take effect.
constexpr int64_t LongestWait = 10'000;

HANDLE MakeFineTimer()
{
    constexpr DWORD HighResolution = 2;
    const HANDLE timer = CreateWaitableTimerExW(nullptr, nullptr, HighResolution, TIMER_ALL_ACCESS);
    return timer ? timer : CreateWaitableTimerW(nullptr, FALSE, nullptr);
}

bool AreEqual(const DibCanvas& one, const DibCanvas& other)
{
    return std::memcmp(one.Pixels().data(), other.Pixels().data(), one.Pixels().size_bytes()) == 0;
}

} // namespace

FrameCapture::FrameCapture(const RecorderSettings& settings, PictureSource& source, SessionClock& clock,
                           CaptureQueues& queues)
    : settings(settings), source(source), clock(clock), queues(queues), pool(source.Area().Size()),
      input(settings), timeStamp(settings.timeStamp, source.Area().Size()), timer(MakeFineTimer())
{
}

bool FrameCapture::Begin()
{
    last = pool.Take();
    if (!last) return false;
    if (source.ShowsScreen()) input.Start(source.Shown());
    isAway = source.Grab(*last) != PictureSource::Grabbed;
    clock.Continue();
    if (settings.showTime) timeStamp.Draw(*last);
    Push(last);
    return true;
}

bool FrameCapture::Run(const std::atomic<bool>& stop)
{
    SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_ABOVE_NORMAL);
    bool hasSource = true;
    while (hasSource && !stop) {
        const int64_t now = clock.Now();
        if (now >= TimeOf(next + 1)) {
            ++missed;
            Push(nullptr);
        } else if (now >= TimeOf(next)) {
            hasSource = GrabFrame();
        } else if (framesAskedFor > 0) {
            --framesAskedFor;
            isAskedFor = true;
            clock.Advance(TimeOf(next) - TimeOf(next - 1));
        } else {
            if (!clock.IsRunning()) input.Forget();
            source.Watch();
            Wait(clock.IsRunning() ? TimeOf(next) - now : LongestWait);
        }
    }
    clock.Pause();
    while (TimeOf(next) <= clock.Now()) Push(nullptr);
    input.Stop();
    return hasSource;
}

void FrameCapture::Wait(int64_t microseconds) const
{
    const LARGE_INTEGER due{.QuadPart = -10 * std::min(microseconds, LongestWait)};
    SetWaitableTimer(timer, &due, 0, nullptr, nullptr, FALSE);
    WaitForSingleObject(timer, 100);
}

bool FrameCapture::GrabFrame()
{
    SharedCanvas picture = settings.recordVideo ? pool.Take() : nullptr;
    if (settings.recordVideo && !picture) ++missed;
    const PictureSource::Result result = picture           ? source.Grab(*picture)
                                         : source.IsGone() ? PictureSource::Gone
                                                           : PictureSource::Unavailable;
    if (result == PictureSource::Grabbed && settings.showTime) timeStamp.Draw(*picture);
    const bool isNew = result == PictureSource::Grabbed && !AreEqual(*picture, *last);
    if (isNew) last = picture;
    const bool wasAway = isAway;
    if (picture) isAway = result != PictureSource::Grabbed;
    // Also forgets the key with which the user has asked for the frame, or has brought the window back.
    if (std::exchange(isAskedFor, false) || wasAway || isAway) input.Forget();
    Push(isNew ? picture : nullptr);
    return result != PictureSource::Gone;
}

void FrameCapture::Push(SharedCanvas picture)
{
    queues.PushFrame({std::move(picture), isAway ? InputState() : input.Read(source.Shown(), TimeOf(next))});
    ++next;
    framesAway = isAway ? framesAway + 1 : 0;
    allFramesAway += isAway;
}
