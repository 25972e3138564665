// The thumbnails of the clip box. A worker thread makes them one by one. Call all functions on the window's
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

    // Makes the missing thumbnails of the visible files. Those of the other listed files are kept if there is
    // room, and all others are removed.
    void Want(const CStringArray& visible, const CStringArray& listed);
    // Returns null until it has been made, and for a file without a picture.
    Gdiplus::Image* Of(const CString& path) const;
    size_t Waiting() const { return waiting.size(); }

private:
    void MakeNext();
    void Take(const CString& path, std::shared_ptr<Gdiplus::Bitmap> picture);

    const OnPicture onPicture;
    const std::shared_ptr<Gdiplus::Bitmap> soundPicture;
    std::map<CString, std::shared_ptr<Gdiplus::Bitmap>> made;
    CStringArray waiting;
    CString current; // the one that is being made
    JobQueue jobs;
};
