// Encodes pictures on its own thread, while the caller continues. Without Finish, the film is
// deleted.
#pragma once

#include "common/system/channel.h"
#include "framework/thread.h"
#include "media/mediaencoder.h"

class EncodeQueue
{
public:
    ~EncodeQueue() { frames.Close(); }

    bool Start(const CString& path);
    // Waits if too many are queued. Returns false if the film can't be written.
    bool Add(ImagePtr frame) { return frames.Put(std::move(frame)); }
    // Encodes the remaining pictures and completes the film.
    bool Finish();

    MediaEncoder encoder; // set it up before Start; after a failure, it has the reason

private:
    void EncodeFrames();

    Channel<ImagePtr> frames{12};
    bool failed = false;
    CThread worker;
};
