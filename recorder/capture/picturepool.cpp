/*
 * Lends out pictures and recognizes returned ones by their reference count.
 */
#include "recorder/capture/picturepool.h"

#include <algorithm>

SharedCanvas PicturePool::Take()
{
    for (const SharedCanvas& picture : pictures)
        if (picture.use_count() == 1) return picture;
    constexpr size_t Memory = 100 << 20;
    // For example, 1920 x 1080 pixels take 8,294,400 bytes, which allows 12 pictures.
    if (pictures.size() >= std::clamp<size_t>(Memory / (size_t(size.cx) * size.cy * 4), 3, 16))
        return nullptr;
    const auto picture = std::make_shared<DibCanvas>(size);
    return picture->Pixels().empty() ? nullptr : pictures.emplace_back(picture);
}
