// An open film, recording or picture file. One thread uses it at a time.
#pragma once

#include "editor/project/content/timelineitem.h"
#include "editor/render/frames/picture.h"
#include "recfile/overlays/cursoreffect.h"

// How the cursor, the keys and the caption of a recording are drawn.
struct CursorLook
{
    bool shown = true;
    const CursorEffectItem* effect = nullptr; // null: the recording's own
};

class ClipPictures
{
public:
    // Never null: a file that cannot be read gives no pictures.
    static std::unique_ptr<ClipPictures> Open(const TimelineItem& item);
    virtual ~ClipPictures() = default;

    struct Shown
    {
        SharedPicture picture; // may be null
        bool damaged = false;
    };
    // Microseconds of the source. Behind its end the last picture stays.
    virtual Shown At(int64_t time, const CursorLook& cursor) = 0;
};
