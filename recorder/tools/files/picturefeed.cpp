#include "recorder/tools/files/picturefeed.h"

#include <algorithm>

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"

// Returns how many converted pictures are kept in reserve.
static size_t ReserveFor(const VideoStreamInfo& video)
{
    constexpr int64_t most = 48 << 20;
    const int64_t bytes = std::max<int64_t>(int64_t(video.width) * video.height * 3 / 2, 1);
    return size_t(std::clamp<int64_t>(most / bytes, 4, 16));
}

PictureFeed::PictureFeed(std::vector<RecordingReader*> readers)
    : converted(ReserveFor(readers.front()->video)),
      readerThread([this, readers = std::move(readers)](std::stop_token) {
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
