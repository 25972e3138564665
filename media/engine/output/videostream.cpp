/*
 * Encodes the pictures of a video stream and places them on a grid whose unit is one frame of the
 * output. The constructor reads the options, FiltersBefore turns some of them into filter steps,
 * and Prepare completes the encoder settings from the end of the filter graph. Encode holds each
 * picture back until the next one shows how many places it fills, and EncodeHeld then writes it
 * once or repeatedly. The member place, the position of the held picture, ties these methods
 * together. PacketIsReady evaluates the finished packets for the log of a first pass and the
 * statistics.
 */
#include "media/engine/output/videostream.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>

#include "media/engine/codecs.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/localfile.h"
#include "media/engine/output/outputfile.h"

namespace {

// Reads 64 numbers, separated by commas.
uint16_t* ParseMatrix(const CString& text)
{
    // Allocated by the library's own function because the encoder context takes the matrix over
    // and frees it.
    auto matrix = static_cast<uint16_t*>(av_calloc(64, sizeof(uint16_t)));
    if (!matrix) throw std::bad_alloc();
    const char* rest = text.c_str();
    for (int i = 0; i < 64; ++i) {
        matrix[i] = static_cast<uint16_t>(std::atoi(rest));
        const char* comma = std::strchr(rest, ',');
        // The last number needs no comma, so 63 commas are enough.
        if (i < 63 && !comma) {
            // Nothing else owns the array yet, so it has to be freed before failing.
            av_free(matrix);
            Fail(AVERROR(EINVAL), "Syntax error in matrix \"%s\" at coeff %d", text.c_str(), i);
        }
        rest = comma + 1;
    }
    return matrix;
}

// Returns the pixel formats that the encoder supports, or nothing if it supports all.
std::vector<AVPixelFormat> PixelFormatsOf(const AVCodec& codec, const char* strictness)
{
    std::vector<AVPixelFormat> formats;
    // A null list means that the codec states no restriction; the result is then empty.
    for (auto format = codec.pix_fmts; format && *format != AV_PIX_FMT_NONE; ++format)
        formats.push_back(*format);
    // JPEG uses the full colour range. The limited range requires "-strict unofficial" or lower.
    const bool isJpeg = codec.id == AV_CODEC_ID_MJPEG || codec.id == AV_CODEC_ID_LJPEG;
    // The first character decides: a minus begins levels such as "-1", and the letters begin
    // "unofficial" and "experimental".
    if (isJpeg && !(strictness && std::strchr("-ue", *strictness)))
        std::erase_if(formats, [](AVPixelFormat format) {
            return format == AV_PIX_FMT_YUV420P || format == AV_PIX_FMT_YUV422P ||
                   format == AV_PIX_FMT_YUV444P;
        });
    return formats;
}

// Gives "yuv420p|yuv422p", the form in which the format filter takes alternatives. An empty list
// gives an empty text, and FiltersBefore then adds no step.
CString JoinPixelFormats(const std::vector<AVPixelFormat>& formats)
{
    CString names;
    for (const AVPixelFormat format : formats)
        names += (names.empty() ? "" : "|") + CString(av_get_pix_fmt_name(format));
    return names;
}

// Returns the requested format or, if it isn't supported, the most similar one.
AVPixelFormat ChoosePixelFormat(const AVCodec& codec, const std::vector<AVPixelFormat>& formats,
                                AVPixelFormat wanted)
{
    if (formats.empty() || std::ranges::find(formats, wanted) != formats.end()) return wanted;
    // With no format as one of the two candidates, the library returns the other, so the first
    // comparison simply takes the first format.
    AVPixelFormat best = AV_PIX_FMT_NONE;
    const AVPixFmtDescriptor* description = av_pix_fmt_desc_get(wanted);
    // Makes the loss of transparency count against a candidate, but only if the wanted format has
    // any.
    const bool hasAlpha = description && description->flags & AV_PIX_FMT_FLAG_ALPHA;
    for (const AVPixelFormat format : formats)
        best = av_find_best_pix_fmt_of_2(best, format, wanted, hasAlpha, nullptr);
    Log(AV_LOG_WARNING, "Incompatible pixel format '%s' for codec '%s', auto-selecting format '%s'\n",
        av_get_pix_fmt_name(wanted), codec.name, av_get_pix_fmt_name(best));
    return best;
}

} // namespace

