/*
 * Opens a file, pipe or capture device, moves to the wanted start and reads it packet by packet.
 * The constructor opens the source, seeks, and then creates the streams. Each call of Step reads
 * at most one packet, corrects its key frame flag and its times, and passes it to its stream; at
 * the end, the used streams get a null packet instead. The times of all streams share tsOffset,
 * which turns times of the file into times of the job and is changed when a start or a clock
 * proves different. Signs of damage are collected in isDamaged while reading goes on.
 */
#include "media/engine/input/inputfile.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "media/engine/input/asfpackets.h"
#include "media/engine/input/keyframeflags.h"
#include "media/engine/input/selfcontained.h"
#include "media/engine/input/soundtimes.h"
#include "media/engine/log.h"
#include "media/engine/output/localfile.h"
#ifdef _WIN32
#include "media/engine/input/sounddevice.h"
#endif

namespace {

// Searches the class of the format instead of an object, because nothing is open yet.
bool HasPrivateOption(const AVInputFormat* format, const char* name)
{
    return format && format->priv_class &&
           av_opt_find(const_cast<const AVClass**>(&format->priv_class), name, nullptr, 0,
                       AV_OPT_SEARCH_FAKE_OBJ);
}

// Returns how much earlier than a key frame the pictures that follow it in the file may be shown. They need
// the key frame before it. Some formats consider that when seeking.
int64_t LeadBeforeKeyFrames(const AVFormatContext& file)
{
    // With two delayed pictures at 25 frames per second, this is 80000 microseconds. The largest
    // value of all streams counts.
    int64_t lead = 0;
    for (const AVStream* stream : std::span(file.streams, file.nb_streams))
        if (const AVRational rate = stream->avg_frame_rate; rate.num > 0 && rate.den > 0)
            lead = std::max(
                lead, av_rescale(stream->codecpar->video_delay * int64_t{AV_TIME_BASE}, rate.den, rate.num));
    return file.iformat->flags & AVFMT_SEEK_TO_PTS ? 0 : lead;
}

// Passes the options for picture size and rates, which outputs also have, to the capture device.
void SetDemuxerOptions(FileOptions& options, const AVInputFormat* format)
{
    // If an option was given several times, its last value counts. Some are set only if the format
    // knows them, because the library leaves unknown ones in the dictionary, and Open checks what
    // is left there.
    Dictionary& target = options.formatOptions;
    if (!options.audioSampleRates.empty())
        target.Set("sample_rate", std::to_string(options.audioSampleRates.back().value));
    if (!options.audioChannels.empty() && HasPrivateOption(format, "channels"))
        target.Set("channels", std::to_string(options.audioChannels.back().value));
    if (!options.channelLayouts.empty() && HasPrivateOption(format, "ch_layout"))
        target.Set("ch_layout", options.channelLayouts.back().value);
    if (!options.frameRates.empty() && HasPrivateOption(format, "framerate"))
        target.Set("framerate", options.frameRates.back().value);
    if (!options.frameSizes.empty()) target.Set("video_size", options.frameSizes.back().value);
    if (!options.framePixelFormats.empty())
        target.Set("pixel_format", options.framePixelFormats.back().value);
}

} // namespace

// The name "-" stands for the standard input. The streams are created last, because Open must have
// found them first.
InputFile::InputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings)
    : index(index), name(name == "-" ? "pipe:" : name), settings(settings),
      rateEmulation(options.rateEmulation)
{
    Open(options);
    SeekToStart(options);
    for (unsigned i = 0; i < context->nb_streams; ++i) {
        AVStream* stream = context->streams[i];
        streams.push_back(std::make_unique<InputStream>(*this, stream, options));
        for (const auto& [specifier, target] : options.dumpAttachments)
            if (MatchesStream(context.get(), stream, specifier))
                DumpAttachment(*streams.back(), target, settings);
    }
}

int InputFile::OpenContext(const AVInputFormat* format, AVIOContext* stream, Dictionary& options)
{
    AVFormatContext* opened = avformat_alloc_context();
    if (!opened) throw std::bad_alloc();
    // If this is null, the library opens the name itself.
    opened->pb = stream;
    // A device without new data then returns EAGAIN instead of blocking, and Step reports that as
    // waiting.
    opened->flags |= AVFMT_FLAG_NONBLOCK;
    opened->interrupt_callback = settings.interrupt;
    // If opening fails, the library frees the context.
    const int result = avformat_open_input(&opened, name.c_str(), format, options.Address());
    if (result >= 0) context.reset(opened);
    return result;
}

