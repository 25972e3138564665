#include "media/engine/input/aviindex.h"

bool AviIndex::SkippedBefore(const AVStream& stream, const AVPacket& packet)
{
    constexpr int tagBytes = 8; // before the data
    const int64_t begin = packet.pos - tagBytes;
    bool hasSkipped = false;
    for (const AVIndexEntry* entry;
         (entry = avformat_index_get_entry(const_cast<AVStream*>(&stream), next)) && entry->pos <= begin;
         ++next)
        // An empty entry means that the last picture is shown again.
        hasSkipped |= hasBegun && entry->size > 0 && entry->pos < begin &&
                      entry->pos + tagBytes + entry->size <= packet.pos;
    hasBegun = true;
    return hasSkipped;
}
