// An encoded video stream. It gives the pictures their places in time: a constant rate repeats and drops
// some.
#pragma once

#include "media/engine/encodedstream.h"
#include "media/engine/keyframes.h"
#include "media/engine/localfile.h"

class VideoStream : public EncodedStream
{
public:
    VideoStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options);
    ~VideoStream() override;

    void Encode(AVFrame* picture) override;
    FilterSteps FiltersBefore() const override;

    int64_t duplicated = 0;
    int64_t dropped = 0;
    double quality = -1; // of the last picture, as the encoder measures it

protected:
    void Prepare(AVFilterContext* sink) override;
    void PacketIsReady(const AVPacket& packet) override;

private:
    void ReadPictureOptions(const FileOptions& options);
    void ReadRateControlOptions(const FileOptions& options);
    void SetFrameRate(AVFilterContext* sink);
    void SetColours();
    void PreparePasses();
    VideoSync SyncMethod() const;
    // How often this picture is written so that the next one finds its place.
    int64_t Copies(double time);
    void EncodeOnce(AVFrame& picture);
    void WriteStatistics(const AVPacket& packet);

    AVRational frameRate{0, 1};
    AVRational aspectRatio{0, 1};
    bool forceFps;
    bool keepPixelFormat = false;
    int topFieldFirst;
    int pass;
    CString passLogFile;
    TextFile passLog{nullptr, std::fclose};
    TextFile statistics{nullptr, std::fclose};
    KeyFrameTimes keyFrames;

    int64_t next = 0;  // place of the next picture, in the encoder's time base
    FramePtr previous; // fills the places until the next one comes
    double previousEnd = 0;
};