VideoStream::VideoStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options)
    : EncodedStream(file, stream, codec, options)
{
    AVFormatContext* context = file.context.get();
    if (const CString rate = ValueFor(options.frameRates, context, stream);
        !rate.empty() && av_parse_video_rate(&frameRate, rate.c_str()) < 0)
        Fail(AVERROR(EINVAL), "Invalid frame rate value: %s", rate.c_str());
    forceFps = ValueFor(options.forceFps, context, stream);
    // -1 means not set; PreparePicture then keeps the field order of the picture.
    topFieldFirst = ValueFor(options.topFieldFirst, context, stream, -1);
    keyFrames.text = ValueFor(options.forcedKeyFrames, context, stream);
    pass = ValueFor(options.passes, context, stream);
    passLogFile = ValueFor(options.passLogFiles, context, stream, CString("ffmpeg2pass"));
    ReadPictureOptions(options);
    ReadRateControlOptions(options);
}

VideoStream::~VideoStream()
{
    // The text comes from PreparePasses. The library leaves freeing stats_in to the user of the
    // context.
    if (encoder) av_freep(&encoder->stats_in);
}

void VideoStream::ReadPictureOptions(const FileOptions& options)
{
    AVFormatContext* context = file.context.get();
    // Until Prepare runs, width and height of the encoder hold the requested size, which
    // FiltersBefore turns into a scale step. Zero means no request.
    if (const CString size = ValueFor(options.frameSizes, context, stream);
        !size.empty() && av_parse_video_size(&encoder->width, &encoder->height, size.c_str()) < 0)
        Fail(AVERROR(EINVAL), "Invalid frame size: %s.", size.c_str());
    if (const CString ratio = ValueFor(options.frameAspectRatios, context, stream); !ratio.empty()) {
        if (av_parse_ratio(&aspectRatio, ratio.c_str(), 255, 0, nullptr) < 0 || aspectRatio.num <= 0 ||
            aspectRatio.den <= 0)
            Fail(AVERROR(EINVAL), "Invalid aspect ratio: %s", ratio.c_str());
    }
    if (CString format = ValueFor(options.framePixelFormats, context, stream); !format.empty()) {
        // "+yuv420p" asks for exactly this format, without a similar one as replacement. A "+"
        // alone leaves no name: pix_fmt becomes AV_PIX_FMT_NONE, and FiltersBefore adds no format
        // step, so the pictures keep the format they have.
        keepPixelFormat = format[0] == '+';
        if (keepPixelFormat) format.erase(0, 1);
        encoder->pix_fmt = format.empty() ? AV_PIX_FMT_NONE : av_get_pix_fmt(format.c_str());
        if (!format.empty() && encoder->pix_fmt == AV_PIX_FMT_NONE)
            Fail(AVERROR(EINVAL), "Unknown pixel format requested: %s.", format.c_str());
    }
}

