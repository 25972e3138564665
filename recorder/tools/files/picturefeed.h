// Reads the pictures of a recording in their order, with their overlays and in the colours of a film. One
// thread reads ahead and another one converts, so that an encoder doesn't have to wait.
#pragma once

#include <memory>

#include "common/system/channel.h"
#include "framework/thread.h"
#include "media/engine/ffmpeg.h"

class DibCanvas;
class FilmWriter;
class RecordingReader;

class PictureFeed
{
public:
    // Don't use the reader while this object exists.
    PictureFeed(RecordingReader& reader, const FilmWriter& film);
    ~PictureFeed();

    // Returns the next picture, or null at the end or if it can't be read.
    FramePtr Next() { return converted.Take().value_or(nullptr); }

private:
    void Read(RecordingReader& reader);
    void Convert(const FilmWriter& film);

    Channel<std::shared_ptr<const DibCanvas>> drawn{2};
    Channel<FramePtr> converted{4};
    CThread readerThread, converterThread;
};