void InputFile::Open(FileOptions& options)
{
    const AVInputFormat* format = nullptr;
    if (!options.format.empty() && !(format = av_find_input_format(options.format.c_str())))
        Fail(AVERROR_DEMUXER_NOT_FOUND, "Unknown input format: '%s'", options.format.c_str());
    SetDemuxerOptions(options, format);
    // The list limits only what the library may detect by itself. A format that was named
    // explicitly isn't restricted, and a list from the caller is kept.
    if (!format)
        options.formatOptions.Set("format_whitelist", SelfContainedFormats(), AV_DICT_DONT_OVERWRITE);
    // If a header announces larger pictures, it is damaged.
    options.codecOptions.Set("max_pixels", std::to_string(1 << 27), AV_DICT_DONT_OVERWRITE);

    int result = OpenContext(format, nullptr, options.formatOptions);
#ifdef _WIN32
    // If DirectShow can't open a sound source, it is recorded by SoundDevice and read as raw
    // 16-bit samples. Six characters are cut off the name, the length of "audio=".
    if (result < 0 && options.format == "dshow" && name.starts_with("audio=")) {
        const int rate = options.audioSampleRates.empty() ? 44100 : options.audioSampleRates.back().value;
        const int channels = options.audioChannels.empty() ? 2 : options.audioChannels.back().value;
        const auto device = std::make_shared<SoundDevice>(name.substr(6), rate, channels, settings.interrupt);
        // The member keeps the device alive while the context reads from its stream. It also tells
        // IsDevice that this is one, since the raw format doesn't look like a device.
        soundDevice = device;
        // The options for DirectShow mean nothing to the raw format, which needs just the rate and
        // the channels.
        options.formatOptions = {};
        options.formatOptions.Set("sample_rate", std::to_string(rate));
        options.formatOptions.Set("ch_layout", Format("%dc", channels));
        result = OpenContext(av_find_input_format("s16le"), device->Stream(), options.formatOptions);
    }
#endif
    if (result < 0) FailFor(name, result);
    CheckUnusedOptions(options.formatOptions);

    std::vector<Dictionary> decoderOptions;
    for (unsigned i = 0; i < context->nb_streams; ++i) {
        AVStream* stream = context->streams[i];
        decoderOptions.push_back(FilterCodecOptions(options.codecOptions, context.get(), stream,
                                                    stream->codecpar->codec_id, nullptr));
    }
    std::vector<AVDictionary*> handles;
    // The library takes one plain pointer for each stream and may replace it by what it didn't
    // use. So the dictionaries give up their ownership here, and the handles are freed after the
    // call, even if it failed.
    for (Dictionary& dictionary : decoderOptions)
        handles.push_back(std::exchange(*dictionary.Address(), nullptr));
    result = avformat_find_stream_info(context.get(), handles.empty() ? nullptr : handles.data());
    for (AVDictionary*& handle : handles) av_dict_free(&handle);
    if (result < 0) Fail(result, "%s: could not find codec parameters", name.c_str());
    // This opens the file a second time, so the reading position of the context doesn't move.
    flashTimes = FlashTimes(*context);
}

void InputFile::SeekToStart(const FileOptions& options)
{
    // The requested time counts from the beginning of the film, but the file's own times may begin
    // later than 0.
    int64_t start = options.startTime;
    if (context->start_time != AV_NOPTS_VALUE) start += context->start_time;
    if (options.startTime) {
        seekedTo = options.startTime;
        // Goes back by the lead, but not before the file's first time. If the file starts at 1.4 s
        // and the lead is 0.08 s, a start at 10 s seeks to 11.32 s, and one at 0.05 s seeks to 1.4
        // s instead of 1.37 s.
        const int64_t target = std::max(start - LeadBeforeKeyFrames(*context), start - seekedTo);
        // The target is also the upper limit, so reading begins at or before it. A failure only
        // gives a warning, and reading goes on from where the file is.
        if (avformat_seek_file(context.get(), -1, INT64_MIN, target, target, 0) < 0)
            Log(AV_LOG_WARNING, "%s: could not seek to position %0.3f\n", name.c_str(), start / 1e6);
    }
    // The times of the job start where reading starts.
    tsOffset = options.inputTsOffset - (settings.copyTs ? 0 : start);
    // The start in the times of the job. It equals the requested offset, unless the file's times
    // are copied; then the start is added.
    startsAt = start + tsOffset;
}

