/*
 * Encodes sound. The constructor notes the wanted layout, rate and format in the encoder's
 * context, where zero or AV_SAMPLE_FMT_NONE stands for no wish. FiltersBefore turns them into
 * filters that convert the samples to something the encoder accepts, and Prepare replaces them by
 * what the graph really delivers before the encoder is opened. Encode then numbers the samples
 * with next. FiltersBefore also reads next and frameNumber, so a graph that is configured again
 * later can get other filters.
 */
#include "media/engine/output/audiostream.h"

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/outputfile.h"

namespace {

CString LayoutName(const AVChannelLayout& layout)
{
    char name[256] = {};
    av_channel_layout_describe(&layout, name, sizeof name);
    return name;
}

// Walks a list that ends with a marker instead of having a count: {44100, 48000, 0} becomes
// "44100|48000". A null list gives an empty text, which sets no restriction.
template<class T, class IsLast, class Name>
CString Join(const T* items, IsLast isLast, Name name)
{
    CString text;
    for (; items && !isLast(*items); ++items) text += (text.empty() ? "" : "|") + name(*items);
    return text;
}

} // namespace

AudioStream::AudioStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options,
                         const InputStream* source)
    : EncodedStream(file, stream, codec, options)
{
    AVFormatContext* context = file.context.get();
    // Zero leaves the layout unset, so that the codec's own list decides in FiltersBefore.
    if (const int channels = ValueFor(options.audioChannels, context, stream)) {
        if (channels < 0) Fail(AVERROR(EINVAL), "Invalid number of channels: %d", channels);
        av_channel_layout_default(&encoder->ch_layout, channels);
    }
    if (const CString layout = ValueFor(options.channelLayouts, context, stream); !layout.empty())
        av_channel_layout_from_string(&encoder->ch_layout, layout.c_str());
    encoder->sample_rate = ValueFor(options.audioSampleRates, context, stream);
    if (codec->id == AV_CODEC_ID_AMR_NB) { // needs this format, but doesn't report it
        if (!encoder->ch_layout.nb_channels) av_channel_layout_default(&encoder->ch_layout, 1);
        if (!encoder->sample_rate) encoder->sample_rate = 8000;
    }
    if (const CString format = ValueFor(options.sampleFormats, context, stream); !format.empty()) {
        encoder->sample_fmt = av_get_sample_fmt(format.c_str());
        if (encoder->sample_fmt == AV_SAMPLE_FMT_NONE)
            Fail(AVERROR(EINVAL), "Invalid sample format '%s'", format.c_str());
    }
    // The order of the matching maps becomes the order of the output channels. A channel of -1 is
    // silence and needs no matching source, and -1 as the output file or stream matches all of
    // them.
    for (const AudioChannelMap& map : options.audioChannelMaps) {
        const bool isSource = map.channel == -1 || (source && map.file == source->file.index &&
                                                    map.stream == source->stream->index);
        if (isSource && (map.outputFile == -1 || map.outputFile == file.index) &&
            (map.outputStream == -1 || map.outputStream == stream->index))
            channelMap.push_back(map.channel);
    }
}

