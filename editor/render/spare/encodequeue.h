// Encodes pictures on a thread of its own: the caller adds them and goes on with its work. Without Finish
// nothing of the film is left.
#pragma once

#include "editor/render/channel.h"
#include "framework/thread.h"
#include "media/mediaencoder.h"

class EncodeQueue
{
public:
    ~EncodeQueue() { frames.Close(); }

    bool Start(const CString& path);
    // Waits while many are queued. False when the film cannot be written any more.
    bool Add(ImagePtr frame) { return frames.Put(std::move(frame)); }
    // Encodes what is still queued, and completes the film.
    bool Finish();

    MediaEncoder encoder; // set up by the caller before Start; afterwards it tells why something failed

private:
    void EncodeFrames();

    Channel<ImagePtr> frames{12};
    bool failed = false;
    CThread worker;
};