void InputFile::Step()
{
    isWaiting = false;
    const bool isAvi = std::string_view(context->iformat->name) == "avi";
    const int result = ReadFilledPacket(*context, *packet);
    // Nothing has ended. The caller can try again later.
    if (result == AVERROR(EAGAIN)) {
        isWaiting = true;
        return;
    }
    if (result < 0) {
        // AVERROR_EXIT comes from the interrupt callback, so it is neither reported nor counted as
        // damage.
        if (result != AVERROR_EOF && result != AVERROR_EXIT) {
            // A damaged file just ends, but a lost drive is an error. What a device has recorded is kept.
            const int failure = context->pb && !IsDevice() ? context->pb->error : 0;
            // The error of the byte stream distinguishes a failed read from content that can't be
            // parsed. The latter ends the job only if the settings say so.
            if (settings.exitOnError || (failure < 0 && failure != AVERROR_EOF)) FailFor(name, result);
            Log(AV_LOG_ERROR, "%s: %s\n", name.c_str(), ErrorText(result).c_str());
            isDamaged = true;
        }
        if (result == AVERROR_EOF) {
            if (EndsEarly())
                isDamaged = true;
            else if (isAvi)
                RepeatLastPictures();
        }
        // Every kind of end comes here, so the streams can still finish what they have received.
        return End();
    }
    const size_t stream = packet->stream_index;
    CorrectKeyFrameFlag(*packet, context->streams[stream]->codecpar->codec_id);
    // An AVI file that is cut off states only the remaining duration, but its last packet shows the real one.
    if (isAvi && stream < streams.size() && streams[stream]->IsUsed())
        isDamaged |= packet->flags & AV_PKT_FLAG_CORRUPT ||
                     streams[stream]->aviIndex.SkippedBefore(*streams[stream]->stream, *packet);
    if (settings.packetDump)
        av_pkt_dump_log2(nullptr, AV_LOG_DEBUG, packet.get(), settings.hexDump,
                         context->streams[packet->stream_index]);

    // Some formats add streams while reading. They are not used.
    if (stream >= std::max(streams.size(), reportedStreams)) ReportNewStream();
    if (stream < streams.size() && streams[stream]->IsUsed()) {
        // The order matters: the clock and the stream both use the corrected times.
        CorrectTimes(*streams[stream], *packet);
        if (rateEmulation) WaitForClock(*streams[stream]);
        streams[stream]->Process(packet.get());
        position = std::max(position, streams[stream]->position);
        // Streams with a canvas that got no packet now still learn how far the file has been read.
        for (auto& other : streams)
            if (other->canvas && other != streams[stream]) other->canvas->KeepUp(streams[stream]->position);
    }
    av_packet_unref(packet.get());
}

void InputFile::ReportNewStream()
{
    const AVStream& found = *context->streams[packet->stream_index];
    const char* type = av_get_media_type_string(found.codecpar->codec_type);
    Log(AV_LOG_WARNING, "New %s stream %d:%d at pos:%" PRId64 " and DTS:%ss\n", type ? type : "unknown",
        index, packet->stream_index, packet->pos, TimestampSecondsText(packet->dts, found.time_base).c_str());
    // Later packets of this stream are then no longer reported. After stream 3 the value is 4, and
    // only a stream with a higher index gives another warning.
    reportedStreams = packet->stream_index + 1;
}

