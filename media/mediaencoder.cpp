#include "media/mediaencoder.h"

#include <cmath>

// 29.97 is short for 30000/1001.
static CString RateText(double rate)
{
    const long whole = std::lround(rate);
    const bool isTelevision = whole >= 24 && whole % 6 == 0 && std::abs(rate - whole / 1.001) < 0.005;
    return isTelevision ? Format("%ld/1001", whole * 1000) : Format("%ld/1000", std::lround(rate * 1000));
}

int MediaEncoder::InitLibraries(const CString& folder)
{
    return InitFFmpegLibraries(folder) == 0;
}

int MediaEncoder::Start(const CString& output)
{
    frame.reset();
    CStringArray arguments{"-y", "-i", pushInputPath};
    if (pushInputPath.empty())
        arguments = {"-y", "-f", "lavfi", "-i",
                     Format("nullsrc=s=%dx%d:r=%s", width, height, RateText(frameRate).c_str())};
    if (inPlace) arguments.push_back("-in_place");
    if (options.empty()) arguments.insert(arguments.end(), {"-q:a", "0", "-q:v", "0"});
    arguments.insert(arguments.end(), options.begin(), options.end());
    arguments.push_back(output);
    return engine.StartPushMode(arguments);
}

int MediaEncoder::EncodeFrame(const EncoderFrame& picture)
{
    const AVCodecContext* encoder = engine.PushEncoder(picture.stream);
    if (!encoder || encoder->codec_type != AVMEDIA_TYPE_VIDEO) return AVERROR_STREAM_NOT_FOUND;
    if (!frame) frame = NewFrame();
    if (frame->width != encoder->width || frame->height != encoder->height ||
        frame->format != encoder->pix_fmt) {
        av_frame_unref(frame.get());
        frame->width = encoder->width;
        frame->height = encoder->height;
        frame->format = encoder->pix_fmt;
        frame->colorspace = encoder->colorspace;
        frame->color_range = encoder->color_range;
        if (const int result = av_frame_get_buffer(frame.get(), 0); result < 0) return result;
    }
    const int result = ScaleFrameToBuffer(picture, scaler, *frame);
    if (result < 0) return frame.reset(), result;
    lastStream = picture.stream;
    return RepeatFrame();
}

int MediaEncoder::RepeatFrame()
{
    return frame && frame->data[0] ? engine.PushFrame(lastStream, frame->data, frame->linesize)
                                   : AVERROR(EINVAL);
}

int MediaEncoder::Finish()
{
    return engine.FinishPushMode() == 0;
}
