// The media files that are being added to the timeline. A worker thread reads them one by one.
#pragma once

#include "common/system/jobqueue.h"
#include "editor/project/content/projectcontent.h"

struct MediaDrop
{
    CString path;
    int track = -1; // the current track when the file was dropped
    int64_t positionMs = 0;
    std::shared_ptr<const ProjectContent> content; // of that time; since then, the track may have moved
    std::vector<TimelineItem> items;
    bool hasQuizzes = false;
    ULONGLONG droppedAt = 0; // GetTickCount64
};

class MediaDrops
{
public:
    // The function gets the drops in their order on the window's thread. It may change the project, so it is
    // called only while no dialog is open.
    MediaDrops(CWnd& window, std::function<void(MediaDrop)> place)
        : window(window), place(std::move(place)), jobs(window)
    {
    }

    // Ignores a file that is already being added at the same place. The user has probably clicked again
    // because its disk is slow.
    void Add(MediaDrop drop);
    // Drops all waiting files, because they belong to another project.
    void Cancel();
    // Drops the file that was added last. Returns false if none is waiting.
    bool CancelLast();
    bool IsBusy() const { return jobs.IsBusy(); }
    const std::vector<MediaDrop>& Waiting() const { return waiting; }

private:
    void Finish(const MediaDrop& drop);

    CWnd& window;
    const std::function<void(MediaDrop)> place;
    std::vector<MediaDrop> waiting; // without their items
    JobQueue jobs;
};
