#include "recorder/tools/files/picturefeed.h"

#include <algorithm>

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/conversion/filmconverter.h"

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
        // The first one follows a picture of another reader.
        const RowBands changed = frame > 0 ? reader.ChangedRows() : RowBands(reader.video.height, true);
        if (!drawn.Put({std::move(picture), changed})) return false;
    }
    return true;
}

void PictureFeed::Convert(const FilmWriter& film)
{
    FramePtr last;
    while (const auto next = drawn.Take()) {
        FramePtr frame =
            last ? film.ConvertChanged(*next->picture, next->changed, *last) : film.Convert(*next->picture);
        if (!frame) break;
        last.reset(av_frame_clone(frame.get()));
        if (!converted.Put(std::move(frame))) break;
    }
    drawn.Close();
    converted.Close();
}
