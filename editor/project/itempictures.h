// The pictures of items. Thumbnails are kept here, so that items stay cheap to copy and compare.
#pragma once

#include <condition_variable>
#include <map>
#include <mutex>

#include "common/drawing/images.h"
#include "common/drawing/pixelpicture.h"
#include "editor/project/content/sequence.h"
#include "framework/thread.h"

// What an item or a track shows at a time of the timeline, in the source's size and without any effect; null
// when there is nothing. Both open the source: call them on a worker.
ImagePtr GetItemFrameAt(const TimelineItem& item, int64_t ms);
ImagePtr GetTrackFrameAt(const Sequence& sequence, int track, int64_t ms);

// Draws the picture from its top left corner on, as much of it as the rectangle holds.
void DrawThumbnail(HDC dc, const CRect& rect, const PixelPicture& picture);

// The first pictures of items, made by a worker when they are first asked for.
class ItemThumbnails
{
public:
    // The worker calls the function whenever another one is ready.
    explicit ItemThumbnails(std::function<void()> ready);

    // Null until it is ready; an empty one when the source gives no picture.
    std::shared_ptr<const PixelPicture> Get(const TimelineItem& item, int height);
    void Clear();

private:
    struct Key
    {
        CString path;
        int stream;
        int64_t ms;
        int height;
        auto operator<=>(const Key&) const = default;
    };
    void Work(std::stop_token stop);

    const std::function<void()> ready;
    std::mutex lock;
    std::condition_variable_any asked;
    std::map<Key, std::shared_ptr<const PixelPicture>> known;
    std::vector<std::pair<Key, TimelineItem>> wanted;
    CThread worker;
};