// Returns whether the file ends before its stated duration. Estimated or measured durations don't count.
bool InputFile::EndsEarly() const
{
    if (context->duration <= 0 || context->duration_estimation_method != AVFMT_DURATION_FROM_STREAM)
        return false;
    // After a seek, the skipped part counts as read.
    int64_t stated = 0, read = seekedTo;
    for (const auto& input : streams) {
        // Unused streams and those without a known position can't tell how far the file was read.
        if (!input->IsUsed() || input->nextPosition == AV_NOPTS_VALUE) continue;
        const AVStream& stream = *input->stream;
        const int64_t length =
            stream.duration > 0 ? av_rescale_q(stream.duration, stream.time_base, AV_TIME_BASE_Q) : 0;
        stated = std::max(stated, length);
        // Subtracting the offset returns from the job's times to those of the file.
        read = std::max(read, input->nextPosition - tsOffset);
    }
    // Without durations of streams, that of the whole file is used. It counts only if all streams
    // are used, because an unused one could be the longest.
    if (!stated && std::ranges::all_of(streams, [](auto& input) { return input->IsUsed(); }))
        stated = context->duration;
    // Half a second or one percent may be missing, whichever is more: 0.5 s of a film of 20 s, but
    // 6 s of one of ten minutes.
    if (stated <= 0 || read >= stated - std::max<int64_t>(AV_TIME_BASE / 2, stated / 100)) return false;
    // A complete AVI file may end with repetitions of a picture, which have no packets.
    return std::string_view(context->iformat->name) != "avi" || IsCutShortAvi(LocalPath(name)) ||
           std::ranges::any_of(streams, [](auto& input) {
               return input->IsUsed() && input->aviIndex.SkippedAtEnd(*input->stream);
           });
}

void InputFile::RepeatLastPictures()
{
    // Called only for AVI files that seem complete. With a duration of 250 frames and no offset,
    // the last picture belongs to frame 249.
    for (auto& input : streams)
        if (input->Type() == AVMEDIA_TYPE_VIDEO && input->stream->duration > 0)
            input->lastPictureTime = av_rescale_q(tsOffset, AV_TIME_BASE_Q, input->stream->time_base) +
                                     input->stream->duration - 1;
}

void InputFile::Close()
{
    const auto milliseconds = [](int64_t time) { return time * 1000 / AV_TIME_BASE; };
    // Lost packets are searched only in the part that was read, and only if no damage is known
    // yet. This needs the context's format, so it must come before the reset.
    if (context && std::string_view(context->iformat->name) == "asf" && !isDamaged)
        isDamaged =
            HasLostAsfPackets(LocalPath(name), milliseconds(seekedTo), milliseconds(seekedTo + position));
    context.reset();
}

void InputFile::End()
{
    // A second call does nothing, so the streams get the null packet just once.
    if (std::exchange(hasEnded, true)) return;
    for (auto& stream : streams)
        if (stream->IsUsed()) stream->Process(nullptr);
}

bool InputFile::IsDevice() const
{
    const AVClass* kind = context->iformat->priv_class;
    return soundDevice || (kind && AV_IS_INPUT_DEVICE(kind->category));
}

// Reads and discards waiting packets for about 20 milliseconds and notes the first decoding time.
// CorrectTimes later closes the gap that this leaves. The limit is checked between packets, so a
// single read may take longer.
void InputFile::Skip()
{
    // Some sources never report their end.
    const int64_t until = av_gettime_relative() + 20000;
    while (av_gettime_relative() < until && av_read_frame(context.get(), packet.get()) >= 0) {
        if (skippedFrom == AV_NOPTS_VALUE && packet->dts != AV_NOPTS_VALUE)
            skippedFrom =
                av_rescale_q(packet->dts, context->streams[packet->stream_index]->time_base, AV_TIME_BASE_Q);
        av_packet_unref(packet.get());
    }
}

// The streams of a broadcast may start at different times. The job begins with the first one that it uses.
void InputFile::CorrectStart()
{
    // The last condition holds only if neither a seek nor a requested offset has changed the
    // beginning. Those were chosen deliberately and must stay.
    if (!(context->iformat->flags & AVFMT_TS_DISCONT) || settings.copyTs || tsOffset != -context->start_time)
        return;
    int64_t first = INT64_MAX;
    for (const auto& input : streams)
        if (const AVStream& stream = *input->stream; input->IsUsed() && stream.start_time != AV_NOPTS_VALUE)
            first = std::min(first, av_rescale_q(stream.start_time, stream.time_base, AV_TIME_BASE_Q));
    if (first == INT64_MAX || first <= context->start_time) return;
    Log(AV_LOG_VERBOSE, "Correcting start time by %" PRIX64 "\n", first - context->start_time);
    // If the file starts at 1.4 s but the first used stream at 1.9 s, the offset changes from -1.4
    // s to -1.9 s, and the job has no gap at its beginning.
    tsOffset = -first;
}

