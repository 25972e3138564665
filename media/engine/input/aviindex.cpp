#include "media/engine/input/aviindex.h"

#include <fstream>
#include <utility>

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
    int64_t skippedBytes = 0;
    for (const AVIndexEntry* entry;
         (entry = avformat_index_get_entry(const_cast<AVStream*>(&stream), next)) && entry->pos <= begin;
         ++next)
        // An empty entry means that the last picture is shown again.
        if (hasBegun && entry->pos < begin && entry->pos + tagBytes + entry->size <= packet.pos)
            skippedBytes += entry->size;
    hasBegun = true;
    // If the sound is divided into small pieces between the pictures, one of its frames may cover several.
    const bool isSound = stream.codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
    const int covered = std::exchange(soundBytes, isSound ? packet.size : 0);
    return skippedBytes > 0 && skippedBytes >= covered;
}
