#include "editor/render/frames/layerreader.h"

#include <bit>

#include "framework/wide.h"

constexpr size_t MostIdleSources = 2; // the decoder of a large film needs a hundred megabytes

std::vector<Layer> LayerReader::Read(const ProjectContent& content, int64_t time, bool withCursor)
{
    const int64_t ms = time / 1000;
    const CursorEffectItem* effect = content.CursorEffectAt(ms);
    const CursorLook cursor{withCursor || effect, effect};
    for (OpenSource& open : sources) open.inUse = false;

    std::vector<Layer> layers;
    for (int index = 0; index < content.sequence.TrackCount(); ++index) {
        const Track& track = content.sequence.tracks[index];
        Layer layer{index, track.trackType == TrackType::Video ? track.FindItemIndexAt(ms) : -1};
        if (layer.item < 0) continue;
        const TimelineItem& item = track.items[layer.item];
        layer.picture = ReadItem(item, time, cursor);
        if (ms >= item.TransitionStartMs() && track.HasItem(layer.item + 1)) {
            const TimelineItem& next = track.items[layer.item + 1];
            layer.following = ReadItem(next, next.startMs * 1000, cursor);
        }
        if (layer.picture) layers.push_back(std::move(layer));
    }
    const size_t used = std::ranges::count_if(sources, &OpenSource::inUse);
    while (sources.size() > used + MostIdleSources) sources.pop_back();
    return layers;
}

SharedPicture LayerReader::ReadItem(const TimelineItem& item, int64_t time, const CursorLook& cursor)
{
    if (item.itemKind == ItemKind::Audio) return nullptr;
    const int64_t sourceTime = item.SourceTimeAt(time / 1000) * 1000 + time % 1000;
    const auto [picture, damaged] = Find(item, sourceTime).source->At(sourceTime, cursor);
    if (damaged) faults.Report(item.sourcePath);
    return picture;
}

// If several readers have opened the file, returns the one with the nearest position.
LayerReader::OpenSource& LayerReader::Find(const TimelineItem& item, int64_t sourceTime)
{
    WIN32_FILE_ATTRIBUTE_DATA file{};
    if (!GetFileAttributesExW(WidePath(item.sourcePath).c_str(), GetFileExInfoStandard, &file)) file = {};
    const Identity identity{item.sourcePath, item.StreamIndex(),
                            uint64_t(file.nFileSizeHigh) << 32 | file.nFileSizeLow,
                            std::bit_cast<uint64_t>(file.ftLastWriteTime)};
    auto best = sources.end();
    for (auto open = sources.begin(); open != sources.end(); ++open)
        if (!open->inUse && open->identity == identity &&
            (best == sources.end() || std::abs(open->time - sourceTime) < std::abs(best->time - sourceTime)))
            best = open;
    if (best == sources.end())
        sources.push_front({identity, ClipPictures::Open(item, stop)});
    else
        sources.splice(sources.begin(), sources, best);
    sources.front().time = sourceTime;
    sources.front().inUse = true;
    return sources.front();
}
