#include "editor/project/files/replacedsources.h"

#include <algorithm>
#include <cmath>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "recfile/stored/segments.h"

namespace {

using SoundKey = std::pair<bool, int>; // whether it is background music, and the number of its stream

SoundKey KeyOf(const TimelineItem& sound)
{
    return {IsMusic(sound.audioInfo), sound.StreamIndex()};
}

bool IsOutdated(const TimelineItem& item, const CString& path, const ReplacedSource& source)
{
    return item.sourcePath == path && item.sourceMark != source.mark;
}

// Finds the present sound for each one that the clips use, by the number of its stream. Other files may
// number their streams differently, like a recording that has got background music, but a voice never becomes
// music. If the new file has fewer sounds, some are not found, because otherwise its voice would be heard
// twice.
std::map<SoundKey, const TimelineItem*> MatchSounds(const Sequence& sequence, const CString& path,
                                                    const ReplacedSource& source)
{
    std::map<SoundKey, const TimelineItem*> sounds;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (item.itemKind == ItemKind::Audio && IsOutdated(item, path, source))
                sounds[KeyOf(item)] = nullptr;
    std::vector<const TimelineItem*> others;
    for (const TimelineItem& stream : source.streams) {
        if (stream.itemKind != ItemKind::Audio) continue;
        const auto same = sounds.find(KeyOf(stream));
        if (same != sounds.end())
            same->second = &stream;
        else
            others.push_back(&stream);
    }
    for (auto& [key, sound] : sounds) {
        const auto other = std::ranges::find_if(
            others, [&](const TimelineItem* stream) { return KeyOf(*stream).first == key.first; });
        if (sound || other == others.end()) continue;
        sound = *other;
        others.erase(other);
    }
    return sounds;
}

// Returns the present pictures of a clip, or null for a sound. If the new file has fewer than the former one,
// the first ones are shown instead.
const TimelineItem* PicturesOf(const ReplacedSource& source, const TimelineItem& clip)
{
    const TimelineItem* first = nullptr;
    for (const TimelineItem& stream : source.streams) {
        if (stream.itemKind == ItemKind::Audio) continue;
        if (stream.StreamIndex() == clip.StreamIndex()) return &stream;
        if (!first) first = &stream;
    }
    return first;
}

constexpr int64_t NoticeableMs = 500;

// Returns when the stream ends in its file, or 0 if nobody knows and for a still picture.
int64_t EndOfStream(const TimelineItem& item)
{
    return item.itemKind == ItemKind::Audio ? int64_t(item.audioInfo.duration * 1000.0)
                                            : item.videoInfo.endMs;
}

int64_t EndInSource(const TimelineItem& clip)
{
    return clip.trimInMs + clip.sourceRangeMs;
}

bool ReachesEnd(const TimelineItem& clip)
{
    return EndInSource(clip) > EndOfStream(clip) - NoticeableMs;
}

// Returns whether the clip has reached the end of its former file, and the new one goes on. The clip keeps
// its length.
bool IsCutOff(const TimelineItem& clip, const TimelineItem& now)
{
    return EndOfStream(clip) > 0 && ReachesEnd(clip) &&
           EndOfStream(now) > std::max(EndOfStream(clip), EndInSource(clip)) + NoticeableMs;
}

// Returns whether the clip goes on after the end of its new file, unlike before.
bool OutlastsFile(const TimelineItem& clip, const TimelineItem& now)
{
    return EndOfStream(now) > 0 &&
           std::min(EndOfStream(clip), EndInSource(clip)) > EndOfStream(now) + NoticeableMs;
}

// A recording that gets music usually stores its voice in another way, but it is the same.
bool HasOtherVoice(const TimelineItem& clip, const TimelineItem& now, bool hasMusic)
{
    const AudioStreamInfo &before = clip.audioInfo, &after = now.audioInfo;
    const bool isUnpacked = hasMusic && before.segment > 0 && after.segment == 0;
    return !isUnpacked && std::tie(before.codecKind, before.dataBytes, before.duration) !=
                              std::tie(after.codecKind, after.dataBytes, after.duration);
}

template<class Test>
bool HasClip(const Sequence& sequence, Test test)
{
    return std::ranges::any_of(sequence.tracks,
                               [&](const Track& track) { return std::ranges::any_of(track.items, test); });
}

// These functions return whether the comparison is true for any clip of a replaced file and its new stream.
using Comparison = bool(const TimelineItem& clip, const TimelineItem& now);
bool AnyFilm(const Sequence& sequence, const CString& path, const ReplacedSource& source, Comparison* compare)
{
    return HasClip(sequence, [&](const TimelineItem& clip) {
        if (clip.itemKind != ItemKind::Video || !IsOutdated(clip, path, source)) return false;
        const TimelineItem* const pictures = PicturesOf(source, clip);
        return pictures && compare(clip, *pictures);
    });
}

bool AnySound(const Sequence& sequence, const CString& path, const ReplacedSource& source,
              Comparison* compare)
{
    const std::map<SoundKey, const TimelineItem*> sounds = MatchSounds(sequence, path, source);
    return HasClip(sequence, [&](const TimelineItem& clip) {
        if (clip.itemKind != ItemKind::Audio || !IsOutdated(clip, path, source)) return false;
        const TimelineItem* const sound = sounds.at(KeyOf(clip));
        return sound && compare(clip, *sound);
    });
}

bool IsRecording(const ReplacedSource& source)
{
    return !source.streams.empty() && source.streams.front().fromRecording;
}

} // namespace

