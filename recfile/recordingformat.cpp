/*
 * Finds the parts of a recording by adding up the stored sizes in file order, checks the video
 * format, and converts between times and frames.
 */
#include "recfile/recordingformat.h"

#include <algorithm>
#include <cmath>

int64_t SoundPosition(const RecordingHead& head)
{
    return VideoDataPosition + head.video.dataBytes;
}

int64_t FurtherVideoPosition(const RecordingHead& head)
{
    return SoundPosition(head) + head.audio.dataBytes;
}

int64_t FurtherAudioPosition(const RecordingHead& head)
{
    // Read as unsigned, a size with its top bit set can't move the position backwards.
    return FurtherVideoPosition(head) + uint32_t(head.header.furtherVideoBytes);
}

int64_t BlocksPosition(const RecordingHead& head)
{
    return FurtherAudioPosition(head) + uint32_t(head.header.furtherAudioBytes);
}

bool IsUsableVideo(const VideoStreamInfo& video)
{
    const auto isSide = [](int side) { return side >= 1 && side <= MaxFrameSide; };
    // The sides are checked first, which keeps the product within an int: at most 49152 * 16384 =
    // 805306368.
    return isSide(video.width) && isSide(video.height) && video.frameBytes <= MaxFrameBytes &&
           video.frameBytes == FrameStride(video.width) * video.height && video.frameRate >= 0.001f &&
           video.frameRate <= 1000 && video.frameCount >= 0;
}

int64_t ConvertRecordingTime(int64_t value, bool toFrame, float rate)
{
    // Written this way, the test also catches a rate that is not a number.
    if (!(rate > 0) || value < 0) return 0;
    const double limited = double(std::min<int64_t>(value, int64_t(1) << 40));
    // Start times are rounded down, so the way back adds 1 ms. At 30 frames per second, frame 1
    // starts at 33 ms, and 34 * 30 / 1000 = 1.02 is rounded up to 2, less 1 gives frame 1.
    return toFrame ? int64_t(std::ceil((limited + 1) * rate / 1000)) - 1 : int64_t(limited * 1000 / rate);
}
