/*
 * Walks the tags of an uncompressed SWF file once and notes for each JPEG tag the frame at which
 * it starts and how many frames are shown before the next one. Correct then finds a packet by its
 * position in the file and replaces its times.
 */
#include "media/engine/input/flashtimes.h"

#include <cstring>

namespace {

constexpr unsigned ShowFrameTag = 1, JpegTag = 21, LongTag = 63;

// Moves to the first tag.
bool SkipHeader(AVIOContext* movie)
{
    if (avio_rb24(movie) != MKBETAG(0, 'F', 'W', 'S')) return false;
    avio_skip(movie, 5); // version and length
    // The upper five bits give the width of four numbers. With 15 bits these make 65 bits or 9
    // bytes, of which one is already read.
    const int rectangleBits = 5 + 4 * (avio_r8(movie) >> 3);
    return avio_skip(movie, (rectangleBits + 7) / 8 - 1 + 4) >= 0; // also skips rate and frame count
}

} // namespace

FlashTimes::FlashTimes(const AVFormatContext& file)
{
    if (std::strcmp(file.iformat->name, "swf") != 0 || !file.pb || !file.pb->seekable) return;
    AVIOContext* movie = nullptr;
    if (avio_open(&movie, file.url, AVIO_FLAG_READ) < 0) return;
    const std::unique_ptr<AVIOContext, ReleaseByValue<avio_close>> owner(movie);
    if (!SkipHeader(movie)) return;
    for (int64_t frame = 0;;) {
        const int64_t place = avio_tell(movie);
        const unsigned word = avio_rl16(movie), tag = word >> 6;
        const unsigned length = (word & LongTag) == LongTag ? avio_rl32(movie) : word & LongTag;
        if (avio_feof(movie) || avio_skip(movie, length) < 0) return;
        // The key is where the tag's header starts, and packet.pos must match it exactly.
        if (tag == JpegTag) pictures[place] = {frame, 0};
        if (tag != ShowFrameTag) continue;
        ++frame;
        // Positions only grow, so the last entry is the picture now showing.
        if (!pictures.empty()) ++pictures.rbegin()->second.count;
    }
}

void FlashTimes::Correct(AVPacket& packet) const
{
    const auto picture = pictures.find(packet.pos);
    if (picture == pictures.end()) return;
    packet.pts = packet.dts = picture->second.first;
    packet.duration = picture->second.count;
}
