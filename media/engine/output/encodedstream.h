// A stream whose frames come out of a filter graph, or from the caller, and go through an encoder.
#pragma once

#include "media/engine/filtergraph.h"
#include "media/engine/output/outputstream.h"

class EncodedStream : public OutputStream
{
public:
    EncodedStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options);

    // One frame, or null to empty the encoder. Its time is in the base of the encoder.
    virtual void Encode(AVFrame* frame) = 0;
    void TakeFrames() override;
    InputFile* MissingInput() override;
    void End() override;
    void Open() override;
    CString Origin() const override;

    // Filters that make frames fit for the encoder, with their arguments.
    using FilterSteps = std::vector<std::pair<const char*, CString>>;
    virtual FilterSteps FiltersBefore() const;
    // The graph has been built (anew).
    virtual void SinkIsReady() {}

    FilterOutput* input = nullptr;
    CString filters; // the description of the simple graph
    CString scalerOptions;
    CodecContextPtr encoder;

protected:
    // Sets the encoder up for the frames that the graph gives.
    virtual void Prepare(AVFilterContext* sink) = 0;
    void SendToEncoder(const AVFrame* frame);
    virtual void PacketIsReady(const AVPacket&) {}

    const AVCodec* const codec;
    Dictionary codecOptions;
    double sinkTime = 0; // of the frame at hand, exact, in the encoder's time base

private:
    FramePtr frame = NewFrame();
    PacketPtr packet = NewPacket();
    bool isEmpty = false; // the encoder has given all
};

// The chosen encoder: by the option, or the one that the file's format prefers. Null for "copy".
const AVCodec* ChooseEncoder(const OutputFile& file, AVMediaType type, const CString& name);
