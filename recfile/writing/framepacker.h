// Compresses frames on several cores and passes them on in their original order. Add them on one thread.
#pragma once

#include <atomic>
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
    // The size is that of the pictures. The function is called on one thread at a time. It gets null if a
    // frame could not be compressed.
    FramePacker(int width, int height, std::function<void(const PackedFrame*)> take);

    // Waits while too many frames are in progress.
    void Add(PlainFrame frame, const FrameMarks& marks);
    void Add(PackedFrame frame);
    // Waits until all frames have been passed on.
    void Wait();
    // Returns the maximum size of the frames in progress.
    int64_t MostBytesInHand() const;

    // Allows the pictures of a film to lose a little quality.
    std::atomic<bool> packsFilm = false;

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

    const int width, height;
    std::function<void(const PackedFrame*)> take;
    mutable std::mutex lock;
    std::condition_variable_any hasWork, hasRoom;
    std::deque<Job> jobs;
    std::vector<CThread> threads;
};
