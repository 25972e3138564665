#include "media/engine/input/frameaccess.h"

#include <algorithm>

#include "media/engine/input/framerepair.h"

static constexpr int64_t second = AV_TIME_BASE;

// The decoder of a huge film needs about a gigabyte, so only the last one that was used stays open.
static std::mutex hugeLock;
static FrameAccess* lastHuge = nullptr; // protected by the lock

// Hold the result while you use the decoder. It is empty for films of a usual size.
std::unique_lock<std::mutex> FrameAccess::UseAlone()
{
    const int stream = input.BestStream(AVMEDIA_TYPE_VIDEO);
    if (stream < 0 || !FrameReducer::IsHuge(*input.File().streams[stream])) return {};
    std::unique_lock held(hugeLock);
    if (lastHuge && lastHuge != this) lastHuge->input.CloseDecoder(); // its last picture may be in use
    lastHuge = this;
    return held;
}

void FrameAccess::Picture::Clear()
{
    if (frame) av_frame_unref(frame.get());
    time = AV_NOPTS_VALUE;
}

int FrameAccess::OpenInput(const CString& path, std::stop_token stop)
{
    CloseInput();
    const int result = input.Open(path, std::move(stop));
    if (result < 0) return result;
    current.frame = NewFrame();
    next.frame = NewFrame();
    return 0;
}

void FrameAccess::CloseInput()
{
    const std::lock_guard held(hugeLock);
    if (lastHuge == this) lastHuge = nullptr;
    current.Clear();
    next.Clear();
    currentIsDue = false;
    lastTime = AV_NOPTS_VALUE;
    turner = {};
    input.Close();
}

int FrameAccess::ReadDecodedFrame(int stream, const AVFrame*& frame)
{
    frame = nullptr;
    const auto alone = UseAlone();
    if (!input.HasStream(stream, AVMEDIA_TYPE_VIDEO)) return AVERROR_STREAM_NOT_FOUND;
    if (const int result = ChooseStream(stream); result < 0) return result;
    if (!currentIsDue) {
        if (const int result = PeekNext(); result < 0) return result;
        TakeNext();
    }
    currentIsDue = false;
    return turner.Turn(TurningFilters(input.Stream(), mirrors), *current.frame, frame);
}

void FrameAccess::Rest()
{
    const auto alone = UseAlone();
    if (!input.HasDecoder()) return;
    av_frame_unref(current.frame.get()); // only its time is needed, to continue from there
    next.Clear();
    turner = {};
    input.CloseDecoder();
}

int FrameAccess::ChooseStream(int index)
{
    const bool isSame = index == input.ChosenStream();
    if (isSame && input.HasDecoder()) return 0;
    // At the sought time, another stream may already show a later picture.
    const int64_t time = currentIsDue ? soughtTime : current.time;
    const bool wasDue = currentIsDue;
    int result = input.ChooseStream(index);
    if (result < 0) return result;
    current.Clear();
    next.Clear();
    currentIsDue = false;
    lastTime = AV_NOPTS_VALUE;
    turner = {};
    if (time == AV_NOPTS_VALUE) return 0;
    result = Seek(time);
    if (isSame) currentIsDue = wasDue;
    return result;
}

// Some containers have rounded times or none. For a constant frame rate, times are calculated.
int64_t FrameAccess::TimeOf(const AVFrame& frame) const
{
    const AVStream& stream = input.Stream();
    const AVRational rate = stream.avg_frame_rate.num > 0 ? stream.avg_frame_rate : AVRational{25, 1};
    const auto evenTime = [rate](int64_t close, int steps) {
        const int64_t number = av_rescale(close, rate.num, second * rate.den) + steps;
        return av_rescale(number * second, rate.den, rate.num);
    };
    if (frame.best_effort_timestamp == AV_NOPTS_VALUE)
        // After a seek, only the last picture of a film can lack a time.
        return lastTime != AV_NOPTS_VALUE ? evenTime(lastTime, 1) : input.IsAtStart() ? 0 : INT64_MAX;
    const auto fromStart = [&](int64_t time) {
        return av_rescale_q(time, stream.time_base, AV_TIME_BASE_Q) - input.Start();
    };
    const int64_t time = fromStart(frame.best_effort_timestamp);
    const int64_t first = stream.start_time == AV_NOPTS_VALUE ? 0 : fromStart(stream.start_time);
    const int64_t even = first + evenTime(time - first, 0);
    return std::abs(even - time) <= 1000 ? even : time;
}

