// Reads the pictures of a recording in their order, with their overlays. It reads ahead on its own thread, so
// that an encoder doesn't have to wait.
#pragma once

#include <condition_variable>
#include <mutex>

#include "framework/thread.h"
#include "recfile/overlays/dibcanvas.h"

class RecordingReader;

class PictureFeed
{
public:
    // Don't use the reader while this object exists.
    explicit PictureFeed(RecordingReader& reader);

    // Returns the next picture, which is valid until the next call. Returns null at the end and for an
    // unreadable one.
    const DibCanvas* Next();

private:
    static constexpr int Room = 3;

    void Read(RecordingReader& reader, std::stop_token stop);

    const DibCanvas canvases[Room]; // used in turn
    std::mutex lock;
    std::condition_variable_any changed;
    int read = 0, taken = 0;
    bool hasEnded = false;
    CThread thread;
};
