#include "recorder/tools/files/picturefeed.h"

#include <algorithm>

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"

static DibCanvas CanvasFor(const RecordingReader& reader)
{
    return DibCanvas({reader.video.width, reader.video.height});
}

PictureFeed::PictureFeed(RecordingReader& reader)
    : canvases{CanvasFor(reader), CanvasFor(reader), CanvasFor(reader)},
      thread([this, &reader](std::stop_token stop) { Read(reader, stop); })
{
}

void PictureFeed::Read(RecordingReader& reader, std::stop_token stop)
{
    std::unique_lock guard(lock);
    // The picture that was returned last is still in use.
    while (changed.wait(guard, stop, [this] { return read - taken < Room - 1; })) {
        guard.unlock();
        const std::span<uint32_t> pixels = canvases[read % Room].Pixels();
        const DibCanvas* const picture = reader.Seek(read, true) ? reader.Compose() : nullptr;
        const bool isRead = picture && picture->Pixels().size() == pixels.size();
        if (isRead) std::ranges::copy(picture->Pixels(), pixels.begin());
        if (isRead && reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        guard.lock();
        if (!isRead) break;
        ++read;
        changed.notify_all();
    }
    hasEnded = true;
    changed.notify_all();
}

const DibCanvas* PictureFeed::Next()
{
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return taken < read || hasEnded; });
    if (taken == read) return nullptr;
    changed.notify_all();
    return &canvases[taken++ % Room];
}