CStringArray SourcesToCheck(const Sequence& sequence, const ReplacedSources& replaced)
{
    CStringArray paths;
    for (const auto& [path, source] : replaced) {
        const auto isShown = [&](const TimelineItem& clip) {
            return clip.itemKind != ItemKind::Audio && IsOutdated(clip, path, source);
        };
        const auto hasOthers = [&](const TimelineItem& clip) {
            const auto contentOf = [](const VideoStreamInfo& pictures) {
                return std::tie(pictures.width, pictures.height, pictures.frameCount, pictures.dataBytes);
            };
            return isShown(clip) && contentOf(clip.videoInfo) != contentOf(source.streams.front().videoInfo);
        };
        if (!IsRecording(source) || !HasClip(sequence, isShown) || HasClip(sequence, hasOthers))
            paths.push_back(path);
    }
    return paths;
}

CStringArray SourcesWithCutVoice(const Sequence& sequence, const ReplacedSources& replaced)
{
    const CStringArray toCheck = SourcesToCheck(sequence, replaced);
    CStringArray paths;
    for (const auto& [path, source] : replaced) {
        if (std::ranges::count(toCheck, path)) continue;
        const std::map<SoundKey, const TimelineItem*> sounds = MatchSounds(sequence, path, source);
        const bool hasMusic = std::ranges::any_of(
            source.streams, [](const TimelineItem& stream) { return IsMusic(stream.audioInfo); });
        const auto isCutVoice = [&](const TimelineItem& clip) {
            if (clip.itemKind != ItemKind::Audio || !IsOutdated(clip, path, source)) return false;
            const TimelineItem* const sound = sounds.at(KeyOf(clip));
            const bool isWhole = clip.trimInMs < NoticeableMs && ReachesEnd(clip);
            return sound && !isWhole && !IsMusic(clip.audioInfo) && HasOtherVoice(clip, *sound, hasMusic);
        };
        if (HasClip(sequence, isCutVoice)) paths.push_back(path);
    }
    return paths;
}

CStringArray LongerFilms(const Sequence& sequence, const ReplacedSources& replaced)
{
    CStringArray paths;
    for (const auto& [path, source] : replaced) {
        const bool isShown = HasClip(sequence, [&](const TimelineItem& clip) {
            return clip.itemKind != ItemKind::Audio && clip.sourcePath == path;
        });
        const bool isOnlyHeard = !isShown && !IsRecording(source); // SourcesWithNewSound has the recordings
        if ((isOnlyHeard ? AnySound : AnyFilm)(sequence, path, source, IsCutOff)) paths.push_back(path);
    }
    return paths;
}

