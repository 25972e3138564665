#include "editor/project/files/replacedsources.h"

#include <algorithm>

#include "editor/project/content/clipplaces.h"

namespace {

// Finds the present sound for each one that the clips use, by the number of its stream. Other files may
// number their streams differently. If the new file has fewer sounds, some are not found, because otherwise
// its voice would be heard twice.
std::map<int, const TimelineItem*> MatchSounds(const Sequence& sequence, const CString& path,
                                               const std::vector<TimelineItem>& streams)
{
    std::map<int, const TimelineItem*> sounds;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (item.itemKind == ItemKind::Audio && item.sourcePath == path)
                sounds[item.StreamIndex()] = nullptr;
    std::vector<const TimelineItem*> others;
    for (const TimelineItem& stream : streams) {
        if (stream.itemKind != ItemKind::Audio) continue;
        const auto same = sounds.find(stream.StreamIndex());
        if (same != sounds.end())
            same->second = &stream;
        else
            others.push_back(&stream);
    }
    auto other = others.begin();
    for (auto& [index, sound] : sounds)
        if (!sound && other != others.end()) sound = *other++;
    return sounds;
}

} // namespace

void TakeReplacedSources(Sequence& sequence, const ReplacedSources& replaced)
{
    for (const auto& [path, source] : replaced) {
        if (source.streams.empty()) continue;
        const std::map<int, const TimelineItem*> sounds = MatchSounds(sequence, path, source.streams);
        const auto picture = std::ranges::find_if(
            source.streams, [](const TimelineItem& stream) { return stream.itemKind != ItemKind::Audio; });
        for (int track = 0; track < sequence.TrackCount(); ++track)
            for (TimelineItem& item : sequence.tracks[track].items) {
                if (item.sourcePath != path || item.sourceMark == source.mark) continue;
                item.sourceMark = source.mark;
                if (item.itemKind == ItemKind::Audio) {
                    if (const TimelineItem* sound = sounds.at(item.StreamIndex()))
                        item.audioInfo = sound->audioInfo;
                    else
                        item.audioInfo.isAlternative = 1;
                } else if (picture != source.streams.end()) {
                    const VideoStreamInfo before = std::exchange(item.videoInfo, picture->videoInfo);
                    KeepShapeOfSource(sequence, track, item, before);
                }
            }
    }
}
