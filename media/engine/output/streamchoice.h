// Selects the streams of an output file and their sources, from "-map" or the best one of each type.
#pragma once

#include "media/engine/input/inputfile.h"
#include "media/engine/output/outputfile.h"

using FilterGraphs = std::vector<std::unique_ptr<FilterGraph>>;

class StreamChoice
{
public:
    // Streams that are encoded get their own filter graphs.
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
