#include "recorder/tools/files/picturefeed.h"

#include <algorithm>

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"

PictureFeed::PictureFeed(std::vector<RecordingReader*> readers)
    : readerThread([this, readers = std::move(readers)](std::stop_token) {
          std::ranges::all_of(readers, [this](RecordingReader* reader) { return Read(*reader); });
          drawn.Close();
      })
{
}

PictureFeed::~PictureFeed()
{
    drawn.Close();
    converted.Close();
}

void PictureFeed::StartConverting(const FilmWriter& film)
{
    converterThread = CThread([this, &film](std::stop_token) { Convert(film); });
}

// Returns false after a failure, and when the channel was closed.
bool PictureFeed::Read(RecordingReader& reader)
{
    for (int frame = 0; reader.Seek(frame, true); ++frame) {
        std::shared_ptr<const DibCanvas> picture = reader.Compose();
        if (!picture) return false;
        if (reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        if (!drawn.Put(std::move(picture))) return false;
    }
    return true;
}

void PictureFeed::Convert(const FilmWriter& film)
{
    while (const auto picture = drawn.Take()) {
        FramePtr frame = film.Convert(**picture);
        if (!frame || !converted.Put(std::move(frame))) break;
    }
    drawn.Close();
    converted.Close();
}
