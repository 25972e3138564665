/*
 * Passes single MP3 frames to FFmpeg's decoder and gives access to the resulting samples. Open
 * creates the decoder, Decode sends one packet and fetches one frame, and Samples returns a view
 * of that frame, which is valid only until the next Decode or Open.
 */
#include "audio/mp3/mp3decoder.h"

#include <algorithm>

#include "media/engine/ffmpeg.h"

struct Mp3Decoder::Codec
{
    CodecContextPtr context;
    PacketPtr packet{av_packet_alloc()};
    FramePtr decoded{av_frame_alloc()};
};

Mp3Decoder::Mp3Decoder() = default;
Mp3Decoder::~Mp3Decoder() = default;

bool Mp3Decoder::Open()
{
    codec.reset();
    const AVCodec* decoder = InitFFmpegLibraries() == 0 ? avcodec_find_decoder_by_name("mp3float") : nullptr;
    if (!decoder) return false;
    codec = std::make_unique<Codec>(CodecContextPtr(avcodec_alloc_context3(decoder)));
    // Any of the three allocations may have failed, so they are checked together before use.
    if (codec->context && codec->packet && codec->decoded) {
        codec->context->log_level_offset = AV_LOG_TRACE; // suppresses messages about damaged data
        if (avcodec_open2(codec->context.get(), decoder, nullptr) >= 0) return true;
    }
    codec.reset();
    return false;
}

bool Mp3Decoder::Decode(std::span<const uint8_t> frame)
{
    if (!codec) return false;
    // Clears the old result first, so that Samples returns nothing after a failed call instead of
    // repeating the previous sound.
    av_frame_unref(codec->decoded.get());
    av_packet_unref(codec->packet.get());
    // FFmpeg reads past the end of its input. This call allocates the padding it needs, which the
    // caller's bytes may lack.
    if (av_new_packet(codec->packet.get(), int(frame.size())) < 0) return false;
    std::ranges::copy(frame, codec->packet->data);
    return avcodec_send_packet(codec->context.get(), codec->packet.get()) >= 0 &&
           avcodec_receive_frame(codec->context.get(), codec->decoded.get()) >= 0;
}

std::span<const float> Mp3Decoder::Samples(int channel) const
{
    if (!codec) return {};
    const AVFrame& frame = *codec->decoded;
    if (frame.format != AV_SAMPLE_FMT_FLTP || channel >= frame.ch_layout.nb_channels) return {};
    return {reinterpret_cast<const float*>(frame.data[channel]), size_t(frame.nb_samples)};
}
