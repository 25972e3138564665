/*
 * Turns the packets of one stream into frames or subtitles with usable times, and hands the
 * packets themselves to the streams that copy them. OpenDecoder has to run before anything is
 * decoded; without it, Process only follows the clock and serves the copies. A null packet drains
 * the decoder and then ends the receivers. Two clocks run side by side: position and nextPosition
 * follow the packets in microseconds, while nextPts follows the decoded frames in the stream's
 * time base. Signs of damage are collected in file.isDamaged along the way.
 */
#include "media/engine/input/inputstream.h"

#include <algorithm>

#include "media/engine/benchmark.h"
#include "media/engine/codecs.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/input/soundtimes.h"
#include "media/engine/log.h"
#include "media/engine/output/copiedstream.h"
#include "media/engine/output/subtitlestream.h"

InputStream::InputStream(InputFile& file, AVStream* stream, const FileOptions& options)
    : file(file), stream(stream), isAvi(std::string_view(file.context->iformat->name) == "avi"),
      aviTimes(*file.context, *stream)
{
    AVFormatContext* context = file.context.get();
    AVCodecParameters& parameters = *stream->codecpar;
    stream->discard = AVDISCARD_ALL;
    tsScale = ValueFor(options.tsScales, context, stream, 1.0);
    // Only an explicit 0 turns this off, because the default of -1 also counts as true.
    reinitsFilters = ValueFor(options.reinitFilters, context, stream, -1) != 0;
    if (const CString tag = ValueFor(options.codecTags, context, stream); !tag.empty())
        parameters.codec_tag = ParseCodecTag(tag);

    const CString name = ValueFor(options.codecNames, context, stream);
    codec = name.empty() ? avcodec_find_decoder(parameters.codec_id)
                         : FindCodecByName(name, parameters.codec_type, false);
    // A decoder chosen by name may belong to another codec than the file states. The id must
    // follow it before the codec options are filtered by that id.
    if (!name.empty()) parameters.codec_id = codec->id;

    this->options = FilterCodecOptions(options.codecOptions, context, stream, parameters.codec_id, codec);
    topFieldFirst = ValueFor(options.topFieldFirst, context, stream, -1);
    guessLayoutMax = ValueFor(options.guessLayoutMax, context, stream, INT_MAX);
    fixSubDuration = ValueFor(options.fixSubDuration, context, stream);
}

CString InputStream::Name() const
{
    return Format("#%d:%d", file.index, stream->index);
}

int64_t InputStream::NextPts() const
{
    // The missing time is passed on unscaled, because rescaling would treat it as an ordinary
    // number. With a time base of 1/90000, a nextPts of 180000 gives 2000000.
    return nextPts == AV_NOPTS_VALUE ? nextPts : av_rescale_q(nextPts, stream->time_base, AV_TIME_BASE_Q);
}

bool InputStream::CountsSamples() const
{
    return decoder && Type() == AVMEDIA_TYPE_AUDIO && HasGaplessSound(*file.context);
}

void InputStream::Use()
{
    isUsed = true;
    stream->discard = AVDISCARD_NONE;
}

void InputStream::OpenDecoder()
{
    if (decoder) return;
    if (!codec)
        Fail(AVERROR_DECODER_NOT_FOUND, "Decoder (codec %s) not found for input stream %s",
             avcodec_get_name(stream->codecpar->codec_id), Name().c_str());
    // A local owner holds the context until it is open, so a failure leaves decoder null and frees
    // the context.
    CodecContextPtr opening(avcodec_alloc_context3(codec));
    if (!opening) throw std::bad_alloc();
    int result = avcodec_parameters_to_context(opening.get(), stream->codecpar);
    if (result < 0) FailFor(file.name, result);
    opening->pkt_timebase = stream->time_base;
    opening->framerate = stream->avg_frame_rate;
    // The context keeps a pointer into this object, so the stream must stay at its address while
    // the decoder exists.
    opening->opaque = &frameEndsWrong;
    SetThreads(*opening); // the options can change it
    result = avcodec_open2(opening.get(), codec, options.Address());
    if (result < 0)
        Fail(result, "Error while opening decoder for input stream %s: %s", Name().c_str(),
             ErrorText(result).c_str());
    // avcodec_open2 removes the entries that it has used, so what is left in the dictionary was
    // not understood.
    CheckUnusedOptions(options);
    // Only the number of channels is known here. Two channels become stereo, unless guessLayoutMax
    // is below 2.
    if (Type() == AVMEDIA_TYPE_AUDIO && opening->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC &&
        opening->ch_layout.nb_channels > 0 && opening->ch_layout.nb_channels <= guessLayoutMax)
        av_channel_layout_default(&opening->ch_layout, opening->ch_layout.nb_channels);
    decoder = std::move(opening);
    frame = NewFrame();
}

void InputStream::Process(const AVPacket* packet)
{
    if (packet) FollowClock(*packet);
    // The null packet goes to the decoder even if all filter graphs have ended, because the decode
    // methods also pass the end on to the receivers.
    if (decoder && (!packet || IsNeeded()))
        Type() == AVMEDIA_TYPE_SUBTITLE ? DecodeSubtitles(packet) : DecodeFrames(packet);
    for (CopiedStream* copy : copies) packet ? copy->Copy(*packet) : copy->End();
}