// Brings the packet's times into the times of the job. Skipped packets and overflows are handled
// first, because they concern the times of the file; then offset and scale are applied, and jumps
// are looked for last.
void InputFile::CorrectTimes(InputStream& stream, AVPacket& packet)
{
    flashTimes.Correct(packet);
    const AVRational timeBase = stream.stream->time_base;
    // If skipping began at 5 s and the first packet after it has 7 s, the offset falls by 2 s. The
    // exchange clears the mark, so this happens once for all streams.
    if (skippedFrom != AV_NOPTS_VALUE && packet.dts != AV_NOPTS_VALUE)
        tsOffset -=
            av_rescale_q(packet.dts, timeBase, AV_TIME_BASE_Q) - std::exchange(skippedFrom, AV_NOPTS_VALUE);
    const int bits = stream.stream->pts_wrap_bits;
    // Applies only until the stream has a position.
    if (stream.position == AV_NOPTS_VALUE && context->start_time != AV_NOPTS_VALUE && bits > 0 && bits < 63) {
        CorrectStart();
        // Corrects times that overflowed before the start of the file.
        const int64_t wrap = int64_t{1} << bits;
        // Times more than half a cycle after the start are taken as earlier ones. With 33 bits and
        // a start at 0, the time 8589934000 becomes -592.
        const int64_t latest = av_rescale_q(context->start_time, AV_TIME_BASE_Q, timeBase) + wrap / 2;
        for (int64_t* time : {&packet.dts, &packet.pts})
            if (*time != AV_NOPTS_VALUE && *time > latest) *time -= wrap;
    }
    // Must be calculated after CorrectStart, which may have changed the offset.
    const int64_t offset = av_rescale_q(tsOffset, AV_TIME_BASE_Q, timeBase);
    for (int64_t* time : {&packet.dts, &packet.pts}) {
        if (*time == AV_NOPTS_VALUE) continue;
        *time += offset;
        // Large times lose digits as double, so a scale of 1 avoids the conversion.
        if (stream.tsScale != 1) *time = static_cast<int64_t>(static_cast<double>(*time) * stream.tsScale);
    }
    ReportTimes("demuxer", stream, packet);
    // Copied times must stay as they are, and a jump can only be measured from an earlier
    // position.
    if (packet.dts != AV_NOPTS_VALUE && stream.position != AV_NOPTS_VALUE && !settings.copyTs &&
        !stream.CountsSamples())
        AbsorbJump(stream, packet);
    ReportTimes("demuxer+ffmpeg", stream, packet);
}

void InputFile::ReportTimes(const char* place, const InputStream& stream, const AVPacket& packet) const
{
    if (!settings.debugTs || !IsReporting()) return;
    const auto text = [](const char* name, int64_t time) {
        return NamedTimeText(name, time, AV_TIME_BASE_Q) + " ";
    };
    const CString next = text("next_dts", stream.nextPosition) + text("next_pts", stream.NextPts());
    const char* type = av_get_media_type_string(stream.Type());
    Log(AV_LOG_INFO, "%s -> ist_index:%d type:%s %s%s %s\n", place, firstStreamIndex + stream.stream->index,
        type ? type : "unknown", CString(place) == "demuxer" ? next.c_str() : "",
        PacketTimesText(packet, stream.stream->time_base).c_str(), text("off", tsOffset).c_str());
}