void VideoStream::ReadRateControlOptions(const FileOptions& options)
{
    AVFormatContext* context = file.context.get();
    encoder->bits_per_raw_sample = file.settings.bitsPerRawSample;
    // The setting is in bits, while the encoder expects the number above 8: 10 bits become 2.
    encoder->intra_dc_precision = file.settings.intraDcPrecision - 8;
    if (file.settings.intraOnly) encoder->gop_size = 0;
    // Makes the encoder report the errors that PeakSignalToNoise needs.
    if (file.settings.psnr) encoder->flags |= AV_CODEC_FLAG_PSNR;
    if (const CString matrix = ValueFor(options.intraMatrices, context, stream); !matrix.empty())
        encoder->intra_matrix = ParseMatrix(matrix);
    if (const CString matrix = ValueFor(options.interMatrices, context, stream); !matrix.empty())
        encoder->inter_matrix = ParseMatrix(matrix);

    // Ranges of frames separated by slashes. "0,100,5/101,200,-50" gives frames 0 to 100 the fixed
    // quantiser 5 and frames 101 to 200 the quality factor 0.5.
    const CString overrides = ValueFor(options.rcOverrides, context, stream);
    for (const char* rest = overrides.c_str(); *rest;) {
        int start = 0, end = 0, quality = 0;
        if (std::sscanf(rest, "%d,%d,%d", &start, &end, &quality) != 3)
            Fail(AVERROR(EINVAL), "error parsing rc_override");
        const auto grown = static_cast<RcOverride*>(
            av_realloc_array(encoder->rc_override, encoder->rc_override_count + 1, sizeof(RcOverride)));
        if (!grown) throw std::bad_alloc();
        // Stored only after the check, because a failed reallocation leaves the old array valid
        // and owned by the encoder.
        encoder->rc_override = grown;
        grown[encoder->rc_override_count++] =
            quality > 0 ? RcOverride{start, end, quality, 1}
                        : RcOverride{start, end, 0, -static_cast<float>(quality) / 100};
        const char* slash = std::strchr(rest, '/');
        rest = slash ? slash + 1 : "";
    }
}

// The order matters: first the requested size, then the even size for H.264, then the pixel
// format. A picture of 853x480 leaves the second step as 852x480, either scaled or without its
// last column.
EncodedStream::FilterSteps VideoStream::FiltersBefore() const
{
    FilterSteps steps = EncodedStream::FiltersBefore();
    if (encoder->width && encoder->height)
        steps.push_back(
            {"scale", Format("%d:%d:%s", encoder->width, encoder->height, scalerOptions.c_str())});
    // H.264 needs an even size. Scaling could also convert a format that must be kept.
    if (codec->id == AV_CODEC_ID_H264)
        steps.push_back(
            {keepPixelFormat ? "crop" : "scale",
             Format("trunc(iw/2)*2:trunc(ih/2)*2:%s", keepPixelFormat ? "0:0" : scalerOptions.c_str())});
    const auto known = PixelFormatsOf(*codec, codecOptions.Get("strict"));
    const AVPixelFormat wanted = encoder->pix_fmt;
    // An open encoder can't change its format, so pix_fmt must then be delivered as it is, not
    // exchanged for a similar one.
    const bool isSettled = keepPixelFormat || avcodec_is_open(encoder.get());
    CString formats;
    if (wanted != AV_PIX_FMT_NONE)
        formats = av_get_pix_fmt_name(isSettled ? wanted : ChoosePixelFormat(*codec, known, wanted));
    else if (!keepPixelFormat)
        formats = JoinPixelFormats(known);
    if (!formats.empty()) steps.push_back({"format", formats});
    return steps;
}

void VideoStream::SetFrameRate(AVFilterContext* sink)
{
    // A requested rate comes first, then the one of the filter graph, and 25 if neither is usable.
    if (!frameRate.num) frameRate = av_buffersink_get_frame_rate(sink);
    if (frameRate.num <= 0 || frameRate.den <= 0) frameRate = {25, 1};
    // Rounds to the nearest rate that the codec allows, unless the rate is forced.
    if (codec->supported_framerates && !forceFps)
        frameRate =
            codec->supported_framerates[av_find_nearest_q_idx(frameRate, codec->supported_framerates)];
    // The time base of MPEG-4 has only 16 bits.
    if (codec->id == AV_CODEC_ID_MPEG4)
        av_reduce(&frameRate.num, &frameRate.den, frameRate.num, frameRate.den, 65535);
    encoder->framerate = frameRate;
    // One unit of encoder time is one frame, so place can serve directly as pts.
    encoder->time_base = av_inv_q(frameRate);
    stream->avg_frame_rate = frameRate;
    // True above 1000 frames per second, where a constant rate may need a great many repeated
    // pictures.
    if (av_q2d(encoder->time_base) < 0.001 && SyncMethod() == SyncConstantRate)
        Log(AV_LOG_WARNING, "Frame rate very high for a muxer not efficiently supporting it.\n"
                            "Please consider specifying a lower frame rate, a different muxer or -vsync 2\n");
}

