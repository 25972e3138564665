// A video stream that is encoded. It assigns the pictures to frames. With a constant rate, it repeats or
// drops some.
#pragma once

#include <array>

#include "media/engine/options/keyframes.h"
#include "media/engine/output/encodedstream.h"
#include "media/engine/output/localfile.h"

class VideoStream : public EncodedStream
{
public:
    VideoStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options);
    ~VideoStream() override;

    void Encode(AVFrame* picture) override;
    // Leaves one frame out before the next picture without its own time.
    void Skip() { ++skipped; }
    FilterSteps FiltersBefore() const override;
    bool KeepsFormat() const override { return keepPixelFormat; }

    int64_t duplicated = 0;
    int64_t dropped = 0;
    double quality = -1; // of the last picture, as measured by the encoder
    // With "-psnr": returns the signal-to-noise ratio of luma and both chroma planes, for the last picture or
    // on average. The fourth value combines all three.
    std::array<double, 4> PeakSignalToNoise(bool ofAll) const;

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
    // Returns the number of the frame that shows a picture of this time.
    int64_t PlaceFor(double time) const;
    void Hold(const AVFrame& picture, double time);
    void EncodeHeld(int64_t places);
    void PreparePicture(AVFrame& picture);
    void ReadQuality(const AVPacket& packet);
    void WriteStatistics(const AVPacket& packet);

    AVRational frameRate{0, 1};
    AVRational aspectRatio{0, 1};
    bool forceFps;
    bool keepPixelFormat = false; // from a "+" before the pixel format
    int topFieldFirst;
    int pass;
    CString passLogFile;
    FilePtr passLog{nullptr, std::fclose};
    FilePtr statistics{nullptr, std::fclose};
    int describedPackets = 0;
    std::array<double, 3> errors{}, allErrors{}; // sums of squares
    char pictureType = '?';
    KeyFrameTimes keyFrames;

    // Frames and times are counted in the encoder's time base. Each picture takes one frame.
    FramePtr held; // the newest picture
    bool isHeldEncoded = false;
    int64_t place = 0, skipped = 0;
    double heldUntil = 0;
};
