// The pictures of the clip box. A worker makes them, one after the other; all else is for the window's
// thread.
#pragma once

#include <deque>
#include <map>

#include "common/drawing/images.h"
#include "framework/thread.h"
#include "framework/wnd.h"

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
    void StartNext();
    void Take(const CString& path, std::shared_ptr<Gdiplus::Bitmap> picture);

    CWnd& window;
    const OnPicture onPicture;
    const std::shared_ptr<Gdiplus::Bitmap> soundPicture;
    std::map<CString, std::shared_ptr<Gdiplus::Bitmap>> made;
    std::deque<CString> waiting;
    CThread worker; // has a handle until its picture was taken
};