// A conversion keeps the colour space. For pictures from the program, sets the one that players assume for
// the size, since not every format can store it.
void VideoStream::SetColours()
{
    // Leaves out RGB, palette and grey formats, for which a YUV matrix has no meaning.
    const auto isYuv = [](AVPixelFormat format) {
        const AVPixFmtDescriptor* description = av_pix_fmt_desc_get(format);
        return description && !(description->flags & (AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL)) &&
               description->nb_components >= 3;
    };
    if (!isYuv(encoder->pix_fmt)) return;
    // Has to be tested before input is used, since pushed pictures may come without a filter
    // graph.
    if (file.settings.isPushed) {
        // The "yuvj" formats are those with the full range.
        const bool isJpeg = CString(av_get_pix_fmt_name(encoder->pix_fmt)).starts_with("yuvj");
        encoder->colorspace = isJpeg ? AVCOL_SPC_BT470BG : UsualMatrix(encoder->width, encoder->height);
        encoder->color_range = isJpeg ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
        encoder->color_primaries = AVCOL_PRI_BT709; // the colours of a screen
        encoder->color_trc = AVCOL_TRC_BT709;
        return;
    }
    // With several inputs there is no single source whose colours could be taken over.
    if (input->graph.inputs.size() != 1) return;
    const InputStream& source = input->graph.inputs.front()->stream;
    if (!source.decoder || !isYuv(source.decoder->pix_fmt)) return;
    encoder->color_range = source.decoder->color_range;
    encoder->color_primaries = source.decoder->color_primaries;
    encoder->color_trc = source.decoder->color_trc;
    encoder->colorspace = source.decoder->colorspace;
    encoder->chroma_sample_location = source.decoder->chroma_sample_location;
    // If HDR is converted, the values copied from the source no longer describe the picture and
    // are replaced below.
    if (!file.settings.convertHdr || HasScreenColors(encoder->color_trc, encoder->color_primaries)) return;
    encoder->color_range = AVCOL_RANGE_MPEG;
    encoder->color_primaries = AVCOL_PRI_BT709;
    encoder->color_trc = AVCOL_TRC_BT709;
    encoder->colorspace = UsualMatrix(encoder->width, encoder->height);
}

// Size and pixel format are read first, because the aspect ratio and SetColours depend on them.
// They replace the requested values with what the filters really deliver.
void VideoStream::Prepare(AVFilterContext* sink)
{
    encoder->width = av_buffersink_get_w(sink);
    encoder->height = av_buffersink_get_h(sink);
    encoder->pix_fmt = static_cast<AVPixelFormat>(av_buffersink_get_format(sink));
    encoder->sample_aspect_ratio = av_buffersink_get_sample_aspect_ratio(sink);
    // For 16:9 at 720x576, 16/9 * 576/720 gives pixels of 64:45.
    if (aspectRatio.num) // converts the aspect ratio of the picture to that of a pixel
        encoder->sample_aspect_ratio = av_mul_q(aspectRatio, {encoder->height, encoder->width});
    stream->sample_aspect_ratio = encoder->sample_aspect_ratio;
    SetFrameRate(sink);
    SetColours();
    keyFrames.Parse(*file.context);
    if (pass) PreparePasses();
}

void VideoStream::PreparePasses()
{
    // A bit mask: 1 writes the log, 2 reads it, and 3 does both.
    if (pass & 1) encoder->flags |= AV_CODEC_FLAG_PASS1;
    if (pass & 2) encoder->flags |= AV_CODEC_FLAG_PASS2;
    const CString name = Format("%s-%d.log", passLogFile.c_str(), stream->index);
    // This encoder reads and writes its log itself, so neither stats_in nor passLog is used for
    // it.
    if (CString(codec->name) == "libx264") return codecOptions.Set("stats", name, AV_DICT_DONT_OVERWRITE);
    // Comes before the writing, because with pass 3 both use the same file.
    if (pass & 2) {
        std::ifstream log(LocalPath(name), std::ios::binary);
        const CString text((std::istreambuf_iterator<char>(log)), {});
        // Reading through the buffer iterator doesn't mark the end of the file as an error, so
        // this still detects a file that couldn't be opened.
        if (!log) Fail(AVERROR(EIO), "Error reading log file '%s' for pass-2 encoding", name.c_str());
        encoder->stats_in = av_strdup(text.c_str());
    }
    if (pass & 1) {
        passLog = OpenForWriting(name);
        if (!passLog)
            Fail(AVERROR(errno), "Cannot write log file '%s' for pass-1 encoding: %s", name.c_str(),
                 std::strerror(errno));
    }
}

