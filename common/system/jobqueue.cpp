#include "common/system/jobqueue.h"

#include <utility>

void JobQueue::Add(Job job)
{
    waiting.push_back(std::move(job));
    if (!busy) StartNext();
}

void JobQueue::AddFirst(Job job)
{
    waiting.push_front(std::move(job));
    if (!busy) StartNext();
}

void JobQueue::Cancel()
{
    waiting.clear();
    worker.Release();
    busy = false;
}

void JobQueue::StartNext()
{
    busy = !waiting.empty();
    if (!busy) return;
    const Job job = std::move(waiting.front());
    waiting.pop_front();
    worker.Release();
    worker = CThread([this, job, post = window.Poster()](std::stop_token stop) {
        post([this, stop, finish = job(stop)] {
            if (!stop.stop_requested()) finish();
            if (!stop.stop_requested()) StartNext(); // `finish` may have cancelled or destroyed the queue
        });
    });
}
