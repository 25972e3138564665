#include "editor/project/content/filmsounds.h"

#include <deque>
#include <map>
#include <utility>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipsabove.h"

namespace {

bool AreOfOneFilm(const TimelineItem& picture, const TimelineItem& sound)
{
    return picture.itemKind == ItemKind::Video && sound.itemKind == ItemKind::Audio &&
           picture.sourcePath == sound.sourcePath;
}

// Returns the part of the timeline in which the sound is synchronous with the pictures.
std::optional<TimeSpan> SharedSpan(const TimelineItem& picture, const TimelineItem& sound)
{
    const TimeSpan shared = picture.Span().CommonWith(sound.Span());
    if (shared.IsEmpty() || !AreOfOneFilm(picture, sound) ||
        picture.SourceTimeAt(shared.startMs) != sound.PictureTimeAt(shared.startMs))
        return {};
    return shared;
}

void ForItemsDuring(const TimelineItem& sound, const Track& track, const auto& function)
{
    auto item = std::ranges::upper_bound(track.items, sound.startMs, {}, &TimelineItem::EndMs);
    for (; item != track.items.end() && item->startMs < sound.EndMs(); ++item) function(*item);
}

// Calls the function with each item near the sound that has the same source. This must be fast, because it is
// used for every sound at every repaint.
void ForItemsBeside(const TimelineItem& sound, const Track& track, const auto& function)
{
    ForItemsDuring(sound, track, [&](const TimelineItem& item) {
        if (item.sourcePath == sound.sourcePath) function(item);
    });
}

// Which sound belongs to which picture.

struct PictureClip
{
    int track = -1;
    const TimelineItem* clip = nullptr;
    bool operator==(const PictureClip&) const = default;
};

bool IsSameSoundAt(const TimelineItem& sound, const TimelineItem& other, int64_t ms)
{
    return other.itemKind == ItemKind::Audio && other.sourcePath == sound.sourcePath &&
           other.StreamIndex() == sound.StreamIndex() && other.PictureTimeAt(ms) == sound.PictureTimeAt(ms);
}

// A copy of a clip on another track may have brought its own sound. If such a copy is in sync with the
// original, the first sound belongs to the lower clip and the second sound to the higher one.
PictureClip PictureOf(const Sequence& sequence, int soundTrack, int64_t ms)
{
    const TimelineItem& sound = *sequence.tracks[soundTrack].FindItemAt(ms);
    std::vector<PictureClip> pictures;
    size_t sameSounds = 0;
    for (int track = 0; track < sequence.TrackCount(); ++track) {
        const TimelineItem* item = sequence.tracks[track].FindItemAt(ms);
        if (!item) continue;
        if (AreOfOneFilm(*item, sound) && item->SourceTimeAt(ms) == sound.PictureTimeAt(ms))
            pictures.push_back({track, item});
        else if (track < soundTrack && IsSameSoundAt(sound, *item, ms))
            ++sameSounds;
    }
    return pictures.empty() ? PictureClip() : pictures[sameSounds < pictures.size() ? sameSounds : 0];
}

struct PartWithPicture
{
    TimeSpan span;
    PictureClip picture;
};

std::vector<PartWithPicture> PartsByPicture(const Sequence& sequence, int track, const TimelineItem& sound)
{
    std::vector<int64_t> cuts{sound.startMs, sound.EndMs()};
    for (const Track& other : sequence.tracks)
        ForItemsBeside(sound, other, [&](const TimelineItem& item) {
            for (const int64_t ms : {item.startMs, item.EndMs()})
                if (sound.startMs < ms && ms < sound.EndMs()) cuts.push_back(ms);
        });
    std::ranges::sort(cuts);
    std::vector<PartWithPicture> parts;
    for (size_t i = 1; i < cuts.size(); ++i) {
        if (cuts[i - 1] == cuts[i]) continue;
        const PictureClip picture = PictureOf(sequence, track, cuts[i - 1]);
        if (parts.empty() || parts.back().picture != picture)
            parts.push_back({{cuts[i - 1], cuts[i]}, picture});
        else
            parts.back().span.endMs = cuts[i];
    }
    return parts;
}

// How sounds follow the pictures.

// A part of a sound and its shift. Without a shift, it is removed together with its pictures.
struct SoundPart
{
    TimeSpan span;
    std::optional<int64_t> shiftMs;
    int64_t removedMs = 0; // at the start of music
    bool operator==(const SoundPart&) const = default;
};

class SoundFollower
{
public:
    SoundFollower(const Sequence& before, const Sequence& after, const PictureMap& map)
        : before(before), mainPictures(MainPicturesOfEdit(before, after, map)), map(map)
    {
    }