// An explicit setting wins. Otherwise a format without variable rates gets a constant one, and a
// format without timestamps gets the pictures as they come.
VideoSync VideoStream::SyncMethod() const
{
    if (file.settings.videoSyncMethod != SyncAutomatic)
        return static_cast<VideoSync>(file.settings.videoSyncMethod);
    const int flags = file.context->oformat->flags;
    if (!(flags & AVFMT_VARIABLE_FPS)) return SyncConstantRate;
    return flags & AVFMT_NOTIMESTAMPS ? SyncPassthrough : SyncVariableRate;
}

// Returns the place of a new picture at the given time, counted in frames. The distance to the
// current place is the number of places that the held picture fills; if the result is the current
// place, Encode drops the held picture.
int64_t VideoStream::PlaceFor(double time) const
{
    const double ahead = time - static_cast<double>(place);
    const int64_t nearest = std::llrint(time);
    switch (SyncMethod()) {
    case SyncConstantRate: // the tolerance keeps irregular times from dropping and repeating by turns
        // With place 10, a time of 10.05 gives 10, 10.3 gives 11 and 12.6 gives 13.
        return ahead < 0.1 ? place : std::max(place + 1, nearest);
    case SyncVariableRate:
        // With place 10, 10.3 gives 10, 11.5 still gives 11 and 12.2 gives 12. Small deviations
        // thus don't open gaps.
        return ahead <= 0.4 ? place : ahead > 1.6 ? nearest : place + 1;
    case SyncDrop: // ignores the times of the source
        return place + 1;
    default:
        // Keeps every picture and moves it on if its time isn't later than the last one.
        return std::max(place + 1, nearest);
    }
}

// Takes the next picture, or null at the end of the stream, which writes the held picture and
// flushes the encoder.
void VideoStream::Encode(AVFrame* picture)
{
    if (!picture) {
        // Shows the last picture as long as the previous ones.
        const double left = heldUntil - static_cast<double>(place);
        const bool mayDrop = SyncMethod() == SyncConstantRate || SyncMethod() == SyncVariableRate;
        // The last picture is left out if hardly any time remains for it, but not if it would be
        // the only one or if the method doesn't drop pictures.
        if (held && !isHeldEncoded && (left > 0.01 || !frameNumber || !mayDrop))
            EncodeHeld(std::max<int64_t>(std::llrint(left), 1));
        return SendToEncoder(nullptr);
    }
    const bool isPushed = picture->pts == AV_NOPTS_VALUE;
    // A pushed picture has no time and is simply counted: with one held at place 7 and 2 skipped,
    // it gets 10. The exchange resets the count. Other pictures use the time from the filter
    // graph.
    const double time =
        isPushed ? static_cast<double>(place + (held != nullptr) + std::exchange(skipped, 0)) : sinkTime;
    if (held) {
        const int64_t next = PlaceFor(time);
        // After such a jump the new picture is dropped, while the held one and its place stay as
        // they are.
        if (static_cast<double>(next - place) > file.settings.dtsErrorThreshold * 30) {
            Log(AV_LOG_ERROR, "%" PRId64 " frame duplication too large, skipping\n", next - place - 1);
            ++dropped;
            return;
        }
        // The held picture is the one that is lost; the newer one takes over its place below.
        if (next <= place) {
            ++dropped;
            Log(AV_LOG_VERBOSE, "*** drop!\n");
        } else if (!isHeldEncoded) {
            // With place 10 and next 13, the held picture fills the places 10, 11 and 12.
            EncodeHeld(next - place);
        }
        // Releasing the picture keeps the final call from encoding it again.
        if (hasEnded) return held.reset();
        place = next;
    } else if (SyncMethod() == SyncVariableRate || SyncMethod() == SyncPassthrough) {
        // The first picture starts at its own time, but not before 0. With the other methods place
        // stays, so the first picture also covers the time before it.
        place = std::max<int64_t>(std::llrint(time), 0);
    }
    // Follows the update of place, from which Hold calculates the position.
    Hold(*picture, time);
    // A recording must not lose the last picture in a crash, so it doesn't wait for the next one.
    isHeldEncoded = isPushed && file.settings.inPlace && SyncMethod() == SyncVariableRate;
    if (isHeldEncoded) EncodeHeld(1);
}

