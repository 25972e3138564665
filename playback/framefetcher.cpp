#include "playback/framefetcher.h"

#include <algorithm>

FrameFetcher::FrameFetcher(std::unique_ptr<RecordingReader> reader, std::function<void(Picture)> deliver)
    : reader(std::move(reader)), deliver(std::move(deliver)),
      thread([this](std::stop_token stop) { Work(stop); })
{
}

void FrameFetcher::Fetch(int frame, CSize size)
{
    const std::lock_guard guard(lock);
    request = {frame, size};
    changed.notify_one();
}

void FrameFetcher::Work(std::stop_token stop)
{
    // Fresh memory for each picture would take longer than the picture: those that nobody holds serve again.
    std::vector<std::shared_ptr<DibCanvas>> canvases;
    for (Request done;;) {
        {
            std::unique_lock guard(lock);
            if (!changed.wait(guard, stop, [&] { return request != done; }) || stop.stop_requested()) return;
            done = request;
        }
        std::erase_if(canvases, [&](const auto& canvas) { return canvas->Size() != done.size; });
        auto free =
            std::ranges::find_if(canvases, [](const auto& canvas) { return canvas.use_count() == 1; });
        if (free == canvases.end()) free = canvases.insert(free, std::make_shared<DibCanvas>(done.size));
        reader->Seek(done.frame, true);
        if (!reader->DrawFrame(**free, CRect({}, done.size))) continue;
        GdiFlush();
        deliver({done.frame, *free});
    }
}
