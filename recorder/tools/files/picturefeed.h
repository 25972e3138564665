// Reads the pictures of recordings in their order, with their overlays and in the colours of a film. One
// thread reads ahead and another one converts, so that an encoder doesn't have to wait.
#pragma once

#include <memory>
#include <vector>

#include "common/drawing/rowbands.h"
#include "common/system/channel.h"
#include "framework/thread.h"
#include "media/engine/ffmpeg.h"

class DibCanvas;
class FilmWriter;
class RecordingReader;

class PictureFeed
{
public:
    // Starts to read, because the first picture takes longest. Don't use the readers while this object
    // exists.
    explicit PictureFeed(std::vector<RecordingReader*> readers);
    ~PictureFeed();

    // Call it once, after the film was opened. Destroy this object before you close the film.
    void StartConverting(const FilmWriter& film);
    // Returns the next picture, or null at the end or if it can't be read.
    FramePtr Next() { return converted.Take().value_or(nullptr); }

private:
    bool Read(RecordingReader& reader);
    void Convert(const FilmWriter& film);

    struct Drawn
    {
        std::shared_ptr<const DibCanvas> picture;
        RowBands changed; // since the picture before it
    };
    Channel<Drawn> drawn{2};
    // Reading takes longest while the whole picture scrolls, and the encoder needs some in reserve for that.
    Channel<FramePtr> converted;
    CThread readerThread, converterThread;
};
