/*
 * Connects decoded streams to encoders through libavfilter graphs. A graph comes either from a
 * description, whose open pads a trial build finds, or from one stream that goes to one encoder.
 * Configure builds the graph that is used: it links a source for each input and a sink for each
 * output to the open pads. Frames enter through Send, may be held back for the start of a cut, and
 * go through Pass into the source, while TakeFrames lets the encoders collect the results. A
 * change of format can make Pass call Configure again, which replaces the library's filters but
 * keeps the FilterInput and FilterOutput objects.
 */
#include "media/engine/filtergraph.h"

#include <algorithm>
#include <cstdlib>

#include "media/engine/codecs.h"
#include "media/engine/input/framerepair.h"
#include "media/engine/input/frameturner.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/encodedstream.h"

namespace {

// If the times of the pictures fit no usual rate, the library returns their average. That can be too low
// where something moves, because many screen recorders store no pictures while nothing does.
AVRational RateOf(const InputStream& stream)
{
    const AVRational average = stream.stream->avg_frame_rate, smallest = stream.stream->r_frame_rate,
                     rate = av_guess_frame_rate(stream.file.context.get(), stream.stream, nullptr);
    // Only a guess equal to the average is doubted, and only if the average lies below
    // r_frame_rate.
    if (av_cmp_q(rate, average) != 0 || av_cmp_q(average, smallest) >= 0) return rate;
    constexpr double usual[]{24, 25, 30}, rounding = 0.02;
    const double exact = av_q2d(average);
    const auto isNear = [exact](double other) { return std::abs(exact / other - 1) < rounding; };
    // An average of 29.97 is near 30 and kept. 12.5 is near none of the usual rates and becomes
    // 30, and 45 becomes 60.
    return std::ranges::any_of(usual, isNear) ? rate : AVRational{exact > 30 ? 60 : 30, 1};
}

// Frees both lists at the end of its scope, also when Check throws halfway. A copy would free them
// twice.
struct OpenPads
{
    OpenPads() = default;
    OpenPads(const OpenPads&) = delete;
    ~OpenPads()
    {
        avfilter_inout_free(&inputs);
        avfilter_inout_free(&outputs);
    }
    AVFilterInOut* inputs = nullptr;
    AVFilterInOut* outputs = nullptr;
};

size_t Count(const AVFilterInOut* pads)
{
    size_t count = 0;
    for (; pads; pads = pads->next) ++count;
    return count;
}

// Returns the name of the filter, with that of the pad if it has several.
CString NameOf(const AVFilterInOut& pad, const AVFilterPad* pads, unsigned count)
{
    const CString filter = pad.filter_ctx->filter->name;
    return count > 1 ? filter + ":" + avfilter_pad_get_name(pads, pad.pad_idx) : filter;
}

void Check(int result, const char* what)
{
    if (result < 0) Fail(result, "%s: %s", what, ErrorText(result).c_str());
}

constexpr char configuring[] = "Error configuring filters";

} // namespace

FilterInput::FilterInput(FilterGraph& graph, AVMediaType type, InputStream& stream, CString name)
    : graph(graph), type(type), stream(stream), name(std::move(name))
{
    stream.Use();
    // The stream keeps this address, so the object must not move; the graph holds it by
    // unique_ptr.
    stream.filters.push_back(this);
}

bool FilterInput::ConvertsHdr(AVColorTransferCharacteristic light, AVColorPrimaries colors) const
{
    return type == AVMEDIA_TYPE_VIDEO && graph.settings.convertHdr && !HasScreenColors(light, colors);
}

