#include "spare/media/mediathumbnail.h"

ImagePtr MakeMediaThumbnail(const CString& path, int stream, int64_t milliseconds)
{
    return ResizeImage(GrabFrameAt(path, nullptr, stream, milliseconds).get(), 60, 60);
}
