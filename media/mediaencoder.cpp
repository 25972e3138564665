#include "media/mediaencoder.h"

int MediaEncoder::InitLibraries(const CString& folder)
{
    return InitFFmpegLibraries(folder) == 0;
}

int MediaEncoder::Start(const CString& output)
{
    return engine.StartPushMode(pushInputPath, output);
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
    return result < 0 ? result : engine.PushFrame(picture.stream, frame->data, frame->linesize);
}

int MediaEncoder::Finish()
{
    return engine.FinishPushMode() == 0;
}