    // Only divides a sound where its pictures were separated.
    std::vector<SoundPart> PartsOf(int track, const TimelineItem& sound, bool isSpeech) const
    {
        std::vector<SoundPart> parts;
        const auto add = [&](TimeSpan span, std::optional<int64_t> shiftMs) {
            if (parts.empty() || parts.back().shiftMs != shiftMs)
                parts.push_back({span, shiftMs});
            else
                parts.back().span.endMs = span.endMs;
        };
        for (const auto& [span, picture] : PartsByPicture(before, track, sound)) {
            if (picture.clip || isSpeech) {
                // A slowed film sound ends after its pictures, and these last words belong to them.
                const bool continues = !picture.clip && !parts.empty() && sound.audioLevels.speed < 100;
                for (int64_t ms = span.startMs, endMs = span.endMs; ms < span.endMs; ms = endMs) {
                    if (!continues) endMs = std::min(map.NextEdge(ms), span.endMs);
                    add({ms, endMs}, continues      ? parts.back().shiftMs
                                     : picture.clip ? ShiftOfPicture(picture.track, ms)
                                                    : ShiftAt(ms));
                }
                continue;
            }
            int64_t startMs = span.startMs;
            while (startMs < span.endMs && !ShiftAt(startMs))
                startMs = std::min(map.NextEdge(startMs), span.endMs);
            if (span.startMs < startMs) add({span.startMs, startMs}, {});
            if (startMs == span.endMs) continue;
            add({startMs, span.endMs}, ShiftAt(startMs));
            parts.back().removedMs = startMs - span.startMs;
        }
        return parts;
    }

    // Returns how far a voice-over or music that begins here moves, or nothing if the picture was removed.
    std::optional<int64_t> ShiftAt(int64_t ms) const { return ShiftOn(mainPictures.TrackAt(ms), ms); }

    // Returns whether the user has moved a clip below words that were spoken on black. A shorter part is only
    // the moment by which a voice began before its pictures.
    bool LosesWordsOnBlack(const std::vector<SoundPart>& parts) const
    {
        return std::ranges::any_of(parts, [&](const SoundPart& part) {
            return !part.shiftMs && part.span.LengthMs() >= ShortestPartMs &&
                   map.During(mainPictures.TrackAt(part.span.startMs), part.span).front().before.isGap;
        });
    }

    bool LiesOnStills(const TimelineItem& sound) const
    {
        bool liesOnStills = true;
        for (const Track& track : before.tracks)
            if (track.trackType == TrackType::Video)
                ForItemsDuring(sound, track,
                               [&](const TimelineItem& clip) { liesOnStills &= IsStill(clip); });
        return liesOnStills;
    }

private:
    const MovedPart& PartOn(int track, int64_t ms) const { return map.During(track, {ms, ms + 1}).front(); }
    std::optional<int64_t> ShiftOn(int track, int64_t ms) const
    {
        const MovedPart& part = PartOn(track, ms);
        return part.IsRemoved() ? std::nullopt : std::optional(part.ShiftMs());
    }
    // The sound of a film goes with it, even if it was the last clip and everything else stays.
    std::optional<int64_t> ShiftOfPicture(int track, int64_t ms) const
    {
        return PartOn(track, ms).before.isGap ? std::nullopt : ShiftOn(track, ms);
    }

