// Connects decoded frames with encoders.
// A simple graph has one input stream and one output stream. A graph from "-filter_complex" can have any
// number of them.
#pragma once

#include "media/engine/options/options.h"

class EncodedStream;
class FilterGraph;
class InputFile;
class InputStream;

using InputFiles = std::vector<std::unique_ptr<InputFile>>;

// Receives the frames of an input stream for a graph.
class FilterInput
{
public:
    FilterInput(FilterGraph& graph, AVMediaType type, InputStream& stream, CString name = {});

    // Takes over the frame, or copies it if `keep` is set. If the format of the frames changes, the graph is
    // built again.
    void Send(AVFrame& frame, bool keep);
    void End();
    int FailedRequests() const { return hasEnded ? 0 : av_buffersrc_get_nb_failed_requests(source); }

    FilterGraph& graph;
    const AVMediaType type;
    InputStream& stream;
    const CString name; // the filter that it feeds, if the graph is complex

private:
    friend class FilterGraph;
    bool ConvertsHdr(AVColorTransferCharacteristic light, AVColorPrimaries colors) const;
    void DescribeDecoder();
    bool Describe(const AVFrame& frame); // returns true if the frame differs from what the graph expects
    void Connect(AVFilterInOut& pad, bool isFirst);
    int64_t Start() const; // the requested start in the time base of the format
    bool KeepForStart(const AVFrame& picture);
    void SendKept(int64_t seenUntil, bool isLast);
    void Pass(AVFrame& frame, bool keep);

    FramePtr kept; // the latest picture before the start
    std::unique_ptr<AVBufferSrcParameters, ReleaseByValue<av_free>> format;
    AVFilterContext* source = nullptr;
    bool isFed = false, hasEnded = false;
};

// Delivers the finished frames of a graph.
class FilterOutput
{
public:
    FilterOutput(FilterGraph& graph, AVMediaType type, CString label = {}, CString name = {})
        : graph(graph), type(type), label(std::move(label)), name(std::move(name))
    {
    }

    FilterGraph& graph;
    const AVMediaType type;
    const CString label;
    const CString name; // the filter that it comes from, if the graph is complex
    EncodedStream* stream = nullptr;
    AVFilterContext* sink = nullptr;
};

class FilterGraph
{
public:
    // Binds the inputs to streams by their labels, or to the first suitable streams that aren't in use.
    FilterGraph(int index, const CString& description, const InputFiles& files,
                const EngineOptions& settings);
    FilterGraph(int index, const CString& description, InputStream& from, EncodedStream& to,
                const EngineOptions& settings);

    // Builds the graph for the current formats.
    void Configure();

    // Requests one more frame. Returns 0, AVERROR(EAGAIN) if the graph first needs input, or AVERROR_EOF.
    int Request() { return avfilter_graph_request_oldest(graph.get()); }
    // Encodes the finished frames.
    void TakeFrames();
    // Returns whether nothing more is needed from the inputs.
    bool HasEnded() const;
    // Requests and encodes all frames that need no further input.
    void Empty();
    // Returns the file that is needed most urgently, or null if all must wait or have ended.
    InputFile* WantedFile() const;

    const int index;
    std::vector<std::unique_ptr<FilterInput>> inputs;
    std::vector<std::unique_ptr<FilterOutput>> outputs;
    CString scalerOptions = "flags=bicubic";
    CString number; // names the graph in the report, if there are several

private:
    friend class FilterInput;
    InputStream& FindInput(const AVFilterInOut& pad, AVMediaType type, const InputFiles& files) const;
    void ConnectOutput(FilterOutput& output, AVFilterInOut& pad);
    // Appends a filter to another one and returns it.
    AVFilterContext* Append(AVFilterContext* last, unsigned pad, const char* filter,
                            const CString& arguments);

    const CString description;
    const EngineOptions& settings;
    FilterGraphPtr graph;
};
