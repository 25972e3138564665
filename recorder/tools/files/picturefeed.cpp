#include "recorder/tools/files/picturefeed.h"

#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"

PictureFeed::PictureFeed(RecordingReader& reader, const FilmWriter& film)
    : readerThread([this, &reader](std::stop_token) { Read(reader); }),
      converterThread([this, &film](std::stop_token) { Convert(film); })
{
}

PictureFeed::~PictureFeed()
{
    drawn.Close();
    converted.Close();
}

void PictureFeed::Read(RecordingReader& reader)
{
    for (int frame = 0; reader.Seek(frame, true); ++frame) {
        std::shared_ptr<const DibCanvas> picture = reader.Compose();
        if (!picture) break;
        if (reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        if (!drawn.Put(std::move(picture))) break;
    }
    drawn.Close();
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