void FilterInput::DescribeDecoder()
{
    // Runs once. When Configure is called again, `format` already holds what Describe took from
    // the latest frame and must not fall back to the decoder's values.
    if (format) return;
    format.reset(av_buffersrc_parameters_alloc());
    if (!format) throw std::bad_alloc();
    stream.OpenDecoder();
    const AVCodecContext& decoder = *stream.decoder;
    // A subtitle stream can feed a video pad, so the stream's own type is tested before `type`.
    // Its pictures are as large as its canvas, which inputs of the same stream share.
    if (stream.Type() == AVMEDIA_TYPE_SUBTITLE) {
        if (!stream.canvas) stream.canvas = std::make_unique<SubtitleCanvas>(stream);
        format->format = SubtitleCanvas::pixelFormat;
        format->width = stream.canvas->width;
        format->height = stream.canvas->height;
        format->time_base = stream.stream->time_base;
    } else if (type == AVMEDIA_TYPE_VIDEO) {
        // Announces the format of the converted pixels, because Pass converts a film before its
        // frames reach the source.
        format->format =
            ConvertsHdr(decoder.color_trc, decoder.color_primaries) ? AV_PIX_FMT_BGR0 : decoder.pix_fmt;
        format->width = decoder.width;
        format->height = decoder.height;
        format->time_base = stream.stream->time_base;
        format->sample_aspect_ratio =
            av_guess_sample_aspect_ratio(stream.file.context.get(), stream.stream, nullptr);
        format->frame_rate = RateOf(stream);
    } else {
        format->format = decoder.sample_fmt;
        format->sample_rate = decoder.sample_rate;
        format->time_base = {1, std::max(decoder.sample_rate, 1)};
        Check(av_channel_layout_copy(&format->ch_layout, &decoder.ch_layout), configuring);
    }
    if (format->format < 0 || (type == AVMEDIA_TYPE_VIDEO ? format->width <= 0 : format->sample_rate <= 0))
        Fail(AVERROR_INVALIDDATA, "%s: could not find codec parameters", stream.file.name.c_str());
}

// Takes over the frame's format and tells whether it differed, so the same change is reported
// once. For sound, the time base follows the rate: after a change from 44100 to 48000 it is
// 1/48000.
bool FilterInput::Describe(const AVFrame& frame)
{
    bool isNew = format->format != frame.format;
    format->format = frame.format;
    if (type == AVMEDIA_TYPE_VIDEO) {
        isNew |= format->width != frame.width || format->height != frame.height;
        format->width = frame.width;
        format->height = frame.height;
    } else {
        isNew |= format->sample_rate != frame.sample_rate ||
                 av_channel_layout_compare(&format->ch_layout, &frame.ch_layout) != 0;
        if (isNew) {
            format->sample_rate = frame.sample_rate;
            format->time_base = {1, std::max(frame.sample_rate, 1)};
            Check(av_channel_layout_copy(&format->ch_layout, &frame.ch_layout), configuring);
        }
    }
    return isNew;
}

int64_t FilterInput::Start() const
{
    // With a time base of 1/90000, a start of 2,000,000 microseconds becomes 180,000.
    return av_rescale_q(stream.file.startsAt, AV_TIME_BASE_Q, format->time_base);
}

// Reading starts at a key frame before the requested start. So keeps the latest picture before the start.
bool FilterInput::KeepForStart(const AVFrame& picture)
{
    // Sound is not kept, since Connect cuts it with atrim. The clone shares reference-counted
    // data, and it replaces the picture kept before.
    if (type != AVMEDIA_TYPE_VIDEO || !stream.file.seekedTo || picture.pts >= Start()) return false;
    kept.reset(av_frame_clone(&picture));
    if (!kept) throw std::bad_alloc();
    return true;
}

// Sends the kept picture with the start time, because it is still visible then. Drops it if the next picture
// starts at almost the same time.
void FilterInput::SendKept(int64_t seenUntil, bool isLast)
{
    const FramePtr picture = std::move(kept);
    const AVRational rate = format->frame_rate.num > 0 ? format->frame_rate : AVRational{25, 1};
    // Half a frame in the units of the source: at 25 frames per second and a time base of 1/1000,
    // it is 20. With a start of 1000, a next picture at 1015 drops the kept one, while one at 1040
    // lets it be sent. The last picture only needs to be seen past the start.
    const int64_t start = Start(), half = av_rescale_q(1, {rate.den, 2 * rate.num}, format->time_base);
    if (!picture || seenUntil - start <= (isLast ? 0 : half)) return;
    picture->pts = start;
    Pass(*picture, false);
}

void FilterInput::Send(AVFrame& frame, bool keep)
{
    // Otherwise, the frames after the end of a cut would fill the memory.
    if (hasEnded || graph.HasEnded() || KeepForStart(frame)) return;
    // Goes first so that the times in the graph rise.
    SendKept(frame.pts, false);
    Pass(frame, keep);
}

