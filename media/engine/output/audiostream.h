// A sound stream that is encoded.
#pragma once

#include "media/engine/output/encodedstream.h"

class AudioStream : public EncodedStream
{
public:
    AudioStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options,
                const InputStream* source);

    void Open() override;
    void Encode(AVFrame* samples) override;
    FilterSteps FiltersBefore() const override;
    void SinkIsReady() override;

protected:
    void Prepare(AVFilterContext* sink) override;

private:
    std::vector<int> channelMap; // the input channel of each output channel; -1 for silence
    int64_t next = 0;            // the time of the next sample, as a number of samples
};
