// The pictures of items. Items hold none: they would be no values then.
#pragma once

#include <condition_variable>
#include <map>
#include <mutex>

#include "common/drawing/images.h"
#include "editor/project/content/sequence.h"
#include "framework/thread.h"

// What an item or a track shows at a time of the timeline, in the source's size and without any effect; null
// when there is nothing. Both open the source: call them on a worker.
ImagePtr GetItemFrameAt(const TimelineItem& item, int64_t ms);
ImagePtr GetTrackFrameAt(const Sequence& sequence, int track, int64_t ms);

// A small picture in the shape of its source: rows from the top, 0x00RRGGBB. Any thread may draw it.
struct Thumbnail
{
    // From the left top corner on, as much as the rectangle holds.
    void Draw(HDC dc, const CRect& rect) const;

    int width = 0, height = 0;
    std::vector<uint32_t> pixels;
};

// The first pictures of items, made by a worker when they are first asked for.
class ItemThumbnails
{
public:
    // The worker calls the function whenever another one is ready.
    explicit ItemThumbnails(std::function<void()> ready);

    // Null until it is ready; an empty one when the source gives no picture.
    std::shared_ptr<const Thumbnail> Get(const TimelineItem& item, int height);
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
    std::map<Key, std::shared_ptr<const Thumbnail>> known;
    std::vector<std::pair<Key, TimelineItem>> wanted;
    CThread worker;
};
