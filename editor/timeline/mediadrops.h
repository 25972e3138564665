// The media files that wait to come onto the timeline. A worker looks into one after the other.
#pragma once

#include "common/system/jobqueue.h"
#include "editor/project/content/timelineitem.h"

struct MediaDrop
{
    CString path;
    int track = -1; // where the user was when it was dropped
    int64_t positionMs = 0;
    std::vector<TimelineItem> items;
};

class MediaDrops
{
public:
    // The function gets each drop with its items, in their order, on the window's thread. It may change the
    // project: a drop waits until no dialog is open.
    MediaDrops(CWnd& window, std::function<void(MediaDrop)> place)
        : window(window), place(std::move(place)), jobs(window)
    {
    }

    void Add(MediaDrop drop);
    // Drops what waits: it was meant for another project.
    void Cancel() { jobs.Cancel(); }
    bool IsBusy() const { return jobs.IsBusy(); }

private:
    void Finish(const MediaDrop& drop);

    CWnd& window;
    const std::function<void(MediaDrop)> place;
    JobQueue jobs;
};
