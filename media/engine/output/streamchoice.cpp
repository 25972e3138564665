/*
 * Decides which streams an output file gets and creates an object for each of them. AddStreams
 * first takes unlabelled filter outputs, then follows the maps or, without maps, picks the best
 * input stream of each type, and finally adds the attachments. Both Add methods append to
 * file.streams; the one for input streams also appends a filter graph if video or audio is
 * encoded. The disable flags in options link the steps: taking a filter output sets one, and the
 * later choices respect it.
 */
#include "media/engine/output/streamchoice.h"

#include "media/engine/codecs.h"
#include "media/engine/log.h"
#include "media/engine/output/attachment.h"
#include "media/engine/output/audiostream.h"
#include "media/engine/output/copiedstream.h"
#include "media/engine/output/subtitlestream.h"
#include "media/engine/output/videostream.h"

namespace {

// Compares streams of one type: audio by its channels, video by its area, so 1920x1080 scores
// 2073600. A score of 0 rules a stream out, because ChooseBest starts at 0 and wants more. That
// includes a video whose size is unknown.
int64_t Score(const InputStream& stream, bool wantsCover)
{
    const AVCodecParameters& parameters = *stream.stream->codecpar;
    if (stream.Type() == AVMEDIA_TYPE_AUDIO) return parameters.ch_layout.nb_channels;
    const bool isCover = stream.stream->disposition & AV_DISPOSITION_ATTACHED_PIC;
    if (wantsCover && !isCover) return 0;
    if (isCover && !wantsCover) return 1; // used only if there is no other video
    return int64_t{parameters.width} * parameters.height;
}

} // namespace

void StreamChoice::AddStreams()
{
    // Must come first, since it disables the types that the steps below then leave out.
    TakeFreeOutputs();
    // A list that holds nothing but disabled maps still turns the automatic choice off.
    if (options.streamMaps.empty()) ChooseBest();
    for (const StreamMap& map : options.streamMaps)
        if (!map.disabled) FollowMap(map);
    for (const CString& name : options.attachments) AddAttachment(name);
    if (file.streams.empty() && !(file.context->oformat->flags & AVFMT_NOSTREAMS))
        Fail(AVERROR(EINVAL), "Output file #%d does not contain any stream", file.index);
}

bool StreamChoice::IsDisabled(AVMediaType type) const
{
    switch (type) {
    case AVMEDIA_TYPE_VIDEO:
        return options.videoDisable;
    case AVMEDIA_TYPE_AUDIO:
        return options.audioDisable;
    case AVMEDIA_TYPE_SUBTITLE:
        return options.subtitleDisable;
    case AVMEDIA_TYPE_DATA:
        return options.dataDisable;
    default:
        return false;
    }
}

// Treats everything but video as audio. TakeFreeOutputs calls this after Add, which has already
// failed for other types.
void StreamChoice::Disable(AVMediaType type)
{
    (type == AVMEDIA_TYPE_VIDEO ? options.videoDisable : options.audioDisable) = true;
}

// Unnamed outputs of complex graphs go to the first file. That file then gets no other stream of the same
// type.
void StreamChoice::TakeFreeOutputs()
{
    // Add for a filter output doesn't change graphs, so the loop stays valid. The other Add
    // appends to graphs and must not be called in here.
    for (auto& graph : graphs)
        for (auto& output : graph->outputs)
            if (!output->stream && output->label.empty()) {
                // Sets output->stream, which marks the output as taken for later searches.
                Add(*output);
                Disable(output->type);
            }
}

void StreamChoice::ChooseBest()
{
    const AVOutputFormat& format = *file.context->oformat;
    // A muxer that stores pictures as attached covers, such as the one for MP3, answers with this
    // tag instead of a plain yes. Then a cover is the wanted video and ordinary video scores 0.
    const bool wantsCover = avformat_query_codec(&format, format.video_codec, 0) == MKTAG('A', 'P', 'I', 'C');
    const std::pair<AVMediaType, AVCodecID> kinds[] = {{AVMEDIA_TYPE_VIDEO, format.video_codec},
                                                       {AVMEDIA_TYPE_AUDIO, format.audio_codec},
                                                       {AVMEDIA_TYPE_SUBTITLE, format.subtitle_codec}};
    for (const auto& [type, codec] : kinds) {
        // A format without a default codec for a type gets no stream of that type automatically.
        if (IsDisabled(type) || codec == AV_CODEC_ID_NONE) continue;
        InputStream* best = nullptr;
        int64_t most = 0;
        for (auto& input : inputs)
            for (auto& stream : input->streams) {
                if (stream->Type() != type) continue;
                // Subtitles have no ranking: the first stream that fits the default codec scores
                // 1, and later ones score 0 because best is set.
                const int64_t score =
                    type == AVMEDIA_TYPE_SUBTITLE
                        ? !best && HasSameSubtitles(stream->stream->codecpar->codec_id, codec)
                        : Score(*stream, wantsCover);
                // On a tie the earlier stream stays. Of tracks with 2, 6 and 6 channels, the
                // second is taken.
                if (score <= most) continue;
                best = stream.get();
                most = score;
            }
        if (best) Add(*best);
    }
}