void InputFile::AbsorbJump(InputStream& stream, AVPacket& packet)
{
    const AVRational timeBase = stream.stream->time_base;
    const bool isSubtitle = stream.Type() == AVMEDIA_TYPE_SUBTITLE;
    // Subtitles may pause for a long time, so for them only a jump backwards counts.
    const auto isFar = [&](int64_t delta, double seconds) {
        return static_cast<double>(delta) < -seconds * 1e6 ||
               (static_cast<double>(delta) > seconds * 1e6 && !isSubtitle);
    };
    const int64_t time = av_rescale_q(packet.dts, timeBase, AV_TIME_BASE_Q);
    const int64_t delta = time - stream.nextPosition;
    if (context->iformat->flags & AVFMT_TS_DISCONT) {
        // Broadcasts may restart their clock. This makes the times continue without a jump.
        if (!isFar(delta, settings.dtsDeltaThreshold) && time >= stream.position) return;
        // If 20 s was expected but the packet has 5 s, the difference is -15 s. The offset grows
        // by 15 s, also for the other streams, and this packet is moved to 20 s.
        tsOffset -= delta;
        Log(AV_LOG_DEBUG, "timestamp discontinuity %" PRIX64 ", new offset= %" PRIX64 "\n", delta, tsOffset);
        const int64_t jump = av_rescale_q(delta, AV_TIME_BASE_Q, timeBase);
        packet.dts -= jump;
        if (packet.pts != AV_NOPTS_VALUE) packet.pts -= jump;
    } else if (isFar(delta, settings.dtsErrorThreshold)) {
        const int index = stream.stream->index;
        Log(AV_LOG_WARNING, "DTS %" PRIX64 ", next:%" PRIX64 " st:%d invalid dropping\n", packet.dts,
            stream.nextPosition, index);
        packet.dts = AV_NOPTS_VALUE;
        if (packet.pts != AV_NOPTS_VALUE &&
            isFar(av_rescale_q(packet.pts, timeBase, AV_TIME_BASE_Q) - stream.nextPosition,
                  settings.dtsErrorThreshold)) {
            Log(AV_LOG_WARNING, "PTS %" PRIX64 ", next:%" PRIX64 " invalid dropping st:%d\n", packet.pts,
                stream.nextPosition, index);
            packet.pts = AV_NOPTS_VALUE;
        }
    }
}

// Delays reading to the speed of playback. The clock starts with the first packet that has a
// decoding time.
void InputFile::WaitForClock(const InputStream& stream)
{
    if (packet->dts == AV_NOPTS_VALUE) return;
    if (startedAt == AV_NOPTS_VALUE) startedAt = av_gettime_relative();
    const int64_t due = av_rescale_q(packet->dts, stream.stream->time_base, AV_TIME_BASE_Q);
    // Sleeps at most 20 ms at once, so that a stop is noticed soon. A packet due in 50 ms waits
    // for about 20, 20 and 10.
    for (int64_t left; (left = due - (av_gettime_relative() - startedAt)) > 0 && !settings.IsStopped();)
        av_usleep(static_cast<unsigned>(std::min<int64_t>(left, 20000)));
}

void DumpAttachment(const InputStream& stream, CString name, const EngineOptions& settings)
{
    const AVCodecParameters& parameters = *stream.stream->codecpar;
    if (parameters.extradata_size <= 0)
        return Log(AV_LOG_WARNING, "No extradata to dump in stream %s.\n", stream.Name().c_str());
    if (name.empty()) {
        // The file contains the name of the attachment, but not where to save it.
        if (const AVDictionaryEntry* tag = av_dict_get(stream.stream->metadata, "filename", nullptr, 0))
            name = tag->value;
        // "fonts/a.ttf" becomes "a.ttf". Without a separator the search returns npos, and adding 1
        // gives 0, so the whole name is kept.
        name = name.substr(name.find_last_of("/\\:") + 1);
    }
    if (name.empty())
        Fail(AVERROR(EINVAL), "No filename specified and no 'filename' tag in stream %s.",
             stream.Name().c_str());
    CheckOverwrite(name, settings);

    PendingFile file(name, true);
    AVIOContext* output = nullptr;
    int result = avio_open2(&output, file.WritePath().c_str(), AVIO_FLAG_WRITE, nullptr, nullptr);
    if (result < 0) Fail(result, "Could not open file %s for writing.", name.c_str());
    avio_write(output, parameters.extradata, parameters.extradata_size);
    // Writing returns no result, and closing still writes what is buffered, so errors show only
    // here. The file is kept only after this has succeeded.
    result = avio_closep(&output);
    if (result < 0) FailFor(name, result);
    file.Keep();
}
