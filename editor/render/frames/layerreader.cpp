#include "editor/render/frames/layerreader.h"

#include <bit>

#include "editor/project/content/shownpictures.h"
#include "framework/wide.h"

constexpr size_t MostIdleSources = 2; // the decoder of a large film needs a hundred megabytes

std::vector<Layer> LayerReader::Read(const ProjectContent& content, int64_t time, bool withCursor)
{
    const int64_t ms = time / 1000;
    for (OpenSource& open : sources) open.inUse = false;

    std::vector<Layer> layers;
    for (int index = 0; index < content.sequence.TrackCount(); ++index) {
        const Track& track = content.sequence.tracks[index];
        Layer layer{index, track.trackType == TrackType::Video ? track.FindItemIndexAt(ms) : -1};
        if (layer.item < 0) continue;
        const TimelineItem& item = track.items[layer.item];
        layer.picture = ReadItem(content, item, time, withCursor);
        if (ms >= item.TransitionStartMs())
            if (const auto next = FirstTimeOfNext(content.sequence, index, layer.item))
                layer.following = ReadItem(content, track.items[layer.item + 1], *next, withCursor);
        if (layer.picture) layers.push_back(std::move(layer));
    }
    const size_t used = std::ranges::count_if(sources, &OpenSource::inUse);
    while (sources.size() > used + MostIdleSources) sources.pop_back();
    return layers;
}

SharedPicture LayerReader::ReadItem(const ProjectContent& content, const TimelineItem& item, int64_t time,
                                    bool withCursor)
{
    if (item.itemKind == ItemKind::Audio) return nullptr;
    const Sequence& sequence = content.sequence;
    const CursorEffectItem* effect =
        content.CursorEffectAt(RecordsAt(sequence, sequence.FirstTrackOfType(TrackType::Video), time).ms);
    const int64_t sourceTime = ShownPictures(FrameClock::OfRate(sequence.FrameRate()), item).SourceTime(time);
    const auto [picture, damaged] =
        Find(item, sourceTime).source->At(sourceTime, {withCursor || effect, effect});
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
        // Clips can share a picture file, but each film must be at the time of its own clip.
        if ((!open->inUse || item.itemKind == ItemKind::Picture) && open->identity == identity &&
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
