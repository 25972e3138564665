// Reads the pictures of recordings in their order, with their overlays and in the colours of a film. A thread
// does it ahead, so that the encoder doesn't have to wait.
#pragma once

#include <vector>

#include "common/system/channel.h"
#include "framework/thread.h"
#include "media/engine/ffmpeg.h"

class FilmWriter;
class RecordingReader;

class PictureFeed
{
public:
    // Don't use the readers while this object exists, and destroy it before you close the film.
    PictureFeed(const std::vector<RecordingReader*>& readers, const FilmWriter& film);
    ~PictureFeed() { pictures.Close(); }

    // Returns the next picture, or null at the end or if it can't be read.
    FramePtr Next() { return pictures.Take().value_or(nullptr); }

private:
    bool Read(RecordingReader& reader, const FilmWriter& film);

    // Reading takes longest while the whole picture scrolls, and the encoder needs some in reserve for that.
    Channel<FramePtr> pictures;
    CThread thread;
};
