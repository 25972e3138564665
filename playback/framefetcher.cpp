/*
 * Fetch drops a repeated request and gives others to the job, whose thread runs Draw. Draw picks a
 * free canvas, decodes into it and hands it over; if drawing fails, nothing is delivered.
 */
#include "playback/framefetcher.h"

#include <algorithm>

FrameFetcher::FrameFetcher(std::unique_ptr<RecordingReader> reader, std::function<void(Picture)> deliver)
    : reader(std::move(reader)), deliver(std::move(deliver))
{
}

void FrameFetcher::Fetch(int frame, CSize size)
{
    const std::pair request(frame, size);
    if (std::exchange(asked, request) != request) job.Run([=, this] { Draw(frame, size); });
}

void FrameFetcher::Draw(int frame, CSize size)
{
    // Allocating memory takes longer than drawing, so canvases are reused when nobody holds them.
    std::erase_if(canvases, [&](const auto& canvas) { return canvas->Size() != size; });
    // A count of 1 means that only this list still holds the canvas.
    auto free = std::ranges::find_if(canvases, [](const auto& canvas) { return canvas.use_count() == 1; });
    if (free == canvases.end()) free = canvases.insert(free, std::make_shared<DibCanvas>(size));
    reader->Seek(frame, true);
    if (!reader->DrawFrame(**free, CRect({}, size))) return;
    // GDI collects drawing calls per thread, so they must be finished before another thread reads
    // the pixels.
    GdiFlush();
    deliver({frame, *free, reader->ShowedDamagedFrame(), reader->HasLostFile()});
}
