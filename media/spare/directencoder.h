// Writes pictures as a bare video stream: the packets of one encoder in a plain file, without a container.
// Programs that make DVDs take such files.
#pragma once

#include <optional>

#include "media/engine/output/localfile.h"
#include "media/frameconversion.h"

struct MediaEncoderParams
{
    float frameRate = 25;
    int width = 0, height = 0;
    int videoBitRate = 0; // bits a second
};

class DirectEncoder
{
public:
    // Results are 0 or a negative code.
    int OpenVideoEncoder(AVCodecID codec, const MediaEncoderParams& params, const CString& output);
    // In any size. The same one may come again.
    int EncodeVideoFrame(const EncoderFrame& picture);
    // The file takes its name now, over an older one.
    int CloseVideoEncoder();

private:
    int OpenOutput(const CString& path);
    int Encode(const AVFrame* picture);

    std::optional<PendingFile> target;
    std::unique_ptr<AVIOContext, ReleaseByValue<avio_close>> output;
    CodecContextPtr encoder;
    FramePtr frame;
    FrameScaler scaler;
};
