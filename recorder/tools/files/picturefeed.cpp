/*
 * Runs a thread that goes through the readers in order, composes and converts their pictures and
 * puts them into a channel of limited size, from which Next takes them. Closing the channel ends
 * the work from either side: the thread closes it after the last picture or a failure, and the
 * destructor closes it to stop the thread.
 */
#include "recorder/tools/files/picturefeed.h"

#include <algorithm>

#include "common/system/parallel.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingreader.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/conversion/filmconverter.h"

// Returns how many converted pictures are kept in reserve.
static size_t ReserveFor(const VideoStreamInfo& video)
{
    constexpr int64_t most = 48 << 20;
    // At 1920 x 1080, a picture has 3110400 bytes, and 16 fit into the limit. At 3840 x 2160,
    // there are 4. The lower bound of 1 prevents a division by zero.
    const int64_t bytes = std::max<int64_t>(int64_t(video.width) * video.height * 3 / 2, 1);
    return size_t(std::clamp<int64_t>(most / bytes, 4, 16));
}

PictureFeed::PictureFeed(const std::vector<RecordingReader*>& readers, const FilmWriter& film)
    : pictures(ReserveFor(readers.front()->video)), thread([=, this, &film](std::stop_token) {
          const SingleThreaded alone; // Otherwise, this would take processors from the encoder.
          // Stops at the first reader that fails, so the pictures of later recordings never follow
          // a gap.
          std::ranges::all_of(readers, [&](RecordingReader* reader) { return Read(*reader, film); });
          pictures.Close();
      })
{
}

// Returns false after a failure, and when the channel was closed.
bool PictureFeed::Read(RecordingReader& reader, const FilmWriter& film)
{
    // Starts empty for each recording, so its first picture is converted as a whole.
    FramePtr last;
    for (int frame = 0; reader.Seek(frame, true); ++frame) {
        const std::shared_ptr<const DibCanvas> picture = reader.Compose();
        if (!picture) return false;
        if (reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        FramePtr converted =
            last ? film.ConvertChanged(*picture, reader.ChangedRows(), *last) : film.Convert(*picture);
        if (!converted) return false;
        // The clone shares the pixels instead of copying them. It must be made before the picture
        // moves into the channel.
        last.reset(av_frame_clone(converted.get()));
        if (!pictures.Put(std::move(converted))) return false;
    }
    return true;
}
