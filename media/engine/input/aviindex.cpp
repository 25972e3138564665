#include "media/engine/input/aviindex.h"

#include <fstream>

bool IsCutShortAvi(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    char id[4]{};
    uint32_t bytes = 0; // of the first part, after these two numbers
    file.read(id, sizeof id).read(reinterpret_cast<char*>(&bytes), sizeof bytes).seekg(0, std::ios::end);
    return !file || bytes == 0 || int64_t(file.tellg()) < int64_t(bytes) + 8;
}

bool AviIndex::SkippedAtEnd(const AVStream& stream) const
{
    const AVIndexEntry* entry = avformat_index_get_entry(const_cast<AVStream*>(&stream), next);
    return entry && entry->size > 0;
}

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