EncodedStream::FilterSteps AudioStream::FiltersBefore() const
{
    // The base class gives the cut, if there is one. The resampler is put in front of it, and the
    // other steps follow behind. first_pts=0 also fills a gap before the first sample, but must be
    // left out once frames are encoded, or a new graph would add silence from zero again.
    FilterSteps steps = EncodedStream::FiltersBefore();
    // Without timestamps, everything after a gap would be early. So gaps are filled with silence.
    if (!file.HasTimeStamps() && file.settings.audioSyncMethod >= 0)
        steps.insert(steps.begin(), {"aresample", CString("async=1:min_hard_comp=0.03") +
                                                      (frameNumber ? "" : ":first_pts=0")});
    if (!channelMap.empty()) {
        // A map of {1, -1} gives "stereo|c0=c1". The second output channel isn't mentioned, and
        // pan leaves it silent.
        AVChannelLayout layout{};
        av_channel_layout_default(&layout, static_cast<int>(channelMap.size()));
        CString pan = LayoutName(layout);
        for (size_t i = 0; i < channelMap.size(); ++i)
            if (channelMap[i] >= 0) pan += Format("|c%d=c%d", static_cast<int>(i), channelMap[i]);
        steps.push_back({"pan", pan});
    }

    CString formats;
    const auto add = [&](const char* key, const CString& values) {
        if (!values.empty()) formats += Format("%s%s=%s", formats.empty() ? "" : ":", key, values.c_str());
    };
    const auto formatName = [](AVSampleFormat format) { return CString(av_get_sample_fmt_name(format)); };
    // Once the encoder has been prepared, its fields hold the values it was opened with. A graph
    // that is built later then has to deliver exactly these, not just something from the codec's
    // list.
    add("sample_fmts",
        encoder->sample_fmt != AV_SAMPLE_FMT_NONE
            ? formatName(encoder->sample_fmt)
            : Join(
                  codec->sample_fmts, [](auto format) { return format == AV_SAMPLE_FMT_NONE; }, formatName));
    // The encoders for WMV don't report what they need.
    const bool isWindowsMedia = codec->id == AV_CODEC_ID_WMAV1 || codec->id == AV_CODEC_ID_WMAV2;
    add("sample_rates", encoder->sample_rate ? std::to_string(encoder->sample_rate)
                        : isWindowsMedia
                            ? "48000|44100|32000|22050|16000|11025|8000"
                            : Join(
                                  codec->supported_samplerates, [](int rate) { return rate == 0; },
                                  [](int rate) { return std::to_string(rate); }));
    add("channel_layouts",
        encoder->ch_layout.nb_channels ? LayoutName(encoder->ch_layout)
        : isWindowsMedia
            ? "stereo|mono"
            : Join(
                  codec->ch_layouts, [](auto& layout) { return layout.nb_channels == 0; }, LayoutName));
    if (!formats.empty()) steps.push_back({"aformat", formats});
    // Stands behind aformat, so that it counts samples at the encoder's rate. A delay of 1024
    // gives "start_sample=1024".
    if (next && !frameNumber) steps.push_back({"atrim", Format("start_sample=%" PRId64, next)});
    return steps;
}

// Without timestamps, the encoder's delay would make the sound late. So the same number of samples is dropped
// at the start.
void AudioStream::Open()
{
    // Has to come first, because initial_padding is known only after the encoder is opened.
    EncodedStream::Open();
    if (file.HasTimeStamps() || !encoder->initial_padding) return;
    next = encoder->initial_padding;
    // The graph was built before the delay was known. Configuring it again adds the atrim step,
    // and the first sample kept then has the time in next.
    if (input) input->graph.Configure();
}

void AudioStream::Prepare(AVFilterContext* sink)
{
    encoder->sample_fmt = static_cast<AVSampleFormat>(av_buffersink_get_format(sink));
    encoder->sample_rate = av_buffersink_get_sample_rate(sink);
    av_buffersink_get_ch_layout(sink, &encoder->ch_layout);
    // One tick is one sample, so pts, next and nb_samples can be added without conversion.
    encoder->time_base = {1, encoder->sample_rate};
}

// Encoders without this capability need frames of exactly frame_size samples, except for the last
// one. The size is set by opening the encoder, hence the check.
void AudioStream::SinkIsReady()
{
    if (input && avcodec_is_open(encoder.get()) && !(codec->capabilities & AV_CODEC_CAP_VARIABLE_FRAME_SIZE))
        av_buffersink_set_frame_size(input->sink, encoder->frame_size);
}

void AudioStream::Encode(AVFrame* samples)
{
    if (!samples) return SendToEncoder(nullptr);
    // With a negative sync method, the times from the filters are ignored and the samples are
    // numbered without gaps.
    if (samples->pts == AV_NOPTS_VALUE || file.settings.audioSyncMethod < 0) samples->pts = next;
    const int64_t time = av_rescale_q(samples->pts, encoder->time_base, AV_TIME_BASE_Q);
    // A frame outside the limits is dropped before next and position move.
    if (!IsWithinLimits(time)) return;
    next = samples->pts + samples->nb_samples;
    SendToEncoder(samples);
    ++frameNumber;
    // The end of the sound encoded so far, in microseconds: 1024 samples at 48000 Hz give 21333.
    position = av_rescale_q(next, encoder->time_base, AV_TIME_BASE_Q);
}