    const Sequence& before;
    const MainPictures mainPictures;
    const PictureMap& map;
};

bool IsUnchanged(const std::vector<SoundPart>& parts)
{
    return parts.size() == 1 && parts.front().shiftMs == 0;
}

struct Lifted
{
    TimelineItem sound;
    std::optional<TimelineItem> whole; // if the pictures under its first half or less were removed
};

// Removes the parts that move from the track and returns them with their new times.
std::deque<Lifted> LiftSounds(Track& track, const auto& partsOf)
{
    std::vector<std::vector<SoundPart>> parts;
    for (const TimelineItem& sound : track.items) parts.push_back(partsOf(sound));
    for (int i = 0; i < track.ItemCount(); ++i)
        if (parts[i].size() == 1 && !parts[i].front().shiftMs) track.PassOnEnds(i);

    // The others stay where they are in memory, too, because most edits change few of thousands of sounds.
    std::deque<std::pair<TimelineItem, std::vector<SoundPart>>> changed;
    size_t kept = 0;
    for (size_t i = 0; i < parts.size(); ++i)
        if (!IsUnchanged(parts[i]))
            changed.emplace_back(std::move(track.items[i]), std::move(parts[i]));
        else if (kept++ != i)
            track.items[kept - 1] = std::move(track.items[i]);
    track.items.resize(kept);

    std::deque<Lifted> lifted;
    for (const auto& [sound, parts] : changed) {
        for (const auto& [span, shiftMs, removedMs] : parts) {
            if (!shiftMs) continue;
            TimelineItem part = sound.Part(span.startMs, span.endMs);
            if (parts.size() > 1 && !parts.front().shiftMs && span.startMs == parts[1].span.startMs)
                part.TakeStartOf(sound);
            if (parts.size() > 1 && !parts.back().shiftMs && span.endMs == parts.back().span.startMs)
                part.TakeEndOf(sound);
            part.startMs += *shiftMs;
            if (!*shiftMs) {
                track.InsertItemAtStart(std::move(part), 0);
                continue;
            }
            Lifted& moved = lifted.emplace_back(std::move(part));
            if (removedMs == 0 || removedMs > moved.sound.lengthMs) continue;
            moved.whole = sound.Part(span.startMs - removedMs, span.endMs);
            moved.whole->startMs = moved.sound.startMs;
        }
    }
    return lifted;
}

// Music from the start of a project must not lose its beginning when the first seconds of the pictures are
// removed. But a voice-over must not be heard together with the next one.
void KeepWholeIfPossible(Track& track, const Lifted& moved)
{
    const auto item = std::ranges::find(track.items, moved.sound);
    if (!moved.whole || item == track.items.end()) return;
    if (item + 1 == track.items.end() || item[1].startMs >= moved.whole->EndMs()) *item = *moved.whole;
}

// Returns the parts in chronological order.
std::vector<TimeSpan> SpansInSync(const Sequence& sequence, const TimelineItem& sound)
{
    std::vector<TimeSpan> spans;
    for (const Track& track : sequence.tracks)
        ForItemsBeside(sound, track, [&](const TimelineItem& picture) {
            if (const auto shared = SharedSpan(picture, sound)) spans.push_back(*shared);
        });
    std::ranges::sort(spans, {}, &TimeSpan::startMs);
    return spans;
}

} // namespace

bool SoundSync::ShowsPicturesOf(const TimelineItem& sound)
{
    if (!hasPictures) {
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& item : track.items)
                if (item.itemKind == ItemKind::Video) pictures[item.sourcePath].push_back(&item);
        hasPictures = true;
    }
    const auto ofSound = pictures.find(sound.sourcePath);
    return ofSound != pictures.end() &&
           std::ranges::any_of(ofSound->second, [&](const TimelineItem* picture) {
               return picture->trimInMs < sound.PictureTimeAt(sound.EndMs()) &&
                      sound.PictureTimeAt(sound.startMs) < picture->SourceTimeAt(picture->EndMs());
           });
}

bool SoundSync::IsOutOfSync(const TimelineItem& sound)
{
    if (sound.itemKind != ItemKind::Audio) return false;
    std::vector<TimeSpan> inSync = SpansInSync(sequence, sound);
    inSync.push_back({sound.EndMs(), sound.EndMs()});
    int64_t reached = sound.startMs;
    for (const TimeSpan& span : inSync) {
        if (reached < span.startMs && ShowsPicturesOf(sound.Part(reached, span.startMs))) return true;
        reached = std::max(reached, span.endMs);
    }
    return false;
}