CStringArray ShorterFilms(const Sequence& sequence, const ReplacedSources& replaced)
{
    CStringArray paths;
    for (const auto& [path, source] : replaced)
        if (AnyFilm(sequence, path, source, OutlastsFile) || AnySound(sequence, path, source, OutlastsFile))
            paths.push_back(path);
    return paths;
}

CStringArray SourcesWithNewSound(const Sequence& sequence, const ReplacedSources& replaced)
{
    CStringArray paths;
    for (const auto& [path, source] : replaced) {
        if (!IsRecording(source)) continue;
        const std::map<SoundKey, const TimelineItem*> sounds = MatchSounds(sequence, path, source);
        const auto isNew = [&](const TimelineItem& stream) {
            return stream.itemKind == ItemKind::Audio &&
                   std::ranges::none_of(sounds, [&](auto& sound) { return sound.second == &stream; });
        };
        if (std::ranges::any_of(source.streams, isNew) ||
            (!AnyFilm(sequence, path, source, IsCutOff) && AnySound(sequence, path, source, IsCutOff)))
            paths.push_back(path);
    }
    return paths;
}

static void TakeNewFormats(Sequence& sequence, const ReplacedSources& replaced)
{
    for (const auto& [path, source] : replaced) {
        if (source.streams.empty()) continue;
        const std::map<SoundKey, const TimelineItem*> sounds = MatchSounds(sequence, path, source);
        for (int track = 0; track < sequence.TrackCount(); ++track)
            for (TimelineItem& item : sequence.tracks[track].items) {
                if (!IsOutdated(item, path, source)) continue;
                item.sourceMark = source.mark;
                if (item.itemKind == ItemKind::Audio) {
                    if (const TimelineItem* sound = sounds.at(KeyOf(item))) {
                        const AudioStreamInfo before = std::exchange(item.audioInfo, sound->audioInfo);
                        item.audioInfo.isSpeech |= before.isSpeech; // the user may have said so
                        item.audioInfo.isMusic = before.isMusic;
                    } else {
                        item.audioInfo.isAlternative = 1;
                    }
                } else if (const TimelineItem* pictures = PicturesOf(source, item)) {
                    const VideoStreamInfo before = std::exchange(item.videoInfo, pictures->videoInfo);
                    KeepShapeOfSource(sequence, track, item, before);
                }
            }
    }
}

bool HasFormerSize(const Sequence& sequence, const ReplacedSources& replaced)
{
    Sequence updated = sequence;
    TakeNewFormats(updated, replaced);
    const VideoStreamInfo &format = sequence.videoFormat, former = AutomaticFormat(sequence),
                          present = AutomaticFormat(updated);
    const auto hasShapeOfFrame = [&](const VideoStreamInfo& other) {
        constexpr double leastBars = 0.01; // a window that is recorded again may be a few pixels larger
        return std::abs(double(other.width) * format.height / other.height / format.width - 1) < leastBars;
    };
    // A greeting that was put before the film may always have had another shape.
    return !sequence.sizeIsChosen && present != former && hasShapeOfFrame(former) &&
           (present.width > format.width || present.height > format.height || !hasShapeOfFrame(present));
}

void TakeReplacedSources(ProjectContent& content, const ReplacedSources& replaced)
{
    if (replaced.empty()) return;
    Sequence updated = content.sequence;
    TakeNewFormats(updated, replaced);
    // Begins with the uppermost track, because pictures above a clip may be divided.
    for (int track = updated.TrackCount() - 1; track >= 0; --track)
        for (int i = 0; i < updated.tracks[track].ItemCount(); ++i)
            ChangePicture(content, {ElementKind::Item, i, track}, std::move(updated.tracks[track].items[i]));
}
