#include "media/engine/input/avitimes.h"

#include <algorithm>
#include <cstring>

AviTimes::AviTimes(const AVFormatContext& file, const AVStream& stream)
    : isUsed(std::strcmp(file.iformat->name, "avi") == 0 && stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO)
{
}

void AviTimes::Add(const AVPacket& packet)
{
    if (isUsed) decoding.push_back(packet.dts);
}

// Pictures are returned in the order of their times, a fixed number of packets later.
void AviTimes::Correct(AVFrame& picture, const AVCodecContext& decoder)
{
    if (decoding.empty()) return;
    // Some decoders leave out pictures whose references are missing. Their times are skipped.
    const auto late = std::ranges::find(decoding, picture.pkt_dts) - decoding.begin();
    if (late < std::ssize(decoding) && late > decoder.has_b_frames)
        decoding.erase(decoding.begin(), decoding.begin() + late - decoder.has_b_frames);
    picture.best_effort_timestamp = decoding.front();
    decoding.pop_front();
}