std::vector<TimelineItem> SoundsOf(const Sequence& sequence, int track, const TimelineItem& clip)
{
    std::vector<TimelineItem> sounds;
    for (int i = 0; i < sequence.TrackCount(); ++i) {
        if (!sequence.tracks[i].Takes(ItemKind::Audio)) continue;
        ForItemsBeside(clip, sequence.tracks[i], [&](const TimelineItem& sound) {
            for (const auto& [span, owner] : PartsByPicture(sequence, i, sound)) {
                const TimeSpan common = clip.Span().CommonWith(span);
                if (owner.track == track && !common.IsEmpty())
                    sounds.emplace_back(sound.Part(common.startMs, common.endMs)).startMs -= clip.startMs;
            }
        });
    }
    return sounds;
}

// Returns the title without the number of a further part, as in "Tour_2".
static CString WithoutPartNumber(const CString& title)
{
    const size_t number = title.find_last_not_of("0123456789") + 1;
    return number > 0 && number < title.size() && title[number - 1] == '_' ? title.substr(0, number - 1)
                                                                           : title;
}

constexpr char WebcamName[] = "_webcam";

// Both the recording and the film of its webcam may consist of several files, which end at other times.
static bool IsWebcamFilmOf(const CString& recording, const CString& film)
{
    if (!film.ends_with(".mp4") || film.find(WebcamName) == CString::npos) return false;
    const CString title = recording.substr(0, recording.rfind('.')),
                  filmTitle = WithoutPartNumber(film.substr(0, film.rfind('.')));
    return filmTitle == title + WebcamName || filmTitle == WithoutPartNumber(title) + WebcamName;
}

static bool HasSameVoice(const TimelineItem& recording, const TimelineItem& webcam)
{
    const bool isMusic = recording.fromRecording && !recording.audioInfo.isSpeech;
    return !recording.audioInfo.isAlternative && !isMusic &&
           IsWebcamFilmOf(recording.sourcePath, webcam.sourcePath);
}

static int64_t CommonMs(const TimelineItem& sound, const TimelineItem& other)
{
    return std::max<int64_t>(sound.Span().CommonWith(other.Span()).LengthMs(), 0);
}

// If something else than the volume can silence a sound, add it here. Otherwise, a webcam would be switched
// off beside a recording that isn't heard either.
static bool IsHeard(const TimelineItem& sound)
{
    return sound.audioLevels.volume > 0;
}

// Returns whether most of the webcam's voice is also heard from its recording. Both may only touch, for
// example if the face speaks the closing words alone.
static bool IsRepeated(const Sequence& sequence, const TimelineItem& webcam)
{
    int64_t voiceMs = 0, repeatedMs = 0;
    for (const Track& track : sequence.tracks)
        if (track.Takes(ItemKind::Audio))
            ForItemsDuring(webcam, track, [&](const TimelineItem& other) {
                if (!HasSameVoice(other, webcam)) return;
                voiceMs += other.lengthMs;
                if (IsHeard(other)) repeatedMs += CommonMs(other, webcam);
            });
    return repeatedMs > 0 && 2 * repeatedMs >= std::min(voiceMs, webcam.lengthMs);
}

void HearVoicesOnce(Sequence& sequence, const Sequence& before)
{
    const auto isWebcam = [](const TimelineItem& sound) {
        return sound.itemKind == ItemKind::Audio && sound.sourcePath.find(WebcamName) != CString::npos;
    };
    // The parts of a divided sound have the same identity, but begin at different places in the source.
    using Part = std::pair<uint64_t, int64_t>;
    const auto partOf = [](const TimelineItem& sound) {
        return Part(sound.identity.Number(), sound.trimInMs);
    };
    std::map<Part, bool> wasRepeated;
    for (const Track& track : before.tracks)
        for (const TimelineItem& sound : track.items)
            if (isWebcam(sound)) wasRepeated[partOf(sound)] = IsRepeated(before, sound);
    // The edit may have divided the sound, so this looks for the last part that didn't begin later.
    const auto wasPartRepeated = [&](const Part& part) {
        const auto next = wasRepeated.upper_bound(part);
        return next != wasRepeated.begin() && std::prev(next)->first.first == part.first &&
               std::prev(next)->second;
    };
    for (Track& track : sequence.tracks)
        for (TimelineItem& sound : track.items) {
            if (!isWebcam(sound) || track.locked) continue;
            const bool isRepeated = IsRepeated(sequence, sound), was = wasPartRepeated(partOf(sound));
            if (isRepeated && !was) sound.audioLevels.volume = 0;
            if (!isRepeated && was && !IsHeard(sound)) sound.audioLevels.volume = 100;
        }
}

