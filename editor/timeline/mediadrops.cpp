#include "editor/timeline/mediadrops.h"

#include "editor/project/mediaimport.h"

void MediaDrops::Add(MediaDrop drop)
{
    waiting.push_back(std::move(drop));
    if (!busy) StartNext();
}

void MediaDrops::Cancel()
{
    waiting.clear();
    cancelled = true;
    worker.RequestStop();
}

void MediaDrops::StartNext()
{
    busy = !waiting.empty();
    if (!busy) return;
    cancelled = false;
    worker = CThread([this, drop = waiting.front()](std::stop_token stop) mutable {
        drop.items = BuildItemsFromMedia(drop.path, stop);
        window.Post([this, drop] { Finish(drop); });
    });
    waiting.pop_front();
}

void MediaDrops::Finish(MediaDrop drop)
{
    if (!cancelled) place(std::move(drop));
    StartNext();
}
