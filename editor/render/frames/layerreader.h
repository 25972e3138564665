// Reads the pictures of the video tracks at a given time. The last sources stay open, so that a clip can
// continue where the previous one was cut. Use it on one thread at a time.
#pragma once

#include <list>

#include "editor/effects/pixels/filestamp.h"
#include "editor/project/content/projectcontent.h"
#include "editor/render/frames/clippictures.h"
#include "editor/render/frames/drawingreader.h"

// The pictures of a track. The indexes are those of the content.
struct Layer
{
    int track = 0, item = 0;
    SharedPicture picture;
    SharedPicture following; // during a transition that leads to another clip: its first picture
    // The still pictures that lie above `following` when its clip begins. They may hide a part of
    // `following`, so the transition shows and moves them together with it.
    std::vector<Layer> aboveFollowing;
};

class LayerReader
{
    struct OpenSource;

public:
    using Sources = std::list<OpenSource>; // starts with the last one that was used

    // When the token is stopped, Read returns soon, and what it returns is useless. With the sources of
    // another reader, it continues where that one was. Files that are replaced later are noticed after
    // ForgetFileStamps.
    explicit LayerReader(SourceFaults& faults, std::stop_token stop = {}, Sources continued = {});

    // Starts with the bottom track. The time is in microseconds of the timeline. Without `withCursor`,
    // recordings show their cursor only if the project has a cursor effect. Everything else is as in the
    // film, because the user looks at this picture to check what is hidden. Throws std::bad_alloc if there
    // isn't enough memory.
    std::vector<Layer> Read(const ProjectContent& content, int64_t time, bool withCursor);
    // Returns those that another thread can use, and keeps the others.
    Sources TakeSources();
    void Close() { sources.clear(); }

    DrawingReader drawings; // for what is drawn over these pictures

private:
    struct Identity
    {
        CString path;
        int stream;
        bool isMirrored; // Older clips show the same film unmirrored.
        FileStamp stamp;
        bool operator==(const Identity&) const = default;
    };
    struct OpenSource
    {
        Identity identity;
        std::unique_ptr<ClipPictures> source;
        int64_t time = 0;
        bool inUse = false; // for the current frame
        int64_t keptBytes = 0;
        SourceReopening reopening;
    };

    SharedPicture ReadItem(const ProjectContent& content, const TimelineItem& item, int64_t time,
                           bool withCursor);
    void ReadFollowing(Layer& layer, const ProjectContent& content, int64_t ms, bool withCursor);
    ClipPictures::Shown ReadPicture(OpenSource& open, const TimelineItem& item, int64_t sourceTime,
                                    const CursorLook& cursor) const;
    OpenSource& Find(const TimelineItem& item, int64_t sourceTime);
    SharedPicture SaveMemory(OpenSource& open, SharedPicture picture);

    SourceFaults& faults;
    const std::stop_token stop;
    Sources sources;
    int visibleClips = 0;
};
