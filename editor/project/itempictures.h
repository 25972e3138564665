// Reads the pictures of items. Thumbnails are cached here, so that items stay cheap to copy and compare.
#pragma once

#include <condition_variable>
#include <map>
#include <mutex>

#include "common/drawing/images.h"
#include "common/drawing/pixelpicture.h"
#include "editor/project/content/timelineitem.h"
#include "framework/thread.h"

// Returns the picture of an item at a time, in the size of the source and without effects, or null if there
// is none. Call it on a worker thread, because it opens the source.
ImagePtr GetItemFrameAt(const TimelineItem& item, int64_t ms);

// Draws the picture without scaling, and clips it to the rectangle.
void DrawThumbnail(HDC dc, const CRect& rect, const PixelPicture& picture);

// Makes a thumbnail of the start of each item on a worker thread when it is needed for the first time.
class ItemThumbnails
{
public:
    // The function is called on the worker thread after each thumbnail.
    explicit ItemThumbnails(std::function<void()> ready);

    // Returns null until it is ready, and an empty picture if the source has none. Such a source is read
    // again after a few seconds, when its thumbnail is next needed.
    std::shared_ptr<const PixelPicture> Get(const TimelineItem& item, int height);
    // Drops the requests that have not begun. Call it before the window is painted again, which repeats those
    // of the clips that are still visible.
    void ForgetRequests();

private:
    struct Key
    {
        CString path;
        int64_t bytes; // this and the next one identify the file, which may be replaced
        uint32_t sample;
        int stream;
        bool isMirrored; // Older clips show the same film unmirrored.
        int64_t ms;
        int height;
        auto operator<=>(const Key&) const = default;
    };
    struct Thumbnail
    {
        std::shared_ptr<const PixelPicture> picture;
        ULONGLONG retryAt = 0; // if the picture is empty
    };
    void Work(std::stop_token stop);

    const std::function<void()> ready;
    std::mutex lock;
    std::condition_variable_any asked;
    std::map<Key, Thumbnail> known;
    std::vector<std::pair<Key, TimelineItem>> wanted;
    CThread worker;
};
