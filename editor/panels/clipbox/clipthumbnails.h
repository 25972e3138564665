// The thumbnails of the clip box. A worker thread makes them one by one. Call all functions on the window's
// thread.
#pragma once

#include <map>
#include <set>

#include "common/drawing/images.h"
#include "common/system/jobqueue.h"
#include "editor/effects/pixels/filestamp.h"

class ClipThumbnails
{
public:
    // Called on the window's thread after each picture.
    using OnPicture = std::function<void(const CString& path)>;
    ClipThumbnails(CWnd& window, OnPicture onPicture);

    // Makes the missing thumbnails of the visible files. Those of the other listed files that were visible
    // last are kept while there is room, and all others are removed. A file that wasn't there is looked for
    // again, because its drive may have been connected since. If a visible file was replaced, it gets a new
    // thumbnail.
    void Want(const CStringArray& visible, const CStringArray& listed);
    // Returns null until it has been made, and for a file without a picture.
    Gdiplus::Image* Of(const CString& path) const;
    size_t Waiting() const { return waiting.size(); }
    // Returns whether a visible file wasn't there.
    bool LacksFiles() const { return !missing.empty(); }

private:
    struct Thumbnail
    {
        std::shared_ptr<Gdiplus::Bitmap> picture;
        FileStamp file;
    };

    const CStringArray& Next() const { return waiting.empty() ? unchecked : waiting; }
    void MakeNext();
    void Take(const CString& path, Thumbnail thumbnail, bool isMissing);

    const OnPicture onPicture;
    const std::shared_ptr<Gdiplus::Bitmap> soundPicture;
    std::map<CString, Thumbnail> made;
    CStringArray shown; // the paths of the visible files, and before them those that were visible earlier
    std::set<CString> missing;
    CStringArray waiting;
    CStringArray unchecked; // visible files that may have been replaced since their thumbnail was made
    CString current;        // the one that is being made
    JobQueue jobs;
};
