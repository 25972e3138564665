/*
 * Encodes the subtitles of one input stream and writes them as packets. The constructor registers
 * the object with its source, and Open must run before Encode, because it opens the encoder and
 * provides the buffer. Encode turns the times of a subtitle into a start relative to the file and
 * a duration, and WriteSubtitle makes a packet from them. Start times are in microseconds until
 * the packet is filled, while display times are in milliseconds throughout.
 */
#include "media/engine/output/subtitlestream.h"

#include <algorithm>

#include "media/engine/codecs.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/outputfile.h"

static constexpr AVRational milliseconds{1, 1000};

// The codec must not be null, as its id is read while the members are initialised.
SubtitleStream::SubtitleStream(OutputFile& file, AVStream* stream, const AVCodec* codec,
                               const FileOptions& options, InputStream& source)
    : OutputStream(file, stream, options), source(source), codec(codec),
      encoder(avcodec_alloc_context3(codec)),
      codecOptions(FilterCodecOptions(options.codecOptions, file.context.get(), stream, codec->id, codec))
{
    if (!encoder) throw std::bad_alloc();
    if (const CString size = ValueFor(options.frameSizes, file.context.get(), stream);
        !size.empty() && av_parse_video_size(&encoder->width, &encoder->height, size.c_str()) < 0)
        Fail(AVERROR(EINVAL), "Invalid frame size: %s.", size.c_str());
    source.Use();
    source.subtitles.push_back(this);
}

void SubtitleStream::Open()
{
    if (!HasSameSubtitles(source.stream->codecpar->codec_id, codec->id))
        Fail(AVERROR(EINVAL), "Subtitles of the kind %s cannot become %s",
             avcodec_get_name(source.stream->codecpar->codec_id), codec->name);
    // The decoder has to be open before its size and header are read below.
    source.OpenDecoder();
    const AVCodecContext& decoder = *source.decoder;
    encoder->time_base = milliseconds;
    // Zero means that no size was requested, so the one of the source is used.
    if (!encoder->width) {
        encoder->width = decoder.width;
        encoder->height = decoder.height;
    }
    if (decoder.subtitle_header) {
        // Copies the styles of the text. The libraries expect a zero byte at the end.
        encoder->subtitle_header = static_cast<uint8_t*>(av_mallocz(decoder.subtitle_header_size + 1));
        if (!encoder->subtitle_header) throw std::bad_alloc();
        std::copy_n(decoder.subtitle_header, decoder.subtitle_header_size, encoder->subtitle_header);
        encoder->subtitle_header_size = decoder.subtitle_header_size;
    }
    // Takes the options it knows out of the dictionary; what remains is checked below.
    int result = avcodec_open2(encoder.get(), codec, codecOptions.Address());
    if (result < 0)
        Fail(result, "Error while opening encoder for output stream %s: %s", Name().c_str(),
             ErrorText(result).c_str());
    CheckUnusedOptions(codecOptions);
    result = avcodec_parameters_from_context(stream->codecpar, encoder.get());
    if (result < 0) FailFor(file.name, result);
    stream->time_base = milliseconds;
    // One encoded subtitle can take up to 1048576 bytes.
    buffer.resize(1 << 20);
}

InputFile* SubtitleStream::MissingInput()
{
    // Subtitles can be far apart, so the progress is that of the input file, not of the last
    // subtitle.
    position = source.file.position - file.startTime;
    return &source.file;
}

void SubtitleStream::Encode(const AVSubtitle& subtitle)
{
    if (hasEnded || IsFull()) return;
    if (subtitle.pts == AV_NOPTS_VALUE) {
        if (file.settings.exitOnError) Fail(AVERROR(EINVAL), "Subtitle packets must have a pts");
        return Log(AV_LOG_ERROR, "Subtitle packets must have a pts\n");
    }
    // With a pts of 5000000, a display time from 500 to 2500 and a file start of 1000000, start is
    // 5500000 and the duration 2000. The packet then gets the time 4500.
    const int64_t start =
        subtitle.pts + av_rescale_q(subtitle.start_display_time, milliseconds, AV_TIME_BASE_Q);
    if (start < file.startTime || !IsWithinLimits(start - file.startTime)) return;

    // A shallow copy: the rectangles still belong to the caller, and clearing num_rects below
    // doesn't affect the original.
    AVSubtitle shown = subtitle;
    const bool hasEnd = subtitle.end_display_time != UINT32_MAX;
    // Signed 64-bit values keep an end before the start from wrapping around; it becomes 0.
    const int64_t duration =
        std::max(int64_t{subtitle.end_display_time} - subtitle.start_display_time, int64_t{0});
    shown.start_display_time = 0;
    if (hasEnd) shown.end_display_time = static_cast<uint32_t>(duration);
    WriteSubtitle(shown, start - file.startTime);
    if (hasEnd && codec->id == AV_CODEC_ID_DVB_SUBTITLE) {
        // An empty subtitle ends the previous one.
        shown.num_rects = 0;
        WriteSubtitle(shown, start - file.startTime + duration * 1000);
    }
    // Counts subtitles, not packets, so a DVB subtitle with its empty successor counts once.
    ++frameNumber;
}

void SubtitleStream::WriteSubtitle(AVSubtitle subtitle, int64_t time)
{
    subtitle.pts = time;
    const int size =
        avcodec_encode_subtitle(encoder.get(), buffer.data(), static_cast<int>(buffer.size()), &subtitle);
    if (size < 0) Fail(size, "Subtitle encoding failed: %s", ErrorText(size).c_str());
    const PacketPtr packet = NewPacket();
    if (av_new_packet(packet.get(), size) < 0) throw std::bad_alloc();
    // The packet needs its own copy, since the next subtitle overwrites the buffer.
    std::copy_n(buffer.data(), size, packet->data);
    packet->pts = packet->dts = time / 1000;
    // A subtitle without an end time is shown until the next one.
    packet->duration = subtitle.end_display_time == UINT32_MAX ? 0 : subtitle.end_display_time;
    Write(*packet, milliseconds);
}
