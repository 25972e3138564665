// The pictures of the clip box. A worker makes them, one after the other; all else is for the window's
// thread.
#pragma once

#include <map>

#include "common/drawing/images.h"
#include "common/system/jobqueue.h"

class ClipThumbnails
{
public:
    // Called on the window's thread after each picture.
    using OnPicture = std::function<void(const CString& path)>;
    ClipThumbnails(CWnd& window, OnPicture onPicture);

    // Makes those that are missing and forgets all others.
    void Want(const CStringArray& paths);
    // Null until it is made, and for a file that gives none.
    Gdiplus::Image* Of(const CString& path) const;
    size_t Waiting() const { return waiting.size(); }

private:
    void MakeNext();
    void Take(const CString& path, std::shared_ptr<Gdiplus::Bitmap> picture);

    const OnPicture onPicture;
    const std::shared_ptr<Gdiplus::Bitmap> soundPicture;
    std::map<CString, std::shared_ptr<Gdiplus::Bitmap>> made;
    CStringArray waiting; // the one that is being made comes first, unless the list has changed
    JobQueue jobs;
};