SoundUse UseOf(const Sequence& sequence, const TimelineItem& sound)
{
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& other : track.items)
            if (other.itemKind == ItemKind::Audio && other.sourcePath == sound.sourcePath) {
                if (other.audioInfo.isSpeech) return SoundUse::Speech;
                if (other.audioInfo.isMusic) return SoundUse::Music;
            }
    return SoundUse::Unknown;
}

void SetUse(Sequence& sequence, const CString& path, SoundUse use)
{
    for (Track& track : sequence.tracks)
        for (TimelineItem& sound : track.items)
            if (sound.itemKind == ItemKind::Audio && sound.sourcePath == path) {
                sound.audioInfo.isSpeech = use == SoundUse::Speech;
                sound.audioInfo.isMusic = use == SoundUse::Music;
            }
}

bool FollowSounds(Sequence& sequence, const Sequence& before, const PictureMap& map,
                  std::set<CString>& leftBehind, std::set<CString>& unknown, bool keepsVoices)
{
    const SoundFollower follower(before, sequence, map);
    std::vector<TimelineItem> homeless;
    for (int i = 0; i < before.TrackCount(); ++i) {
        Track& track = sequence.tracks[i];
        if (!track.Takes(ItemKind::Audio)) continue;
        int64_t spokenMs = 0; // where the sentence before ends now
        const auto partsOf = [&](const TimelineItem& sound) {
            const TimelineItem* const old = before.tracks[i].FindItemAt(sound.startMs);
            const bool mayFollow = map.MayHaveMoved({sound.startMs, sound.EndMs()}) && old &&
                                   old->identity.Number() == sound.identity.Number() &&
                                   old->SourceTimeAt(sound.startMs) == sound.trimInMs;
            const std::vector unmoved{SoundPart{sound.Span(), 0}};
            if (!mayFollow) return unmoved;
            std::vector<SoundPart> asSpeech = follower.PartsOf(i, sound, true);
            if (PictureOf(before, i, sound.startMs).clip) return asSpeech;
            if (follower.LosesWordsOnBlack(asSpeech)) return unmoved;
            if (keepsVoices && follower.LiesOnStills(sound)) {
                // Sentences must neither overlap nor change their order.
                const int64_t startMs =
                    std::max(sound.startMs + follower.ShiftAt(sound.startMs).value_or(0), spokenMs);
                spokenMs = startMs + sound.lengthMs;
                return std::vector{SoundPart{sound.Span(), startMs - sound.startMs}};
            }
            std::vector<SoundPart> asMusic = follower.PartsOf(i, sound, false);
            if (asSpeech == asMusic) return asSpeech;
            const SoundUse use = UseOf(before, sound);
            if (use == SoundUse::Unknown && !track.locked) unknown.insert(sound.sourcePath);
            return use == SoundUse::Speech || (use == SoundUse::Unknown && track.locked) ? asSpeech : asMusic;
        };
        if (track.locked) {
            const auto isUnchanged = [&](const TimelineItem& sound) { return IsUnchanged(partsOf(sound)); };
            if (!std::ranges::all_of(track.items, isUnchanged)) leftBehind.insert(track.trackName);
            continue;
        }
        const std::deque<Lifted> lifted = LiftSounds(track, partsOf);
        for (const Lifted& moved : lifted)
            if (track.HasRoom(moved.sound.startMs, moved.sound.lengthMs))
                track.InsertItemAtStart(moved.sound, 0);
            else
                homeless.push_back(moved.sound);
        for (const Lifted& moved : lifted) KeepWholeIfPossible(track, moved);
    }
    return std::ranges::all_of(homeless,
                               [&](const TimelineItem& sound) { return AddSound(sequence, sound) >= 0; });
}
