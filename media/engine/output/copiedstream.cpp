/*
 * Passes the packets of an input stream on to an output with new times, but without decoding them.
 * The constructor registers the stream with its source, Open copies the codec parameters and
 * settles the tag and time base, and Copy decides whether a packet is dropped, kept for later or
 * written. Open has to run before packets are written, because SetTimes converts to the time base
 * of the output stream.
 */
#include "media/engine/output/copiedstream.h"

#include "media/engine/codecs.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/outputfile.h"

CopiedStream::CopiedStream(OutputFile& file, AVStream* stream, const FileOptions& options,
                           InputStream& source)
    : OutputStream(file, stream, options), source(source),
      copyInitialNonKeyframes(ValueFor(options.copyInitialNonKeyframes, file.context.get(), stream)),
      copyPriorStart(ValueFor(options.copyPriorStart, file.context.get(), stream, 0) > 0)
{
    if (Type() == AVMEDIA_TYPE_VIDEO) {
        const CString rate = ValueFor(options.frameRates, file.context.get(), stream);
        if (!rate.empty() && av_parse_video_rate(&frameRate, rate.c_str()) < 0)
            Fail(AVERROR(EINVAL), "Invalid frame rate value: %s", rate.c_str());
    }
    if (Type() == AVMEDIA_TYPE_AUDIO && file.settings.audioVolume != 256)
        Fail(AVERROR(EINVAL), "-acodec copy and -vol are incompatible (frames are not decoded)");
    source.Use();
    // The source keeps a pointer to this object, which therefore must not move or go away while
    // the source uses it.
    source.copies.push_back(this);
}

void CopiedStream::Open()
{
    // Saved first, because copying the parameters overwrites the tag.
    const uint32_t wantedTag = stream->codecpar->codec_tag;
    const AVStream& from = *source.stream;
    int result = avcodec_parameters_copy(stream->codecpar, from.codecpar);
    if (result < 0) FailFor(file.name, result);
    // Keeps the codec tag if the new format supports it or has no tags.
    AVCodecParameters& parameters = *stream->codecpar;
    const AVOutputFormat& format = *file.context->oformat;
    const bool keepsTag = !format.codec_tag ||
                          av_codec_get_id(format.codec_tag, parameters.codec_tag) == parameters.codec_id ||
                          !av_codec_get_tag(format.codec_tag, parameters.codec_id);
    // A wanted tag wins even if the old one would fit. Without one, a tag that doesn't fit is set
    // to 0.
    if (wantedTag || !keepsTag) parameters.codec_tag = wantedTag;
    parameters.codec_tag = WellKnownTag(parameters.codec_tag, format, parameters.codec_id);
    // The number of samples in a frame is no size in bytes. Players that take it for one lose their place.
    const bool isFrameLength =
        parameters.block_align == 1 || parameters.block_align == 576 || parameters.block_align == 1152;
    if ((parameters.codec_id == AV_CODEC_ID_MP3 && isFrameLength) || parameters.codec_id == AV_CODEC_ID_AC3)
        parameters.block_align = 0;

    // Leaves its choice in the stream's internal codec time base, which is read back below. If
    // that isn't a valid fraction, the time base of the input is used.
    result = avformat_transfer_internal_stream_timing_info(
        &format, stream, &from, static_cast<AVTimebaseSource>(file.settings.copyTb));
    if (result < 0) FailFor(file.name, result);
    stream->time_base = av_stream_get_codec_timebase(stream);
    if (stream->time_base.num <= 0 || stream->time_base.den <= 0) stream->time_base = from.time_base;
    stream->avg_frame_rate = from.avg_frame_rate;
    if (frameRate.num) {
        stream->avg_frame_rate = frameRate;
        // One tick is now one frame. At 25 frames per second, a time of 5000 in a base of 1/90000
        // is 1.39 ticks and is rounded to 1.
        stream->time_base = av_inv_q(frameRate);
    }
    // Uses the container's aspect ratio for both, because players reject files in which they differ.
    if (from.sample_aspect_ratio.num) parameters.sample_aspect_ratio = from.sample_aspect_ratio;
    stream->sample_aspect_ratio = parameters.sample_aspect_ratio;
    for (int i = 0; i < from.nb_side_data; ++i) CopySideData(from, *stream, from.side_data[i].type);
}

