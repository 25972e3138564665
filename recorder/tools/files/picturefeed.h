// The pictures of a recording in their order, with their overlays and in the colours of a film. A thread of
// its own reads ahead, so that an encoder never waits for them.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>

#include "framework/thread.h"
#include "media/engine/ffmpeg.h"

class FilmWriter;
class RecordingReader;

class PictureFeed
{
public:
    // The reader is this object's while it lives.
    PictureFeed(RecordingReader& reader, const FilmWriter& film);

    // Null behind the last one, and for one that cannot be read.
    FramePtr Next();

private:
    void Read(RecordingReader& reader, const FilmWriter& film, std::stop_token stop);

    std::mutex lock;
    std::condition_variable_any changed;
    std::deque<FramePtr> waiting;
    bool hasEnded = false;
    CThread thread;
};
