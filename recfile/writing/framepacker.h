// Packs frames on several cores and hands them on in the order in which they came. One thread adds them.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>

#include "framework/thread.h"
#include "recfile/stored/framecodec.h"

struct PackedFrame
{
    int key = -1;
    CString data; // empty for an unchanged frame
    FrameMarks marks;
};

class FramePacker
{
public:
    // It is called by one thread at a time, with null for a frame that could not be packed.
    explicit FramePacker(std::function<void(const PackedFrame*)> take);

    // Waits while too many are in hand.
    void Add(PlainFrame frame, const FrameMarks& marks);
    void Add(PackedFrame frame);
    // Until all are handed on.
    void Wait();
    // What the records of those in hand can take at most.
    int64_t MostBytesInHand() const;

private:
    struct Job
    {
        PackedFrame frame;
        std::shared_ptr<const CString> plain; // until a thread takes it
        int64_t mostBytes = 0;
        bool isDone = false, failed = false;
    };

    void Add(Job job);
    void Work(std::stop_token stop);
    void HandOn();

    std::function<void(const PackedFrame*)> take;
    mutable std::mutex lock;
    std::condition_variable_any hasWork, hasRoom;
    std::deque<Job> jobs;
    std::vector<CThread> threads;
};
