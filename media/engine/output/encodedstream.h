// A stream that is encoded. Its frames come from a filter graph or from the caller.
#pragma once

#include "media/engine/filtergraph.h"
#include "media/engine/output/outputstream.h"

class EncodedStream : public OutputStream
{
public:
    EncodedStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options);

    // Encodes a frame, or flushes the encoder for null. Times are in the encoder's time base.
    virtual void Encode(AVFrame* frame) = 0;
    void TakeFrames() override;
    InputFile* MissingInput() override;
    void End() override;
    void Open() override;
    CString Origin() const override;
    CString Conversion() const override;

    // Filters with their arguments that convert frames for the encoder.
    using FilterSteps = std::vector<std::pair<const char*, CString>>;
    virtual FilterSteps FiltersBefore() const;
    // Returns whether the graph must fail instead of converting frames to another format.
    virtual bool KeepsFormat() const { return false; }
    // Called whenever the graph has been built.
    virtual void SinkIsReady() {}

    FilterOutput* input = nullptr;
    CString filters; // the description of the simple graph
    CString scalerOptions;
    CodecContextPtr encoder;

protected:
    // Configures the encoder for the frames of the graph.
    virtual void Prepare(AVFilterContext* sink) = 0;
    void SendToEncoder(const AVFrame* frame);
    virtual void PacketIsReady(const AVPacket&) {}

    const AVCodec* const codec;
    Dictionary codecOptions;
    double sinkTime = 0; // the exact time of the current frame in the encoder's time base

private:
    void DescribeStream();
    bool IsReadPastEnd(const InputFile& source) const;

    FramePtr frame = NewFrame();
    PacketPtr packet = NewPacket();
    bool isEmpty = false; // The encoder has been flushed.
};

// Returns the encoder from the option, or the default one of the file's format. Returns null for "copy".
const AVCodec* ChooseEncoder(const OutputFile& file, AVMediaType type, const CString& name);
