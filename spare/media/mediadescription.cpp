#include "spare/media/mediadescription.h"

#include <algorithm>

#include "common/drawing/imagefiles.h"
#include "common/files/fileaccess.h"
#include "media/frameconversion.h"
#include "spare/media/bitmaphandle.h"

static StreamDescription Describe(const AVStream& stream)
{
    const AVCodecParameters& parameters = *stream.codecpar;
    const AVCodec* decoder = avcodec_find_decoder(parameters.codec_id);
    const auto milliseconds = [&](int64_t time) {
        return time == AV_NOPTS_VALUE ? 0 : av_rescale_q(time, stream.time_base, {1, 1000});
    };
    return {.type = parameters.codec_type,
            .decoder = decoder ? decoder->name : "",
            .bitRate = parameters.bit_rate,
            .startMs = milliseconds(stream.start_time),
            .durationMs = milliseconds(stream.duration),
            .width = parameters.width,
            .height = parameters.height,
            .sampleRate = parameters.sample_rate,
            .channels = parameters.ch_layout.nb_channels,
            .format = parameters.format};
}

std::optional<MediaDescription> DescribeMedia(const CString& path)
{
    MediaInput input;
    if (input.Open(path) < 0) return {};
    const AVFormatContext& file = input.File();
    MediaDescription media{.formatName = file.iformat->name,
                           .formatTitle = file.iformat->long_name ? file.iformat->long_name : "",
                           .fileSize = GetFileSizeByName(path),
                           .bitRate = file.bit_rate,
                           .startMs = input.Start() / 1000};
    for (unsigned i = 0; i < file.nb_streams; ++i) media.streams.push_back(Describe(*file.streams[i]));
    media.durationMs = input.MeasureDuration() / 1000; // may read the whole file
    return media;
}

int MediaDescription::CountStreams(AVMediaType type) const
{
    return int(std::ranges::count(streams, type, &StreamDescription::type));
}

int MediaDescription::FirstStream(AVMediaType type) const
{
    const auto found = std::ranges::find(streams, type, &StreamDescription::type);
    return found == streams.end() ? -1 : int(found - streams.begin());
}

bool FrameStepper::Step(int stream)
{
    if (stream < 0) stream = access.Input().BestStream(AVMEDIA_TYPE_VIDEO);
    const int result = access.ReadDecodedFrame(stream, frame);
    if (result < 0) frame = nullptr;
    hasEnded = result == AVERROR_EOF;
    return result >= 0;
}

bool FrameStepper::SeekTo(int64_t milliseconds)
{
    hasEnded = false;
    frame = nullptr;
    return access.SeekDecode(milliseconds * 1000) >= 0;
}

ImagePtr FrameStepper::Bitmap() const
{
    ImagePtr bitmap;
    if (frame) BitmapConverter().FrameToGdiplusBitmap(*frame, bitmap, PixelShape(access.Input().Stream()));
    return bitmap;
}

CBitmap FrameStepper::FrameToHBitmap() const
{
    return ToBitmapHandle(Bitmap(), Gdiplus::Color::Black);
}

bool FrameStepper::SaveFrameAsJpeg(const CString& path) const
{
    const ImagePtr image = Bitmap();
    return image && SaveImageAs(*image, "image/jpeg", path);
}
