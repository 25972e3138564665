// Reads the pictures of a recording in their order, with their overlays and in the colours of a film. It
// reads ahead on its own thread, so that an encoder doesn't have to wait.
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
    // Don't use the reader while this object exists.
    PictureFeed(RecordingReader& reader, const FilmWriter& film);

    // Returns the next picture, or null at the end or if it can't be read.
    FramePtr Next();

private:
    void Read(RecordingReader& reader, const FilmWriter& film, std::stop_token stop);

    std::mutex lock;
    std::condition_variable_any changed;
    std::deque<FramePtr> waiting;
    bool hasEnded = false;
    CThread thread;
};
