#include "spare/media/engine/transcodesteprawaudio.h"

#include "media/engine/log.h"
#include "media/engine/output/encodedstream.h"

namespace {

// Hides the finished sound of the filter graphs, so that the job doesn't encode it.
class HiddenSound
{
public:
    explicit HiddenSound(const ConversionJob& job)
    {
        for (auto& graph : job.graphs)
            for (auto& output : graph->outputs)
                if (output->type == AVMEDIA_TYPE_AUDIO && output->stream)
                    sinks.emplace_back(output.get(), std::exchange(output->sink, nullptr));
    }
    HiddenSound(const HiddenSound&) = delete;
    ~HiddenSound()
    {
        // A graph that was built again has a new sink.
        for (const auto& [output, sink] : sinks)
            if (!output->sink) output->sink = sink;
    }

private:
    std::vector<std::pair<FilterOutput*, AVFilterContext*>> sinks;
};

void Append(const AVFrame& samples, std::FILE* file)
{
    const auto format = static_cast<AVSampleFormat>(samples.format);
    const int channels = samples.ch_layout.nb_channels;
    const int planes = av_sample_fmt_is_planar(format) ? channels : 1;
    const size_t size = static_cast<size_t>(av_get_bytes_per_sample(format)) * (channels / planes);
    for (int i = 0; i < samples.nb_samples; ++i)
        for (int plane = 0; plane < planes; ++plane)
            std::fwrite(samples.extended_data[plane] + i * size, size, 1, file);
    if (std::fflush(file) || std::ferror(file)) Fail(AVERROR(EIO), "The raw sound could not be written.");
}

void TakeSound(FilterOutput& output, AVFrame& newest, std::FILE* file)
{
    const FramePtr samples = NewFrame();
    int result = 0;
    while ((result = av_buffersink_get_frame_flags(output.sink, samples.get(),
                                                   AV_BUFFERSINK_FLAG_NO_REQUEST)) >= 0) {
        Append(*samples, file);
        output.stream->position = av_rescale_q(samples->pts + samples->nb_samples,
                                               av_buffersink_get_time_base(output.sink), AV_TIME_BASE_Q);
        av_frame_unref(&newest);
        av_frame_move_ref(&newest, samples.get());
    }
    if (result == AVERROR_EOF)
        output.stream->End();
    else if (result != AVERROR(EAGAIN))
        Fail(result, "Error while filtering: %s", ErrorText(result).c_str());
}

} // namespace

bool TranscodeStepRawAudio(ConversionJob& job, AVFrame& newest, std::FILE* rawAudio)
{
    bool goesOn = false;
    {
        const HiddenSound hidden(job);
        goesOn = job.Step();
    }
    for (auto& graph : job.graphs)
        for (auto& output : graph->outputs)
            if (output->type == AVMEDIA_TYPE_AUDIO && output->stream && !output->stream->hasEnded)
                TakeSound(*output, newest, rawAudio);
    return goesOn;
}
