/*
 * Pictures are scaled into one reused frame and encoded, and the packets are written as they come.
 * OpenVideoEncoder must succeed first: a non-null encoder marks the open state, without which the
 * other public functions return AVERROR(EINVAL). CloseVideoEncoder drains the encoder, closes the
 * output and then keeps the file.
 */
#include "spare/media/directencoder.h"

#include <algorithm>

#include "media/framerate.h"

int DirectEncoder::OpenVideoEncoder(AVCodecID id, const MediaEncoderParams& params, const CString& path)
{
    const AVCodec* codec = avcodec_find_encoder(id);
    if (!codec) return AVERROR_ENCODER_NOT_FOUND;
    encoder.reset(avcodec_alloc_context3(codec));
    if (!encoder) return AVERROR(ENOMEM);
    encoder->bit_rate = params.videoBitRate;
    encoder->width = params.width;
    encoder->height = params.height;
    // The time base is the inverse of the rate, so 25/1 becomes 1/25 and a picture lasts one unit.
    // The lower limit rules out a rate of 0.
    const AVRational rate = ExactFrameRate(std::max(params.frameRate, 1.f));
    // Some encoders only accept small numbers.
    av_reduce(&encoder->time_base.num, &encoder->time_base.den, rate.den, rate.num, 65535);
    encoder->gop_size = 10;
    encoder->max_b_frames = 1;
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    if (id == AV_CODEC_ID_H264) av_opt_set(encoder->priv_data, "preset", "slow", 0);
    int result = avcodec_open2(encoder.get(), codec, nullptr);

    frame = NewFrame();
    frame->format = encoder->pix_fmt;
    frame->width = params.width;
    frame->height = params.height;
    frame->pts = 0;
    if (result >= 0) result = av_frame_get_buffer(frame.get(), 0);
    if (result >= 0) {
        // An earlier output is closed before OpenOutput replaces the pending file to which it
        // belongs.
        output.reset();
        result = OpenOutput(path);
    }
    if (result < 0) encoder.reset();
    return std::min(result, 0);
}

int DirectEncoder::OpenOutput(const CString& path)
try {
    target.emplace(path, true);
    AVIOContext* opened = nullptr;
    const int result = avio_open(&opened, target->WritePath().c_str(), AVIO_FLAG_WRITE);
    output.reset(opened);
    return result;
} catch (const JobError& error) {
    return error.code;
}

// With null, the encoder returns its remaining pictures.
int DirectEncoder::Encode(const AVFrame* picture)
{
    int result = avcodec_send_frame(encoder.get(), picture);
    const PacketPtr packet = NewPacket();
    while (result >= 0 && (result = avcodec_receive_packet(encoder.get(), packet.get())) >= 0)
        avio_write(output.get(), packet->data, packet->size);
    // The first code means that the encoder wants another picture, the second that it is drained.
    // Neither is a failure, so the result is then that of writing.
    return result == AVERROR(EAGAIN) || result == AVERROR_EOF ? output->error : result;
}

int DirectEncoder::EncodeVideoFrame(const EncoderFrame& picture)
{
    if (!encoder) return AVERROR(EINVAL);
    // The encoder may still refer to the previous picture's buffer, which must not be overwritten.
    int result = av_frame_make_writable(frame.get());
    if (result >= 0) result = ScaleFrameToBuffer(picture, scaler, *frame);
    if (result < 0) return result;
    result = Encode(frame.get());
    ++frame->pts;
    return result;
}

int DirectEncoder::CloseVideoEncoder()
{
    if (!encoder) return AVERROR(EINVAL);
    int result = Encode(nullptr);
    encoder.reset();
    avio_wb32(output.get(), 0x1B7); // marks the end of an MPEG sequence
    // Closing writes what is still buffered, so its result counts too. Releasing the pointer
    // prevents a second close.
    const int closed = avio_close(output.release());
    if (result >= 0) result = closed;
    if (result < 0) return result;
    try {
        target->Keep();
    } catch (const JobError& error) {
        return error.code;
    }
    return 0;
}
