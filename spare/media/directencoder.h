// Writes pictures as a raw video stream: the packets of one encoder without a container. DVD authoring
// programs read such files.
#pragma once

#include <optional>

#include "media/engine/output/localfile.h"
#include "media/frameconversion.h"

struct MediaEncoderParams
{
    float frameRate = 25;
    int width = 0, height = 0;
    int videoBitRate = 0; // bits per second
};

class DirectEncoder
{
public:
    // These functions return 0 or a negative code.
    int OpenVideoEncoder(AVCodecID codec, const MediaEncoderParams& params, const CString& output);
    // The picture can have any size, and can be the same as before.
    int EncodeVideoFrame(const EncoderFrame& picture);
    // Gives the file its final name and replaces an existing one.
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