// Decodes the next picture, unless it is already decoded.
int FrameAccess::PeekNext()
{
    if (next.IsThere()) return 0;
    const int result = input.ReadFrame(*next.frame);
    if (result < 0) return result;
    next.time = TimeOf(*next.frame);
    lastTime = next.time;
    IgnoreUnusedAlpha(*next.frame);
    const int cleaned = RemoveCombs(*next.frame);
    const int reduced = cleaned < 0 ? cleaned : reducer.Reduce(*next.frame);
    return reduced < 0 ? reduced : KeepShapeOfFilm(input.Stream(), *next.frame);
}

void FrameAccess::TakeNext()
{
    std::swap(current, next);
    next.Clear();
}

int64_t FrameAccess::StreamTime(int64_t time) const
{
    return av_rescale_q(time + input.Start(), AV_TIME_BASE_Q, input.Stream().time_base);
}

// Returns whether decoding up to the time is faster than starting from a key frame.
bool FrameAccess::IsNearAhead(int64_t time) const
{
    const Picture& here = current.IsThere() ? current : next;
    if (!here.IsThere()) return false;
    if (time < here.time) return !current.IsThere() && input.IsAtStart();
    if (!next.IsThere() || time < next.time) return true; // the current picture is still shown
    AVStream* stream = input.File().streams[input.ChosenStream()];
    // Some files list their key frames only after they have been read.
    const bool isKnown = av_index_search_timestamp(stream, StreamTime(time), AVSEEK_FLAG_ANY) >= 0;
    if (!isKnown && time > here.time + 10 * second) return false;
    const int key = av_index_search_timestamp(stream, StreamTime(time), AVSEEK_FLAG_BACKWARD);
    const AVIndexEntry* entry = key < 0 ? nullptr : avformat_index_get_entry(stream, key);
    return !entry || entry->timestamp <= StreamTime(std::max(here.time, next.time)) ||
           input.HasRead(entry->timestamp);
}

// Some files have wrong key frame positions, and the first pictures after a key frame may belong before it.
// So this goes back until the first picture is not later than the time.
int FrameAccess::StartBefore(int64_t time)
{
    for (int64_t back = 0;; back = std::max(2 * second, back * 4)) {
        current.Clear();
        next.Clear();
        lastTime = AV_NOPTS_VALUE;
        int result = input.SeekBefore(StreamTime(time - back));
        if (result < 0) return result;
        result = PeekNext();
        if (input.IsAtStart() || (result >= 0 && next.time <= time)) return result;
    }
}

int FrameAccess::SeekDecode(int64_t time)
{
    const auto alone = UseAlone();
    return Seek(time);
}

int FrameAccess::Seek(int64_t time)
{
    if (!input.IsOpen()) return AVERROR_STREAM_NOT_FOUND;
    if (!input.HasDecoder()) {
        const int chosen = input.ChosenStream();
        const int stream = chosen < 0 ? input.BestStream(AVMEDIA_TYPE_VIDEO) : chosen;
        if (const int result = input.ChooseStream(stream); result < 0) return result;
        current.Clear();
        next.Clear();
    }
    soughtTime = time;
    // Times are in whole milliseconds, so this includes pictures that start within the requested one.
    time += 999;
    int result = PeekNext();
    if (!IsNearAhead(time)) result = StartBefore(time);
    while (result >= 0 && next.time <= time) {
        TakeNext();
        result = PeekNext();
    }
    if (!current.IsThere()) {
        if (result < 0) return result;
        TakeNext();
    }
    currentIsDue = true;
    return 0;
}

std::pair<int64_t, int64_t> FrameAccess::MeasurePictures(int64_t fileEnd)
{
    if (SeekDecode(0) < 0) return {};
    const int64_t start = current.time;
    if (SeekDecode(fileEnd) < 0) return {start, fileEnd};
    const AVStream& stream = input.Stream();
    const AVRational rate = stream.avg_frame_rate;
    int64_t duration = av_rescale_q(current.frame->pkt_duration, stream.time_base, AV_TIME_BASE_Q);
    if (duration <= 0 && rate.num > 0) duration = av_rescale(second, rate.den, rate.num);
    return {start, current.time + std::max<int64_t>(duration, 0)};
}
