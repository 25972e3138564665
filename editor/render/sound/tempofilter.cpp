#include "editor/render/sound/tempofilter.h"

TempoFilter::TempoFilter(const PcmFormat& format, int percent) : format(format)
{
    if (InitFFmpegLibraries() != 0) return;
    graph.reset(avfilter_graph_alloc());
    if (!graph) return;
    graph->nb_threads = 1;
    const auto add = [this](const char* name, const CString& options) {
        AVFilterContext* made = nullptr;
        avfilter_graph_create_filter(&made, avfilter_get_by_name(name), name,
                                     options.empty() ? nullptr : options.c_str(), nullptr, graph.get());
        return made;
    };
    source = add("abuffer", Format("sample_rate=%d:sample_fmt=s16:channel_layout=%dc", format.sampleRate,
                                   format.channels));
    AVFilterContext* tempo = add("atempo", Format("%d/100", percent));
    sink = add("abuffersink", {});
    if (!source || !tempo || !sink || avfilter_link(source, 0, tempo, 0) < 0 ||
        avfilter_link(tempo, 0, sink, 0) < 0 || avfilter_graph_config(graph.get(), nullptr) < 0)
        graph.reset();
}

bool TempoFilter::Pass(std::span<const int16_t> samples, std::vector<int16_t>& output)
{
    if (!graph) return false;
    const FramePtr frame = NewFrame();
    if (!samples.empty()) {
        frame->format = AV_SAMPLE_FMT_S16;
        frame->sample_rate = format.sampleRate;
        frame->nb_samples = int(samples.size()) / format.channels;
        av_channel_layout_default(&frame->ch_layout, format.channels);
        if (av_frame_get_buffer(frame.get(), 0) < 0) return false;
        std::ranges::copy(samples, reinterpret_cast<int16_t*>(frame->data[0]));
    }
    if (av_buffersrc_add_frame(source, samples.empty() ? nullptr : frame.get()) < 0) return false;
    for (; av_buffersink_get_frame(sink, frame.get()) >= 0; av_frame_unref(frame.get())) {
        const auto* first = reinterpret_cast<const int16_t*>(frame->data[0]);
        output.insert(output.end(), first, first + frame->nb_samples * format.channels);
    }
    return true;
}
