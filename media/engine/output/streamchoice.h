// Decides which streams an output file gets and where they come from: from "-map", or the best of each kind.
#pragma once

#include "media/engine/input/inputfile.h"
#include "media/engine/output/outputfile.h"

using FilterGraphs = std::vector<std::unique_ptr<FilterGraph>>;

class StreamChoice
{
public:
    // Streams that are encoded get filter graphs of their own.
    StreamChoice(OutputFile& file, FileOptions& options, const InputFiles& inputs, FilterGraphs& graphs)
        : file(file), options(options), inputs(inputs), graphs(graphs)
    {
    }
    void AddStreams();

private:
    void TakeFreeOutputs();
    void ChooseBest();
    void FollowMap(const StreamMap& map);
    void AddAttachment(const CString& name);

    void Add(InputStream& source);
    void Add(FilterOutput& output);
    std::unique_ptr<EncodedStream> NewEncodedStream(AVStream* stream, const InputStream* source);
    CString CodecName(AVStream* stream) const;
    bool IsDisabled(AVMediaType type) const;
    void Disable(AVMediaType type);

    OutputFile& file;
    FileOptions& options;
    const InputFiles& inputs;
    FilterGraphs& graphs;
};
