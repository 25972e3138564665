// An open film, recording or picture file. Use it on one thread at a time.
#pragma once

#include <stop_token>

#include "editor/project/content/timelineitem.h"
#include "editor/render/frames/picture.h"
#include "framework/memoryshare.h"
#include "recfile/overlays/cursoreffect.h"

// How the cursor of a recording is drawn. Its keys and its caption are always visible.
struct CursorLook
{
    bool shown = true;
    const CursorEffectItem* effect = nullptr; // null: that of the recording
};

// Returns the number of the frame that a recording shows at a time in microseconds. It may be beyond its end.
int RecordedFrameAt(int64_t time, double frameRate);

class ClipPictures
{
public:
    // Never returns null. A file that can't be read has no pictures. When the token is stopped, waiting calls
    // return.
    static std::unique_ptr<ClipPictures> Open(const TimelineItem& item, std::stop_token stop = {});
    virtual ~ClipPictures() = default;

    struct Shown
    {
        SharedPicture picture; // may be null
        bool damaged = false;
        // If the source had to be opened and is large. Keep it until you have decided whether the source
        // rests, because meanwhile no other large one is opened.
        std::shared_ptr<const MemoryShare> memory;
        bool isIncomplete = false; // A part of it could not be decoded.
    };
    // The time is in microseconds of the source. After its end, the last picture is returned.
    virtual Shown At(int64_t time, const CursorLook& cursor) = 0;

    // Returns whether another thread can continue with this object. If it has device contexts, it can't,
    // because Windows deletes them when the thread that has created them ends.
    virtual bool CanChangeThread() const { return true; }
    // Sets the token of the next thread.
    virtual void ReplaceStop(std::stop_token) {}

    // Returns approximately how much memory it keeps between these calls, in bytes.
    virtual int64_t KeptBytes() const = 0;
    // Releases most of it. The next picture of a film takes longer, and that of a file has at most this many
    // pixels.
    virtual void Rest(int64_t mostPixels) = 0;
    virtual bool IsFilm() const { return true; }
};
