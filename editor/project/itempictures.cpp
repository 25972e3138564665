/*
 * Reads single pictures from picture files, films and recordings, and caches shrunk ones for
 * painting. Get answers from `known` or leaves a request in `wanted`. Work takes the requests on
 * its own thread, reads the source without the lock, stores the result and calls `ready`, after
 * which Get finds it. An entry with a null picture stands for a request that is waiting or in
 * work, so repainting doesn't queue it twice.
 */
#include "editor/project/itempictures.h"

#include <cmath>

#include "editor/project/content/shownpictures.h"
#include "media/framegrabs.h"
#include "media/mediareader.h"
#include "recfile/recordingreader.h"

namespace {

constexpr size_t MostKnown = 2000;
// Wider sources are squeezed: 4000 x 1000 at a height of 50 becomes 100 wide, not 200.
constexpr double WidestShape = 2;
constexpr ULONGLONG RetryAfterMs = 5000;

// Returns the time in the source, in milliseconds, of the picture that the project shows at `ms`.
int64_t ShownSourceMs(const TimelineItem& item, int64_t ms)
{
    return ShownPictures(FrameClock(), item).SourceTime(ms * 1000) / 1000; // the same at every frame rate
}

// Averages the pixels, so that text doesn't turn into noise. The background is black.
PixelPicture Shrink(Gdiplus::Bitmap* image, int height)
{
    BitmapPixels source;
    if (!image || !CopyBitmapPixels(*image, PixelFormat32bppPARGB, source) || !source.height) return {};
    const double shape = std::min(double(source.width) / source.height, WidestShape);
    PixelPicture small{std::max(1, int(std::lround(height * shape))), height};
    // Gives the source pixels behind one target pixel. From 1080 rows to 50, row 0 covers 0 to 20
    // and row 1 covers 21 to 42. The range has at least one pixel, so a smaller source repeats its
    // pixels and the count below can't be 0.
    const auto range = [](int at, int count, int whole) {
        const int from = int(int64_t(at) * whole / count);
        return std::pair(from, std::max(from + 1, int(int64_t(at + 1) * whole / count)));
    };
    for (int y = 0; y < small.height; ++y) {
        const auto [top, bottom] = range(y, small.height, source.height);
        for (int x = 0; x < small.width; ++x) {
            const auto [left, right] = range(x, small.width, source.width);
            // The colours are already multiplied by their alpha, so adding them without looking at
            // it puts them on black.
            uint64_t sums[3]{};
            for (int row = top; row < bottom; ++row)
                for (int column = left; column < right; ++column)
                    for (int i = 0; i < 3; ++i)
                        sums[i] += uint8_t(source.bytes[size_t(row) * source.stride + column * 4 + i]);
            const uint64_t count = uint64_t(bottom - top) * (right - left);
            small.pixels.push_back(uint32_t(sums[0] / count | sums[1] / count << 8 | sums[2] / count << 16));
        }
    }
    return small;
}

} // namespace

ImagePtr GetItemFrameAt(const TimelineItem& item, int64_t ms)
{
    if (item.itemKind == ItemKind::Audio) return nullptr;
    if (item.itemKind == ItemKind::Picture) return LoadImageFromFile(item.sourcePath);
    const int64_t sourceMs = ShownSourceMs(item, ms);
    if (!item.fromRecording) {
        MediaReader film;
        film.SetMirroring(item.videoInfo.isMirrored);
        return film.Open(item.sourcePath) ? film.GetFrameAtTime(item.StreamIndex(), sourceMs) : nullptr;
    }
    std::shared_ptr<const MemoryShare> memory;
    RecordingReader reader;
    return reader.Open(item.sourcePath, {}, &memory) ? reader.GetFrameAtTime(item.StreamIndex(), sourceMs)
                                                     : nullptr;
}

void DrawThumbnail(HDC dc, const CRect& rect, const PixelPicture& picture)
{
    const int rows = std::min(picture.height, rect.Height());
    // The negative height means that the first row is the top one. It counts just the visible
    // rows, so a picture of 50 rows in a rectangle of 30 loses its lower 20.
    const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), picture.width, -rows, 1, 32}};
    SetDIBitsToDevice(dc, rect.left, rect.top, std::min(picture.width, rect.Width()), rows, 0, 0, 0, rows,
                      picture.pixels.data(), &format, DIB_RGB_COLORS);
}

ItemThumbnails::ItemThumbnails(std::function<void()> ready)
    : ready(std::move(ready)), worker([this](std::stop_token stop) { Work(stop); })
{
}

std::shared_ptr<const PixelPicture> ItemThumbnails::Get(const TimelineItem& item, int height)
{
    const Key key{item.sourcePath,
                  item.sourceMark.bytes,
                  item.sourceMark.sample,
                  item.StreamIndex(),
                  item.videoInfo.isMirrored != 0,
                  item.itemKind == ItemKind::Picture ? 0 : ShownSourceMs(item, item.startMs),
                  height};
    const std::lock_guard held(lock);
    if (const auto found = known.find(key); found != known.end()) {
        Thumbnail& thumbnail = found->second;
        // The drive with the source may have been connected since. Such sources often respond slowly, so the
        // others come first.
        if (thumbnail.picture && !thumbnail.picture->width && GetTickCount64() >= thumbnail.retryAt) {
            // Keeps repaints from queueing it again until Work sets a new time.
            thumbnail.retryAt = UINT64_MAX;
            wanted.emplace(wanted.begin(), key, item);
            asked.notify_one();
        }
        return thumbnail.picture;
    }
    // Entries with a null picture stay, as their requests are still under way.
    if (known.size() >= MostKnown)
        std::erase_if(known, [](auto& entry) { return entry.second.picture != nullptr; });
    known[key] = {};
    wanted.emplace_back(key, item);
    asked.notify_one();
    return nullptr;
}

void ItemThumbnails::ForgetRequests()
{
    const std::lock_guard held(lock);
    // Without this, Get would find the null pictures and not ask again. The request in work has
    // left the list and keeps its entry.
    for (const auto& [key, item] : wanted) known.erase(key);
    wanted.clear();
}

void ItemThumbnails::Work(std::stop_token stop)
{
    std::unique_lock held(lock);
    // The wait also returns true if the stop comes while requests are left, hence the second test.
    while (asked.wait(held, stop, [&] { return !wanted.empty(); }) && !stop.stop_requested()) {
        // Starts with the newest request, because the others may no longer be visible.
        const auto [key, item] = std::move(wanted.back());
        wanted.pop_back();
        held.unlock();
        // Times count from the start of the item. Past its end there is nothing, but 0 is tried
        // even for an item without length.
        const ImagePtr picture = FirstVisiblePicture([&item = item](int64_t ms) {
            return ms < item.lengthMs || ms == 0 ? GetItemFrameAt(item, item.startMs + ms) : nullptr;
        });
        auto made = std::make_shared<const PixelPicture>(Shrink(picture.get(), key.height));
        held.lock();
        known[key] = {std::move(made), GetTickCount64() + RetryAfterMs};
        // `ready` may call Get, which takes the same lock.
        held.unlock();
        ready();
        held.lock();
    }
}