void FilterInput::Pass(AVFrame& frame, bool keep)
{
    if (graph.settings.repairsPictures &&
        (RemoveCombs(frame) < 0 || KeepShapeOfFilm(*stream.stream, frame) < 0))
        throw std::bad_alloc();
    if (ConvertsHdr(frame.color_trc, frame.color_primaries)) {
        const FramePtr pixels = NewFrame();
        if (!graph.settings.convertHdr(frame, *pixels)) throw std::bad_alloc();
        // The pixels come through Pass once more, so they must be marked with screen colours, or
        // they would be converted again and again.
        return Pass(*pixels, false);
    }
    // A change of the picture size in mid-stream needs no new graph without `reinitsFilters`,
    // because Connect then put a scale filter behind the source.
    if (Describe(frame)) {
        Log(AV_LOG_INFO, "Input stream %s changed its format\n", stream.Name().c_str());
        // Even the first picture may differ from the description in the file's header.
        if (!isFed || type != AVMEDIA_TYPE_VIDEO || stream.reinitsFilters) graph.Configure();
    }
    isFed = true;
    // Without KEEP_REF, the source takes over the frame's reference and leaves the frame empty.
    // PUSH sends it on through the graph at once.
    const int flags = AV_BUFFERSRC_FLAG_PUSH | (keep ? AV_BUFFERSRC_FLAG_KEEP_REF : 0);
    // Configure may have replaced `source` just above.
    const int result = av_buffersrc_add_frame_flags(source, &frame, flags);
    if (result == AVERROR_EOF)
        hasEnded = true; // the graph needs no more frames
    else if (result < 0)
        Fail(result, "Failed to inject frame into filter network: %s", ErrorText(result).c_str());
}

void FilterInput::End()
{
    if (hasEnded) return;
    // No next picture ends the kept one, so it lasts for its own duration.
    if (kept) SendKept(kept->pts + kept->pkt_duration, true);
    // When an input ends, mixing filters discard the frames that were not requested before.
    if (graph.inputs.size() > 1) graph.Empty();
    // Connect reads this flag if the graph is rebuilt later.
    hasEnded = true;
    const int result = av_buffersrc_add_frame_flags(source, nullptr, AV_BUFFERSRC_FLAG_PUSH);
    if (result < 0 && result != AVERROR_EOF)
        Fail(result, "Error while filtering: %s", ErrorText(result).c_str());
}

void FilterInput::Connect(AVFilterInOut& pad, bool isFirst)
{
    const bool isVideo = type == AVMEDIA_TYPE_VIDEO;
    const CString name =
        Format("graph %d input from stream %d:%d", graph.index, stream.file.index, stream.stream->index);
    source = avfilter_graph_alloc_filter(graph.graph.get(),
                                         avfilter_get_by_name(isVideo ? "buffer" : "abuffer"), name.c_str());
    if (!source) throw std::bad_alloc();
    // The parameters must be set between allocating the filter and initialising it, which checks
    // them.
    Check(av_buffersrc_parameters_set(source, format.get()), configuring);
    Check(avfilter_init_dict(source, nullptr), configuring);

    const EngineOptions& settings = graph.settings;
    AVFilterContext* last = source;
    if (isVideo && !stream.reinitsFilters) // this filter adapts to the size of each picture
        last = graph.Append(last, 0, "scale", Format("%d:%d", format->width, format->height));
    // Reading started at a key frame before the requested start.
    if (stream.file.seekedTo && !isVideo)
        last = graph.Append(last, 0, "atrim", Format("start=%" PRId64 "us", stream.file.startsAt));
    if (isVideo && settings.deinterlace) last = graph.Append(last, 0, "yadif", "");
    for (const auto& [filter, arguments] : TurningFilters(*stream.stream))
        last = graph.Append(last, 0, filter, arguments);
    const auto forward = [&](const char* option, const char* filter, const CString& arguments) {
        Log(AV_LOG_INFO, "-%s is forwarded to lavfi similarly to -af %s=%s.\n", option, filter,
            arguments.c_str());
        last = graph.Append(last, 0, filter, arguments);
    };
    // 256 is the unchanged volume; 128 gives volume=0.500000.
    if (!isVideo && settings.audioVolume != 256) {
        Log(AV_LOG_WARNING, "-vol has been deprecated. Use the volume audio filter instead.\n");
        forward("vol", "volume", Format("%f", settings.audioVolume / 256.0));
    }
    // In a graph rebuilt in mid-stream, first_pts=0 would fill the time since 0 with silence, so
    // only the first graph gets it.
    if (!isVideo && settings.audioSyncMethod > 0)
        forward("async", "aresample",
                Format("async=%d:min_hard_comp=%f%s", settings.audioSyncMethod, settings.audioDriftThreshold,
                       isFirst ? ":first_pts=0" : ""));
    Check(avfilter_link(last, 0, pad.filter_ctx, pad.pad_idx), configuring);
    // A rebuilt graph has to learn again that this input has ended, or it would wait for it.
    if (hasEnded) Check(av_buffersrc_add_frame(source, nullptr), configuring);
}