// Keeps the picture until its duration is known.
void VideoStream::Hold(const AVFrame& picture, double time)
{
    if (!held) held = NewFrame();
    // The frame object is reused and must be empty before it takes a new reference. The picture
    // data is shared, not copied.
    av_frame_unref(held.get());
    if (av_frame_ref(held.get(), &picture) < 0) throw std::bad_alloc();
    const AVRational rate = input ? av_buffersink_get_frame_rate(input->sink) : AVRational{};
    // One picture of the filter graph can last several output frames: at 50 frames per second from
    // a graph with 25, a picture at time 10 lasts until 12. Without a known rate it lasts one
    // frame.
    heldUntil = time + (rate.num > 0 ? av_q2d(frameRate) / av_q2d(rate) : 1);
    position = av_rescale_q(place + 1, encoder->time_base, AV_TIME_BASE_Q);
}

void VideoStream::EncodeHeld(int64_t places)
{
    const VideoSync method = SyncMethod();
    // The other methods write a picture once, however large the gap to the next one is.
    if (method != SyncConstantRate && method != SyncVariableRate) places = 1;
    const auto timeOf = [&](int64_t i) {
        return av_rescale_q(place + i, encoder->time_base, AV_TIME_BASE_Q);
    };
    const int64_t before = duplicated;
    for (int64_t i = 0; i < places && !IsFull(); ++i) {
        const int64_t time = timeOf(i);
        if (!IsWithinLimits(time)) return;
        // With a variable rate, a cut film would otherwise end where its last picture begins.
        const bool isEnd = file.recordingTime != INT64_MAX && timeOf(i + 1) >= file.recordingTime;
        // A variable rate needs no repetitions, as the next pts already shows the duration. The
        // loop still runs through the places to find the one that reaches the recording time,
        // where the picture is written once more.
        if (i > 0 && method == SyncVariableRate && !isEnd) continue;
        // Checks this regularly, because a still picture may be repeated for hours.
        if (i >= 100 && file.settings.IsStopped()) return Close();
        held->pts = place + i;
        const bool isForced = keyFrames.IsDue(time);
        if (isForced) Log(AV_LOG_DEBUG, "Forced keyframe at time %f\n", static_cast<double>(time) / 1e6);
        // Has to be reset too, because the same frame object is sent again for repetitions.
        held->pict_type = isForced ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
        PreparePicture(*held);
        SendToEncoder(held.get());
        ++frameNumber;
        // The first round is the picture itself; only further ones count as duplicates.
        duplicated += i > 0;
    }
    if (duplicated > before) Log(AV_LOG_VERBOSE, "*** %" PRId64 " dup!\n", duplicated - before);
}

// Changes the properties of the held reference, so the picture given to Encode isn't affected.
void VideoStream::PreparePicture(AVFrame& picture)
{
    picture.quality = encoder->global_quality;
    if (picture.interlaced_frame) {
        if (topFieldFirst >= 0) picture.top_field_first = topFieldFirst;
        const bool isMjpeg = codec->id == AV_CODEC_ID_MJPEG;
        encoder->field_order = picture.top_field_first ? (isMjpeg ? AV_FIELD_TT : AV_FIELD_TB)
                                                       : (isMjpeg ? AV_FIELD_BB : AV_FIELD_BT);
    } else
        encoder->field_order = AV_FIELD_PROGRESSIVE;
}