// Returns false after the end of a cut.
bool InputStream::IsNeeded() const
{
    return !subtitles.empty() || canvas ||
           std::ranges::any_of(filters, [](auto filter) { return !filter->graph.HasEnded(); });
}

// Prefers the decoding time of the packet, then the end predicted from the previous packet, and
// only then the presentation time. At 25 pictures per second, picture is 40000. A first packet
// with only a presentation time of 80000 microseconds and a video_delay of 2 gets position 0, and
// nextPosition becomes 40000 if it has no duration.
void InputStream::FollowClock(const AVPacket& packet)
{
    const AVRational rate = stream->avg_frame_rate;
    const bool hasRate = Type() == AVMEDIA_TYPE_VIDEO && rate.num > 0 && rate.den > 0;
    const int64_t picture = hasRate ? av_rescale(AV_TIME_BASE, rate.den, rate.num) : 0;
    if (packet.dts != AV_NOPTS_VALUE)
        position = av_rescale_q(packet.dts, stream->time_base, AV_TIME_BASE_Q);
    else if (nextPosition != AV_NOPTS_VALUE)
        position = nextPosition;
    else
        // Pictures that are shown in another order are decoded earlier.
        position =
            (packet.pts != AV_NOPTS_VALUE ? av_rescale_q(packet.pts, stream->time_base, AV_TIME_BASE_Q) : 0) -
            stream->codecpar->video_delay * picture;

    int64_t duration = av_rescale_q(packet.duration, stream->time_base, AV_TIME_BASE_Q);
    if (!duration) duration = picture;
    nextPosition = position + duration;
}

void InputStream::ReportDecodeError(int code)
{
    // Counted before the test below, so a count of 1 there means that this is the first error.
    ++decodeErrors;
    // After a seek, the first sound may be the rest of a frame.
    const bool isRest =
        file.seekedTo && Type() == AVMEDIA_TYPE_AUDIO && decodedFrames == 0 && decodeErrors == 1;
    if (!isRest) file.isDamaged = true;
    if (file.settings.exitOnError)
        Fail(code, "Error while decoding stream %s: %s", Name().c_str(), ErrorText(code).c_str());
    Log(AV_LOG_ERROR, "Error while decoding stream %s: %s\n", Name().c_str(), ErrorText(code).c_str());
}

// Some encoders fill up all frames with unused bits, but damage affects only a few frames in a row.
bool InputStream::HasDamagedFrames() const
{
    constexpr int mostOfDamage = 8;
    // With 100 frames, a longest run of 3 counts as damage, but a run of 100 exceeds the limit of
    // 8 and is taken for the encoder's habit. With 4 frames the limit is 2.
    return mostWrongEnds > 0 && mostWrongEnds <= std::min<int64_t>(mostOfDamage, decodedFrames / 2);
}

void InputStream::DecodeFrames(const AVPacket* packet)
{
    const BenchmarkPoint point(file.settings.benchmarkAll, "decode", file.index, stream->index);
    if (packet) aviTimes.Add(*packet);
    // One packet can yield no frame or several, so the loop below receives until the decoder wants
    // more input or is drained. A null packet starts the draining.
    int result = avcodec_send_packet(decoder.get(), packet);
    if (result < 0 && result != AVERROR_EOF) ReportDecodeError(result);
    while ((result = avcodec_receive_frame(decoder.get(), frame.get())) >= 0) {
        ++decodedFrames;
        // Decoders conceal damage. After a seek, missing reference pictures are normal.
        file.isDamaged |= frame->decode_error_flags & ~FF_DECODE_ERROR_MISSING_REFERENCE;
        aviTimes.Correct(*frame, *decoder);
        Type() == AVMEDIA_TYPE_VIDEO ? SetVideoTime(*frame) : SetAudioTime(*frame);
        // The clone shares the picture data but has its own fields, so its time can be changed
        // later. It is taken after SetVideoTime, which gives it a valid time to compare with.
        if (isAvi && Type() == AVMEDIA_TYPE_VIDEO) lastPicture.reset(av_frame_clone(frame.get()));
        for (FilterInput* filter : filters) filter->Send(*frame, filter != filters.back());
    }
    // Reads the flag and clears it for the next packet. A packet that leaves it unset breaks the
    // run.
    wrongEnds = std::exchange(frameEndsWrong, false) ? wrongEnds + 1 : 0;
    mostWrongEnds = std::max(mostWrongEnds, wrongEnds);
    // Judged only at the end, because the limit depends on the number of all decoded frames.
    if (!packet && HasDamagedFrames()) file.isDamaged = true;
    av_frame_unref(frame.get());
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF) ReportDecodeError(result);
    if (packet) return;
    // Sent only if its time is later than the picture's own, and before End closes the filters.
    if (lastPicture && lastPictureTime != AV_NOPTS_VALUE && lastPictureTime > lastPicture->pts) {
        lastPicture->pts = lastPictureTime;
        for (FilterInput* filter : filters) filter->Send(*lastPicture, true);
    }
    for (FilterInput* filter : filters) filter->End();
}

