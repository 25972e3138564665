// Reads what the video tracks show at a time. It keeps the sources that it used last open, so that a clip
// goes on where the one before it was cut. One thread uses it at a time.
#pragma once

#include <list>

#include "editor/project/content/projectcontent.h"
#include "editor/render/frames/clippictures.h"
#include "editor/render/sourcefaults.h"

// What one track shows. Its indexes are those of the content.
struct Layer
{
    int track = 0, item = 0;
    SharedPicture picture;
    SharedPicture following; // during a transition: the first one of the next clip, if there is one
};

class LayerReader
{
public:
    explicit LayerReader(SourceFaults& faults) : faults(faults) {}

    // From the bottom one up; microseconds of the timeline. Without `withCursor` recordings show their cursor
    // only under a cursor effect of the project.
    std::vector<Layer> Read(const ProjectContent& content, int64_t time, bool withCursor);
    void Close() { sources.clear(); }

private:
    struct Identity
    {
        CString path;
        int stream;
        uint64_t bytes, written; // another file of the same name is another source
        bool operator==(const Identity&) const = default;
    };
    struct OpenSource
    {
        Identity identity;
        std::unique_ptr<ClipPictures> source;
        int64_t time = 0;
        bool inUse = false; // for this frame
    };

    SharedPicture ReadItem(const TimelineItem& item, int64_t time, const CursorLook& cursor);
    OpenSource& Find(const TimelineItem& item, int64_t sourceTime);

    SourceFaults& faults;
    std::list<OpenSource> sources; // the one used last stands first
};
