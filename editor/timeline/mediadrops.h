// The media files that wait to come onto the timeline. A worker looks into one after the other.
#pragma once

#include <deque>

#include "editor/project/content/timelineitem.h"
#include "framework/thread.h"
#include "framework/wnd.h"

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
    MediaDrops(CWnd& window, std::function<void(MediaDrop)> place) : window(window), place(std::move(place))
    {
    }

    void Add(MediaDrop drop);
    // They were meant for another project.
    void Cancel();
    bool IsBusy() const { return busy; }

private:
    void StartNext();
    void Finish(MediaDrop drop);

    CWnd& window;
    const std::function<void(MediaDrop)> place;
    std::deque<MediaDrop> waiting;
    bool busy = false, cancelled = false;
    CThread worker;
};
