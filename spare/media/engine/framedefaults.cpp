#include "spare/media/engine/framedefaults.h"

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"

namespace {

void Check(int result)
{
    if (result < 0) Fail(result, "Video encoding failed: %s", ErrorText(result).c_str());
}

FramePtr Scaled(const AVFrame& picture, const AVCodecContext& encoder)
{
    FramePtr scaled = NewFrame();
    scaled->format = encoder.pix_fmt;
    scaled->width = encoder.width;
    scaled->height = encoder.height;
    scaled->pts = 0;
    Check(av_frame_get_buffer(scaled.get(), 0));
    const ScalerPtr scaler(sws_getContext(picture.width, picture.height, AVPixelFormat(picture.format),
                                          scaled->width, scaled->height, encoder.pix_fmt, SWS_BICUBIC,
                                          nullptr, nullptr, nullptr));
    Check(scaler ? sws_scale(scaler.get(), picture.data, picture.linesize, 0, picture.height, scaled->data,
                             scaled->linesize)
                 : AVERROR(EINVAL));
    return scaled;
}

} // namespace

bool FillFrameDefaults(const ConversionJob& job, AVMediaType type, AVFrame& frame)
{
    for (auto& input : job.inputs)
        for (auto& stream : input->streams) {
            const AVCodecParameters& source = *stream->stream->codecpar;
            if (source.codec_type != type) continue;
            frame.format = source.format;
            if (type == AVMEDIA_TYPE_VIDEO) {
                frame.width = source.width;
                frame.height = source.height;
                frame.key_frame = 1;
                frame.interlaced_frame = 0;
                return true;
            }
            frame.nb_samples = source.frame_size;
            frame.sample_rate = source.sample_rate;
            return av_channel_layout_copy(&frame.ch_layout, &source.ch_layout) >= 0;
        }
    return false;
}

std::vector<uint8_t> EncodeSinglePicture(const AVFrame& picture, int width, int rate)
{
    const AVCodec* const codec = avcodec_find_encoder(AV_CODEC_ID_MPEG1VIDEO);
    const CodecContextPtr encoder(avcodec_alloc_context3(codec));
    if (!encoder) throw std::bad_alloc();
    encoder->bit_rate = 400'000;
    encoder->width = width;
    encoder->height = 288;
    encoder->time_base = {1, rate};
    encoder->gop_size = 10;
    encoder->max_b_frames = 1;
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    Check(avcodec_open2(encoder.get(), codec, nullptr));
    Check(avcodec_send_frame(encoder.get(), Scaled(picture, *encoder).get()));
    Check(avcodec_send_frame(encoder.get(), nullptr));
    std::vector<uint8_t> bytes;
    for (const PacketPtr packet = NewPacket(); avcodec_receive_packet(encoder.get(), packet.get()) >= 0;)
        bytes.insert(bytes.end(), packet->data, packet->data + packet->size);
    return bytes;
}