InputFile* CopiedStream::MissingInput()
{
    // Follows the whole file instead of the last packet, so the position advances even while this
    // stream has no packets, as often with subtitles.
    position = source.file.position - file.startTime;
    return &source.file;
}

void CopiedStream::Copy(const AVPacket& packet)
{
    if (hasEnded || IsFull()) return;
    if (file.startTime && source.position < file.startTime) return KeepForStart(packet);
    // Runs at the first packet that isn't before the start time. The exchange empties the list, so
    // the kept packets are written once. With a start at 10 s, a key frame from 8 s gets the time
    // -2 s.
    for (const PacketPtr& earlier : std::exchange(sinceKeyFrame, {})) WriteCopy(*earlier);
    // Kept packets have already raised frameNumber, so a packet that follows them needn't be a key
    // frame.
    if (!frameNumber && !(packet.flags & AV_PKT_FLAG_KEY) && !copyInitialNonKeyframes) return;
    if (IsWithinLimits(source.position - file.startTime)) WriteCopy(packet);
}

void CopiedStream::KeepForStart(const AVPacket& packet)
{
    if (!copyPriorStart) return;
    // Decoding can begin at the new key frame, so the older packets aren't needed any more. This
    // also limits the list to one group of pictures.
    if (packet.flags & AV_PKT_FLAG_KEY) sinceKeyFrame.clear();
    PacketPtr& kept = sinceKeyFrame.emplace_back(NewPacket());
    if (av_packet_ref(kept.get(), &packet) < 0) throw std::bad_alloc();
    // The source's position will have moved on when the packet is written, so SetTimes couldn't
    // fill in the right time then.
    if (kept->dts == AV_NOPTS_VALUE)
        kept->dts = av_rescale_q(source.position, AV_TIME_BASE_Q, source.stream->time_base);
}

void CopiedStream::WriteCopy(const AVPacket& packet)
{
    // Works on a new reference with its own times, because the caller's packet is const and may go
    // to other outputs too. The data itself is shared.
    const PacketPtr copy = NewPacket();
    if (av_packet_ref(copy.get(), &packet) < 0) throw std::bad_alloc();
    SetTimes(*copy);
    ++frameNumber;
    Write(*copy, stream->time_base);
}

void CopiedStream::SetTimes(AVPacket& packet)
{
    const AVRational from = source.stream->time_base, to = stream->time_base;
    const int64_t start = av_rescale_q(file.startTime, AV_TIME_BASE_Q, to);
    const AVCodecParameters& parameters = *stream->codecpar;
    if (Type() == AVMEDIA_TYPE_AUDIO && packet.dts != AV_NOPTS_VALUE && parameters.sample_rate > 0) {
        // Replaces rounded times by exact ones to prevent a drift.
        int samples = av_get_audio_frame_duration2(source.stream->codecpar, packet.size);
        if (!samples) samples = parameters.frame_size;
        // Counts on from lastSampleTime as long as the rounded time agrees with it. With 1024
        // samples per packet at 48000 Hz, times of 0, 21 and 43 ms become samples 0, 1024 and
        // 2048, where plain conversion would give 0, 1008 and 2064.
        packet.dts = packet.pts =
            av_rescale_delta(from, packet.dts, {1, parameters.sample_rate}, samples, &lastSampleTime, to) -
            start;
    } else {
        // A missing dts is replaced by the source's position, but a missing pts stays missing.
        packet.dts = packet.dts == AV_NOPTS_VALUE ? av_rescale_q(source.position, AV_TIME_BASE_Q, to)
                                                  : av_rescale_q(packet.dts, from, to);
        packet.dts -= start;
        if (packet.pts != AV_NOPTS_VALUE) packet.pts = av_rescale_q(packet.pts, from, to) - start;
    }
    packet.duration = av_rescale_q(packet.duration, from, to);
}
