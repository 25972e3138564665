// The way from decoded frames to encoders. A simple graph leads from one input stream to one output stream;
// one from
// "-filter_complex" may join any number of them.
#pragma once

#include "media/engine/options/options.h"

class EncodedStream;
class FilterGraph;
class InputFile;
class InputStream;

using InputFiles = std::vector<std::unique_ptr<InputFile>>;

// Where the frames of an input stream enter a graph.
class FilterInput
{
public:
    FilterInput(FilterGraph& graph, AVMediaType type, InputStream& stream);

    // Takes the frame over unless others need it too. A frame of a new kind builds the graph anew.
    void Send(AVFrame& frame, bool keep);
    void End();
    int FailedRequests() const { return hasEnded ? 0 : av_buffersrc_get_nb_failed_requests(source); }

    FilterGraph& graph;
    const AVMediaType type;
    InputStream& stream;

private:
    friend class FilterGraph;
    void DescribeDecoder();
    bool Describe(const AVFrame& frame); // true when it differs from what the graph expects
    void Connect(AVFilterInOut& pad, bool isFirst);
    int64_t Start() const; // of the wanted part, in the time base of the format
    bool KeepForStart(const AVFrame& picture);
    void SendKept(int64_t seenUntil, bool isLast);
    void Pass(AVFrame& frame, bool keep);

    FramePtr kept; // the latest picture before the start
    std::unique_ptr<AVBufferSrcParameters, ReleaseByValue<av_free>> format;
    AVFilterContext* source = nullptr;
    bool isFed = false, hasEnded = false;
};

// Where finished frames leave it.
class FilterOutput
{
public:
    FilterOutput(FilterGraph& graph, AVMediaType type, CString label)
        : graph(graph), type(type), label(std::move(label))
    {
    }

    FilterGraph& graph;
    const AVMediaType type;
    const CString label;
    EncodedStream* stream = nullptr;
    AVFilterContext* sink = nullptr;
};

class FilterGraph
{
public:
    // The inputs are bound to streams by their labels, or to the first fitting ones that nobody uses yet.
    FilterGraph(int index, const CString& description, const InputFiles& files,
                const EngineOptions& settings);
    FilterGraph(int index, const CString& description, InputStream& from, EncodedStream& to,
                const EngineOptions& settings);

    // Builds the graph for the present formats.
    void Configure();
    bool IsConfigured() const { return graph != nullptr; }

    // Asks for one more frame. Returns 0, AVERROR(EAGAIN) when it needs input first, or AVERROR_EOF.
    int Request() { return avfilter_graph_request_oldest(graph.get()); }
    // Encodes what has come out.
    void TakeFrames();
    // Asks for all that can come without new input, and takes it.
    void Empty();
    // The file whose frames are missed most; null when all must wait or have ended.
    InputFile* WantedFile() const;

    const int index;
    std::vector<std::unique_ptr<FilterInput>> inputs;
    std::vector<std::unique_ptr<FilterOutput>> outputs;
    CString scalerOptions = "flags=bicubic";

private:
    friend class FilterInput;
    InputStream& FindInput(const AVFilterInOut& pad, AVMediaType type, const InputFiles& files) const;
    void ConnectOutput(FilterOutput& output, AVFilterInOut& pad);
    // Adds a filter behind another one and returns it.
    AVFilterContext* Append(AVFilterContext* last, unsigned pad, const char* filter,
                            const CString& arguments);

    const CString description;
    const EngineOptions& settings;
    FilterGraphPtr graph;
};