void StreamChoice::FollowMap(const StreamMap& map)
{
    if (map.label.empty()) {
        InputStream& source = *inputs[map.file]->streams[map.stream];
        // Skips the map without an error, for instance if a filter output has already supplied
        // this type.
        if (IsDisabled(source.Type())) return;
        Add(source);
        // Add either appends a stream or fails, so the last one is the stream just made for this
        // map.
        file.streams.back()->followed = map.followed;
        return;
    }
    // A labelled output can be used once, since Add sets its stream. The disable flags aren't
    // consulted here.
    for (auto& graph : graphs)
        for (auto& output : graph->outputs)
            if (!output->stream && output->label == map.label) return Add(*output);
    Fail(AVERROR(EINVAL),
         "Output with label '%s' does not exist in any defined filter graph, or was already used elsewhere.",
         map.label.c_str());
}

// Needs the stream to exist already, because the options are matched against it. That's why both
// Add methods create the stream before they look for "copy".
CString StreamChoice::CodecName(AVStream* stream) const
{
    return ValueFor(options.codecNames, file.context.get(), stream);
}

// For video and audio only: whatever isn't video becomes an AudioStream. The source is null if a
// complex graph feeds the stream.
std::unique_ptr<EncodedStream> StreamChoice::NewEncodedStream(AVStream* stream, const InputStream* source)
{
    const AVMediaType type = stream->codecpar->codec_type;
    const AVCodec* codec = ChooseEncoder(file, type, CodecName(stream));
    if (type == AVMEDIA_TYPE_VIDEO) return std::make_unique<VideoStream>(file, stream, codec, options);
    return std::make_unique<AudioStream>(file, stream, codec, options, source);
}

void StreamChoice::Add(InputStream& source)
{
    const AVMediaType type = source.Type();
    const bool isFrames = type == AVMEDIA_TYPE_VIDEO || type == AVMEDIA_TYPE_AUDIO;
    if (!isFrames && type != AVMEDIA_TYPE_SUBTITLE && type != AVMEDIA_TYPE_DATA &&
        type != AVMEDIA_TYPE_ATTACHMENT)
        Fail(AVERROR(EINVAL), "Cannot map stream %s - unsupported type.", source.Name().c_str());

    AVStream* stream = file.NewStream(type);
    // Tested before the codec name, so an attachment never reaches the choice of an encoder.
    if (type == AVMEDIA_TYPE_ATTACHMENT) {
        file.streams.push_back(std::make_unique<Attachment>(file, stream, options, source));
    } else if (CodecName(stream) == "copy") {
        file.streams.push_back(std::make_unique<CopiedStream>(file, stream, options, source));
    } else if (type == AVMEDIA_TYPE_SUBTITLE) {
        const AVCodec* codec = ChooseEncoder(file, type, CodecName(stream));
        file.streams.push_back(std::make_unique<SubtitleStream>(file, stream, codec, options, source));
    } else if (isFrames) {
        auto encoded = NewEncodedStream(stream, &source);
        // The number of the new graph is the size before the insertion, and so equals its index.
        graphs.push_back(std::make_unique<FilterGraph>(static_cast<int>(graphs.size()), encoded->filters,
                                                       source, *encoded, file.settings));
        graphs.back()->scalerOptions = encoded->scalerOptions;
        // A graph built here feeds one stream, through its first output.
        encoded->input = graphs.back()->outputs.front().get();
        // Moving the pointer doesn't move the object, so the reference to it that the graph was
        // given stays valid.
        file.streams.push_back(std::move(encoded));
    } else {
        // Only data streams without "copy" get here; the other types were handled above.
        Fail(AVERROR(EINVAL), "Data stream encoding not supported yet (only streamcopy)");
    }
}

void StreamChoice::Add(FilterOutput& output)
{
    if (output.type != AVMEDIA_TYPE_VIDEO && output.type != AVMEDIA_TYPE_AUDIO)
        Fail(AVERROR(EINVAL), "Only video and audio filters are supported currently.");
    AVStream* stream = file.NewStream(output.type);
    if (CodecName(stream) == "copy")
        Fail(AVERROR(EINVAL),
             "Streamcopy requested for output stream %d:%d, which is fed from a complex filtergraph. "
             "Filtering and "
             "streamcopy cannot be used together.",
             file.index, stream->index);
    auto encoded = NewEncodedStream(stream, nullptr);
    encoded->input = &output;
    // A plain pointer: file.streams owns the stream from the next line on.
    output.stream = encoded.get();
    file.streams.push_back(std::move(encoded));
}

void StreamChoice::AddAttachment(const CString& name)
{
    AVStream* stream = file.NewStream(AVMEDIA_TYPE_ATTACHMENT);
    file.streams.push_back(std::make_unique<Attachment>(file, stream, options, name));
}
