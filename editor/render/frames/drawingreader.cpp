/*
 * Looks a picture up without the lock first, and only retries one that failed while holding it.
 */
#include "editor/render/frames/drawingreader.h"

#include "editor/effects/pixels/picturefiles.h"

SharedImage DrawingReader::Read(const CString& path)
{
    SharedImage picture = CachedPictureForFrame(path);
    if (picture || path.empty()) return picture;
    {
        const std::lock_guard held(lock);
        reopenings[path].Try(faults, path, stop, [&] { return (picture = CachedPicture(path)) != nullptr; });
    }
    // A stopped attempt says nothing about the file, so it isn't reported.
    if (!picture && !stop.stop_requested()) faults.Report(path);
    return picture;
}