FilterGraph::FilterGraph(int index, const CString& description, const InputFiles& files,
                         const EngineOptions& settings)
    : index(index), description(description), settings(settings)
{
    // Builds the graph once to find out its inputs and outputs.
    const FilterGraphPtr trial(avfilter_graph_alloc());
    if (!trial) throw std::bad_alloc();
    OpenPads pads;
    Check(avfilter_graph_parse2(trial.get(), description.c_str(), &pads.inputs, &pads.outputs),
          description.c_str());
    // The inputs keep the order of the open pads. Configure parses the same description again and
    // relies on getting the same order.
    for (const AVFilterInOut* pad = pads.inputs; pad; pad = pad->next) {
        const AVFilterContext& filter = *pad->filter_ctx;
        const AVMediaType type = avfilter_pad_get_type(filter.input_pads, pad->pad_idx);
        inputs.push_back(std::make_unique<FilterInput>(*this, type, FindInput(*pad, type, files),
                                                       NameOf(*pad, filter.input_pads, filter.nb_inputs)));
    }
    for (const AVFilterInOut* pad = pads.outputs; pad; pad = pad->next) {
        const AVFilterContext& filter = *pad->filter_ctx;
        outputs.push_back(std::make_unique<FilterOutput>(
            *this, avfilter_pad_get_type(filter.output_pads, pad->pad_idx), pad->name ? pad->name : "",
            NameOf(*pad, filter.output_pads, filter.nb_outputs)));
    }
}

FilterGraph::FilterGraph(int index, const CString& description, InputStream& from, EncodedStream& to,
                         const EngineOptions& settings)
    : index(index), description(description), settings(settings)
{
    inputs.push_back(std::make_unique<FilterInput>(*this, from.Type(), from));
    outputs.push_back(std::make_unique<FilterOutput>(*this, from.Type()));
    outputs.back()->stream = &to;
}

InputStream& FilterGraph::FindInput(const AVFilterInOut& pad, AVMediaType type, const InputFiles& files) const
{
    if (type != AVMEDIA_TYPE_VIDEO && type != AVMEDIA_TYPE_AUDIO)
        Fail(AVERROR(ENOSYS), "Only video and audio filters supported currently.");
    if (pad.name) {
        char* specifier = nullptr;
        // "1:a" gives file 1 and leaves ":a", and the step over the colon makes it "a". If no
        // digit was read, `specifier` still points at the beginning of the name.
        const long file = std::strtol(pad.name, &specifier, 0);
        if (specifier == pad.name || file < 0 || static_cast<size_t>(file) >= files.size())
            Fail(AVERROR(EINVAL), "Invalid file index %ld in filtergraph description %s.", file,
                 description.c_str());
        if (*specifier == ':') ++specifier;
        // Bitmap subtitles can be drawn on a video.
        const auto fits = [type](AVMediaType other) {
            return other == type || (type == AVMEDIA_TYPE_VIDEO && other == AVMEDIA_TYPE_SUBTITLE);
        };
        // The first match wins, even if the stream is already in use, unlike for the pads without
        // a label below.
        for (auto& stream : files[file]->streams)
            if (fits(stream->Type()) && MatchesStream(files[file]->context.get(), stream->stream, specifier))
                return *stream;
        Fail(AVERROR(EINVAL), "Stream specifier '%s' in filtergraph description %s matches no streams.",
             specifier, description.c_str());
    }
    for (auto& file : files)
        for (auto& stream : file->streams)
            if (stream->Type() == type && !stream->IsUsed()) return *stream;
    Fail(AVERROR(EINVAL), "Cannot find a matching stream for unlabeled input pad %d on filter %s",
         pad.pad_idx, pad.filter_ctx->name);
}

AVFilterContext* FilterGraph::Append(AVFilterContext* last, unsigned pad, const char* filter,
                                     const CString& arguments)
{
    AVFilterContext* next = nullptr;
    Check(avfilter_graph_create_filter(&next, avfilter_get_by_name(filter), nullptr, arguments.c_str(),
                                       nullptr, graph.get()),
          filter);
    Check(avfilter_link(last, pad, next, 0), filter);
    return next;
}