void InputStream::SetVideoTime(AVFrame& picture)
{
    picture.pts = picture.best_effort_timestamp;
    if (picture.pts == AV_NOPTS_VALUE) picture.pts = nextPts == AV_NOPTS_VALUE ? 0 : nextPts;
    int64_t duration = picture.pkt_duration;
    const AVRational rate = stream->avg_frame_rate;
    if (duration <= 0 && rate.num > 0 && rate.den > 0)
        duration = av_rescale_q(1, av_inv_q(rate), stream->time_base);
    // With a time base of 1/90000 and 25 pictures per second, a picture at 7200 without a duration
    // lasts 3600, so nextPts becomes 10800.
    nextPts = picture.pts + std::max<int64_t>(duration, 0);
    if (file.settings.debugTs && IsReporting())
        Log(AV_LOG_INFO, "decoder -> ist_index:%d type:video %s %s keyframe:%d frame_type:%d\n",
            file.firstStreamIndex + stream->index,
            NamedTimeText("frame_pts", picture.pts, stream->time_base).c_str(),
            NamedTimeText("best_effort_ts", picture.best_effort_timestamp, stream->time_base).c_str(),
            picture.key_frame, picture.pict_type);

    if (topFieldFirst >= 0) picture.top_field_first = topFieldFirst;
    // Filters would otherwise assume the matrix of small films.
    if (picture.colorspace == AVCOL_SPC_UNSPECIFIED)
        picture.colorspace = UsualMatrix(picture.width, picture.height);
    picture.sample_aspect_ratio = av_guess_sample_aspect_ratio(file.context.get(), stream, &picture);
    picture.pict_type = AV_PICTURE_TYPE_NONE; // lets the encoder choose the type
}

void InputStream::SetAudioTime(AVFrame& samples)
{
    if (samples.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC && samples.ch_layout.nb_channels <= guessLayoutMax)
        av_channel_layout_default(&samples.ch_layout, samples.ch_layout.nb_channels);
    const AVRational sampleTime{1, std::max(samples.sample_rate, 1)};
    // From the second frame on, the counted time replaces the one from the decoder.
    if (nextPts != AV_NOPTS_VALUE && CountsSamples()) samples.pts = nextPts;
    if (samples.pts == AV_NOPTS_VALUE) samples.pts = nextPts == AV_NOPTS_VALUE ? 0 : nextPts;
    // Must come before the conversion below, which changes the unit of pts from the stream's time
    // base to samples. In a time base of 1/1000, 1024 samples at 44100 Hz round to 23, which would
    // be sample 1014; lastSampleTime lets the second frame start at 1024 instead.
    nextPts = samples.pts + av_rescale_q(samples.nb_samples, sampleTime, stream->time_base);
    // Replaces the rounded times of the file by exact ones, so that there are no gaps between the samples.
    samples.pts = av_rescale_delta(stream->time_base, samples.pts, sampleTime, samples.nb_samples,
                                   &lastSampleTime, sampleTime);
}

void InputStream::DecodeSubtitles(const AVPacket* packet)
{
    // Stays empty at the end of the file, which asks the decoder for subtitles that it still
    // holds. The loop then repeats until it gets none, while a real packet takes a single pass.
    const PacketPtr input = NewPacket();
    if (packet && av_packet_ref(input.get(), packet) < 0) throw std::bad_alloc();
    for (;;) {
        Subtitle subtitle;
        int got = 0;
        const int result = avcodec_decode_subtitle2(decoder.get(), &subtitle, &got, input.get());
        if (result < 0) ReportDecodeError(result);
        std::optional<Subtitle> ready;
        if (result >= 0 && got) ready = std::move(subtitle);
        // Delays the output by one subtitle: the swap stores the new one and releases the one
        // before it. At the end, the pass without a new subtitle releases the last one.
        if (fixSubDuration && (ready || !packet)) {
            // The times are in microseconds and the display time in milliseconds. If one starts at
            // 1000000 with 5000 ms and the next at 3000000, it is cut to 2000 ms. A duration is
            // never extended.
            if (held && ready) {
                const auto shown =
                    static_cast<uint32_t>(std::max<int64_t>((ready->pts - held->pts) / 1000, 0));
                if (shown < held->end_display_time) {
                    av_log(decoder.get(), AV_LOG_DEBUG, "Subtitle duration reduced from %d to %d\n",
                           int(held->end_display_time), int(shown));
                    held->end_display_time = shown;
                }
            }
            std::swap(held, ready);
        }
        // The canvas also gets subtitles without rectangles, which the encoders below do not.
        if (ready && canvas) canvas->Show(&*ready);
        if (ready && ready->num_rects)
            for (SubtitleStream* output : subtitles) output->Encode(*ready);
        if (packet || !got) break;
    }
    if (packet) return;
    // The receivers end only after the loop has released the held subtitle.
    for (SubtitleStream* output : subtitles) output->End();
    if (canvas) canvas->End();
    for (FilterInput* filter : filters) filter->End();
}
