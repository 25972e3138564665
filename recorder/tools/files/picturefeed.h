// The pictures of a recording in their order, with their overlays. A thread of its own reads ahead, so that
// an encoder never waits for them.
#pragma once

#include <condition_variable>
#include <mutex>

#include "framework/thread.h"
#include "recfile/overlays/dibcanvas.h"

class RecordingReader;

class PictureFeed
{
public:
    // The reader is this object's while it lives.
    explicit PictureFeed(RecordingReader& reader);

    // It stays until the next call. Null behind the last one, and for one that cannot be read.
    const DibCanvas* Next();

private:
    static constexpr int Room = 3;

    void Read(RecordingReader& reader, std::stop_token stop);

    const DibCanvas canvases[Room]; // in turn
    std::mutex lock;
    std::condition_variable_any changed;
    int read = 0, taken = 0;
    bool hasEnded = false;
    CThread thread;
};