// A 32-bit quality, the picture type, a count and, from byte 8, that number of 64-bit errors.
void VideoStream::ReadQuality(const AVPacket& packet)
{
    size_t size = 0;
    const uint8_t* data = av_packet_get_side_data(&packet, AV_PKT_DATA_QUALITY_STATS, &size);
    // A first guess from the packet flag, which stays if the encoder reports no type.
    pictureType = packet.flags & AV_PKT_FLAG_KEY ? 'I' : 'P';
    if (!data || size < 8) return;
    // The encoder reports lambda units, 118 for each step of the quantiser, so 236 means 2.
    quality = static_cast<int32_t>(AV_RL32(data)) / static_cast<double>(FF_QP2LAMBDA);
    if (data[4]) pictureType = av_get_picture_type_char(static_cast<AVPictureType>(data[4]));
    // Error i ends at byte 16 + 8 * i, so three errors need 32 bytes. Data that is shorter than
    // its count claims is read only as far as it goes.
    for (size_t i = 0; i < errors.size() && i < data[5] && size >= 16 + 8 * i; ++i) {
        errors[i] = static_cast<double>(AV_RL64(data + 8 + 8 * i));
        allErrors[i] += errors[i];
    }
}

// Returns the values for Y, U, V and the three together, for the last picture or for the whole
// stream. Without any error the result is infinite.
std::array<double, 4> VideoStream::PeakSignalToNoise(bool ofAll) const
{
    const std::array<double, 3>& sums = ofAll ? allErrors : errors;
    // The largest possible squared error with 8 bits, 255 * 255 for each pixel; an average squared
    // error of 1 gives about 48.13 dB. The chroma planes count as a quarter of the size each,
    // hence the factor 1.5 for the sum. Multiplying by 255.0 early keeps the product out of
    // integer range.
    const double luma = encoder->width * 255.0 * 255 * encoder->height *
                        (ofAll ? static_cast<double>(std::max<int64_t>(frameNumber, 1)) : 1);
    const auto decibels = [](double error, double scale) { return -10 * std::log10(error / scale); };
    return {decibels(sums[0], luma), decibels(sums[1], luma / 4), decibels(sums[2], luma / 4),
            decibels(sums[0] + sums[1] + sums[2], luma * 1.5)};
}

void VideoStream::PacketIsReady(const AVPacket& packet)
{
    // Comes first, because WriteStatistics prints the quality, errors and picture type that it
    // stores.
    ReadQuality(packet);
    if (passLog && encoder->stats_out) std::fputs(encoder->stats_out, passLog.get());
    if (!file.settings.videoStatsFile.empty()) WriteStatistics(packet);
}

void VideoStream::WriteStatistics(const AVPacket& packet)
{
    // Opened with the first packet, so a stream without packets opens no statistics file.
    if (!statistics) {
        statistics = OpenForWriting(file.settings.videoStatsFile);
        if (!statistics) FailFor(file.settings.videoStatsFile, AVERROR(errno));
    }
    const double frame = av_q2d(encoder->time_base);
    // The pts must still be in the time base of the encoder. The lower limit avoids a division by
    // zero for the average rate at pts 0.
    const double time = std::max(static_cast<double>(packet.pts) * frame, 0.01);
    const double written = static_cast<double>(bytes + packet.size);
    const CString noise =
        file.settings.psnr ? Format("PSNR= %6.2f ", PeakSignalToNoise(false)[0]) : CString();
    // The rate of a single packet treats it as lasting one frame: 5000 bytes at 25 frames per
    // second are 1000 kbits/s.
    std::fprintf(statistics.get(),
                 "frame= %5d q= %2.1f %sf_size= %6d s_size= %8.0fkB time= %0.3f br= %7.1fkbits/s avg_br= "
                 "%7.1fkbits/s type= %c\n",
                 ++describedPackets, quality, noise.c_str(), packet.size, written / 1024, time,
                 packet.size * 8 / frame / 1000, written * 8 / time / 1000, pictureType);
}
