/*
 * Looks up codecs and tags, chooses the threads of a decoder by the memory that its pictures need,
 * and answers questions about subtitles and colours. The functions keep no state of their own and
 * can be called in any order.
 */
#include "media/engine/codecs.h"

#include <algorithm>
#include <cstdlib>

#include "common/system/parallel.h"
#include "media/engine/log.h"

const AVCodec* FindCodecByName(const CString& name, AVMediaType type, bool encoder)
{
    const char* kind = encoder ? "encoder" : "decoder";
    const AVCodec* codec =
        encoder ? avcodec_find_encoder_by_name(name.c_str()) : avcodec_find_decoder_by_name(name.c_str());
    // Only reached if no codec has this name itself. "h264" is the name of a format, for which the
    // library then picks an encoder.
    if (const AVCodecDescriptor* format = codec ? nullptr : avcodec_descriptor_get_by_name(name.c_str()))
        codec = encoder ? avcodec_find_encoder(format->id) : avcodec_find_decoder(format->id);
    if (!codec)
        Fail(encoder ? AVERROR_ENCODER_NOT_FOUND : AVERROR_DECODER_NOT_FOUND, "Unknown %s '%s'", kind,
             name.c_str());
    if (codec->type != type) Fail(AVERROR(EINVAL), "Invalid %s type '%s'", kind, name.c_str());
    return codec;
}

void SetThreads(AVCodecContext& decoder)
{
    constexpr int64_t mostBytes = 200 << 20;
    const int known = av_image_get_buffer_size(decoder.pix_fmt, decoder.width, decoder.height, 32);
    // The size is negative while the pixel format is unknown, so 1.5 bytes per pixel are the least
    // that is assumed. For 7680x4320 that is 49,766,400 bytes, which allows 4 threads; 15360x8640
    // allows only 1 and gets slices instead.
    const int64_t picture = std::max<int64_t>(known, int64_t(decoder.width) * decoder.height * 3 / 2);
    const int64_t count = mostBytes / std::max<int64_t>(picture, 1);
    decoder.thread_count = int(std::min<int64_t>(count, ProcessorCount()));
    if (count > 2) return;
    // The threads share the work on each picture, if the film allows it.
    decoder.thread_type = FF_THREAD_SLICE;
    // With 0, the library chooses the number. Slices of one picture need no further pictures in
    // memory.
    decoder.thread_count = 0;
}

bool HasSameSubtitles(AVCodecID first, AVCodecID second)
{
    const AVCodecDescriptor *from = avcodec_descriptor_get(first), *to = avcodec_descriptor_get(second);
    // Both must share a bit, so an unknown codec or one without either property gives false.
    return from && to && from->props & to->props & (AV_CODEC_PROP_TEXT_SUB | AV_CODEC_PROP_BITMAP_SUB);
}

void CopySideData(const AVStream& from, AVStream& to, AVPacketSideDataType type)
{
    size_t size = 0;
    const uint8_t* data = av_stream_get_side_data(&from, type, &size);
    if (!data) return;
    uint8_t* copy = av_stream_new_side_data(&to, type, size);
    if (!copy) throw std::bad_alloc();
    std::copy_n(data, size, copy);
}

uint32_t ParseCodecTag(const CString& text)
{
    char* end = nullptr;
    const unsigned long number = std::strtoul(text.c_str(), &end, 0);
    // The whole text must be a number to count as one. Otherwise its first character becomes the
    // lowest byte, so "avc1" gives the same tag as "0x31637661". An empty text gives 0.
    if (!*end) return static_cast<uint32_t>(number);
    uint32_t tag = 0;
    for (size_t i = 0; i < 4 && i < text.size(); ++i)
        tag |= uint32_t{static_cast<unsigned char>(text[i])} << 8 * i;
    return tag;
}

uint32_t WellKnownTag(uint32_t tag, const AVOutputFormat& format, AVCodecID codec)
{
    const bool isOwn = !tag || tag == MKTAG('F', 'M', 'P', '4');
    const bool isAvi = std::string_view(format.name) == "avi";
    return isOwn && isAvi && codec == AV_CODEC_ID_MPEG4 ? MKTAG('X', 'V', 'I', 'D') : tag;
}

AVColorSpace UsualMatrix(int width, int height)
{
    return width >= 1280 || height > 576 ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

bool HasScreenColors(AVColorTransferCharacteristic light, AVColorPrimaries colors)
{
    // The two curves are those of HLG and PQ. Unspecified values count as screen colours.
    return light != AVCOL_TRC_ARIB_STD_B67 && light != AVCOL_TRC_SMPTE2084 && colors != AVCOL_PRI_BT2020;
}