void FilterGraph::Configure()
{
    for (auto& input : inputs) input->DescribeDecoder();
    // Must be read before the reset. That frees the old graph with all its filters, so the source
    // and sink pointers into it are stale until they are connected again.
    const bool isFirst = !graph;
    graph.reset(avfilter_graph_alloc());
    if (!graph) throw std::bad_alloc();
    graph->nb_threads = settings.isPushed ? 1 : 0; // 0: one per core; pushed frames skip the filters
    // The graph frees this string itself, so it must be a copy from the library's allocator.
    graph->scale_sws_opts = av_strdup(scalerOptions.c_str());

    OpenPads pads;
    Check(avfilter_graph_parse2(graph.get(), description.c_str(), &pads.inputs, &pads.outputs),
          description.c_str());
    // A described graph got its inputs and outputs from the same text, so this catches simple
    // ones: "split", for example, has two outputs. Equal counts also keep `pad` from becoming null
    // too early in the loops below.
    if (Count(pads.inputs) != inputs.size() || Count(pads.outputs) != outputs.size())
        Fail(AVERROR(EINVAL), "Simple filtergraph '%s' does not have exactly one input and output.",
             description.c_str());
    AVFilterInOut* pad = pads.inputs;
    for (auto& input : inputs) {
        input->Connect(*pad, isFirst);
        pad = pad->next;
    }
    pad = pads.outputs;
    for (auto& output : outputs) {
        ConnectOutput(*output, *pad);
        pad = pad->next;
    }
    // Formats are agreed on only when the whole chain is linked. After that, the encoders can read
    // the size, rate and format from their sinks.
    Check(avfilter_graph_config(graph.get(), nullptr), configuring);
    for (auto& output : outputs)
        if (output->stream) output->stream->SinkIsReady();
}

void FilterGraph::ConnectOutput(FilterOutput& output, AVFilterInOut& pad)
{
    AVFilterContext* last = pad.filter_ctx;
    unsigned from = pad.pad_idx;
    const bool isVideo = output.type == AVMEDIA_TYPE_VIDEO;
    // This applies to the whole graph: where formats differ, configuring fails instead of adding a
    // conversion.
    if (output.stream && output.stream->KeepsFormat())
        avfilter_graph_set_auto_convert(graph.get(), AVFILTER_AUTO_CONVERT_NONE);
    if (output.stream)
        for (const auto& [filter, arguments] : output.stream->FiltersBefore()) {
            last = Append(last, from, filter, arguments);
            // Only the first added filter hangs on the graph's own pad; the next ones follow
            // output 0 of the filter before.
            from = 0;
        }
    // Frames for which there is no output file are discarded.
    const char* sink = output.stream ? isVideo ? "buffersink" : "abuffersink"
                       : isVideo     ? "nullsink"
                                     : "anullsink";
    output.sink = Append(last, from, sink, "");
}

void FilterGraph::TakeFrames()
{
    for (auto& output : outputs)
        if (output->stream) output->stream->TakeFrames();
}

bool FilterGraph::HasEnded() const
{
    // Without a connected output, all_of alone would be true, and Send would drop every frame.
    return std::ranges::any_of(outputs, [](auto& output) { return output->stream; }) &&
           std::ranges::all_of(outputs,
                               [](auto& output) { return !output->stream || output->stream->hasEnded; });
}

void FilterGraph::Empty()
{
    const auto isOpen = [](auto& output) { return output->stream && !output->stream->hasEnded; };
    // Limited, because a source inside the graph may never end.
    for (int i = 0; i < 1000 && std::ranges::any_of(outputs, isOpen) && Request() >= 0; ++i) TakeFrames();
    // The request that ends the loop skips its body, so what is ready at the sinks is collected
    // here.
    TakeFrames();
}

InputFile* FilterGraph::WantedFile() const
{
    InputFile* wanted = nullptr;
    // Starts below 0, so an input without failed requests can be chosen too. Of the counts 0, 3
    // and 3, the second wins. The result is null if every file waits or has ended.
    int most = -1;
    for (auto& input : inputs) {
        InputFile& file = input->stream.file;
        if (file.isWaiting || file.hasEnded) continue;
        const int failed = input->FailedRequests();
        if (failed > most) {
            most = failed;
            wanted = &file;
        }
    }
    return wanted;
}
