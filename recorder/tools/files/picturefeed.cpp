#include "recorder/tools/files/picturefeed.h"

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"

PictureFeed::PictureFeed(RecordingReader& reader, const FilmWriter& film)
    : thread([this, &reader, &film](std::stop_token stop) { Read(reader, film, stop); })
{
}

void PictureFeed::Read(RecordingReader& reader, const FilmWriter& film, std::stop_token stop)
{
    constexpr size_t most = 4;
    std::unique_lock guard(lock);
    for (int frame = 0; changed.wait(guard, stop, [this] { return waiting.size() < most; }); ++frame) {
        guard.unlock();
        const DibCanvas* const picture = reader.Seek(frame, true) ? reader.Compose() : nullptr;
        FramePtr converted = picture && !picture->Pixels().empty() ? film.Convert(*picture) : nullptr;
        if (converted && reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        guard.lock();
        if (!converted) break;
        waiting.push_back(std::move(converted));
        changed.notify_all();
    }
    hasEnded = true;
    changed.notify_all();
}

FramePtr PictureFeed::Next()
{
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return !waiting.empty() || hasEnded; });
    if (waiting.empty()) return nullptr;
    FramePtr next = std::move(waiting.front());
    waiting.pop_front();
    changed.notify_all();
    return next;
}
