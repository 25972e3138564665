#include "editor/project/content/sequence.h"

#include <set>
#include <unordered_set>
#include <utility>

#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmtracks.h"
#include "editor/project/content/frameclock.h"
#include "editor/project/content/recordid.h"

namespace {

constexpr float DefaultFrameRate = 15;
constexpr int PictureWidth = 1024, PictureHeight = 768; // of a sequence whose first clip is a picture

bool IsOverlayTrack(const Sequence& sequence, int track)
{
    return sequence.tracks[track].trackType == TrackType::Video &&
           track != sequence.FirstTrackOfType(TrackType::Video);
}

// Keeps the size if the user has chosen it, and takes the other properties from the clip.
void TakeFormatOf(Sequence& sequence, VideoStreamInfo clip)
{
    if (sequence.sizeIsChosen) {
        clip.width = sequence.videoFormat.width;
        clip.height = sequence.videoFormat.height;
    }
    ChangeVideoFormat(sequence, clip);
}

// Pictures don't define the format. The first film does, unless the user has chosen a size.
void TakeFormatOfFirstFilm(Sequence& sequence, int track, const TimelineItem& item)
{
    const VideoStreamInfo& format = sequence.videoFormat;
    if (IsFilm(item) && track == sequence.FirstTrackOfType(TrackType::Video) &&
        std::ranges::count_if(sequence.tracks[track].items, IsFilm) == 1 &&
        (sequence.sizeIsChosen || (format.width == PictureWidth && format.height == PictureHeight)))
        TakeFormatOf(sequence, item.videoInfo);
}

// Updates the format after an item was added. A background picture below a film doesn't change it.
void TakeFormat(Sequence& sequence, int track)
{
    if (sequence.tracks[track].ItemCount() != 1) return;
    const TimelineItem& item = sequence.tracks[track].items.front();
    const bool isBackground = !IsFilm(item) && std::ranges::any_of(sequence.tracks, [](const Track& other) {
        return std::ranges::any_of(other.items, IsFilm);
    });
    if (track == sequence.FirstTrackOfType(TrackType::Video) && !isBackground)
        TakeFormatOf(sequence, IsFilm(item) ? item.videoInfo
                                            : VideoStreamInfo{.width = PictureWidth,
                                                              .height = PictureHeight,
                                                              .frameRate = DefaultFrameRate});
    const auto hasSound = [](const Track& other) {
        return other.Takes(ItemKind::Audio) && other.ItemCount();
    };
    if (item.itemKind == ItemKind::Audio && std::ranges::count_if(sequence.tracks, hasSound) == 1)
        sequence.audioFormat = item.audioInfo;
}

bool TakesPictures(const Sequence& sequence, int track, const TimelineItem& item)
{
    return item.itemKind != ItemKind::Audio && sequence.GetTrack(track) &&
           sequence.tracks[track].Takes(item.itemKind);
}

int TrackForSound(Sequence& sequence, int preferred, const TimelineItem& sound)
{
    const auto takes = [&](int index) {
        const Track* track = sequence.GetTrack(index);
        return track && track->Takes(ItemKind::Audio) && !track->locked &&
               track->HasRoom(sound.startMs, sound.lengthMs);
    };
    if (takes(preferred)) return preferred;
    for (int i = 0; i < sequence.TrackCount(); ++i)
        if (takes(i)) return i;
    const int last =
        std::max(sequence.FindTrackOfType(TrackType::Audio), sequence.FindTrackOfType(TrackType::Video));
    return sequence.AddTrack(last + 1, TrackType::Audio);
}

} // namespace

Sequence Sequence::WithTracks(std::initializer_list<TrackType> types)
{
    Sequence sequence{.videoFormat{.width = 640, .height = 480, .frameRate = DefaultFrameRate},
                      .audioFormat{.sampleRate = 44100, .bits = 16, .channels = 2}};
    for (const TrackType type : types)
        sequence.tracks.push_back(
            {.trackType = type, .trackName = Format("Track%d", sequence.TrackCount() + 1)});
    return sequence;
}

const Track* Sequence::GetTrack(int index) const
{
    return index >= 0 && index < TrackCount() ? &tracks[index] : nullptr;
}

Track* Sequence::GetTrack(int index)
{
    return const_cast<Track*>(std::as_const(*this).GetTrack(index));
}

const TimelineItem* Sequence::GetItem(int track, int index) const
{
    return GetTrack(track) && tracks[track].HasItem(index) ? &tracks[track].items[index] : nullptr;
}

TimelineItem* Sequence::GetItem(int track, int index)
{
    return const_cast<TimelineItem*>(std::as_const(*this).GetItem(track, index));
}

int Sequence::FindTrackOfType(TrackType type) const
{
    int index = TrackCount() - 1;
    while (index >= 0 && tracks[index].trackType != type) --index;
    return index;
}

int Sequence::FirstTrackOfType(TrackType type) const
{
    const auto found = std::ranges::find(tracks, type, &Track::trackType);
    return found == tracks.end() ? -1 : int(found - tracks.begin());
}

const Track* Sequence::LockedTrackOfType(TrackType type) const
{
    const auto found = std::ranges::find_if(
        tracks, [type](const Track& track) { return track.trackType == type && track.locked; });
    return found == tracks.end() ? nullptr : &*found;
}

int64_t Sequence::GetDuration() const
{
    int64_t duration = 0;
    for (const Track& track : tracks) duration = std::max(duration, track.GetTrackLength());
    return duration;
}

int64_t Sequence::GetTimelineLength() const
{
    return std::max(GetDuration(), ShortestTimelineMs);
}

double Sequence::FrameRate() const
{
    return videoFormat.frameRate >= 0.0001 ? videoFormat.frameRate : DefaultFrameRate;
}

int64_t Sequence::FrameTimeAt(int64_t time) const
{
    const FrameClock clock = FrameClock::OfRate(FrameRate());
    return clock.TimeOf(clock.FrameAtTime(time));
}

int64_t Sequence::FirstFrameFrom(int64_t ms) const
{
    const FrameClock clock = FrameClock::OfRate(FrameRate());
    return clock.TimeOf(clock.FirstFrom(ms)) / 1000;
}

int64_t Sequence::WithoutTinyGap(const Track& track, int64_t ms, int64_t length) const
{
    const FrameClock clock = FrameClock::OfRate(FrameRate());
    const auto next = std::ranges::upper_bound(track.items, ms, {}, &TimelineItem::EndMs);
    const int64_t previousEnd = next == track.items.begin() ? 0 : next[-1].EndMs();
    if (previousEnd < ms && clock.FirstFrom(previousEnd) == clock.FirstFrom(ms)) return previousEnd;
    if (length == 0 || next == track.items.end()) return ms;
    const bool touchesNext =
        ms + length < next->startMs && clock.FirstFrom(ms + length) == clock.FirstFrom(next->startMs);
    return touchesNext ? next->startMs - length : ms;
}

CString Sequence::GetSourceNameAt(int64_t ms) const
{
    const TimelineItem* item = tracks.empty() ? nullptr : tracks.front().FindItemAt(ms);
    return item ? item->sourcePath.substr(item->sourcePath.find_last_of("\\/") + 1) : CString();
}

int Sequence::AddTrack(int position, TrackType type, const CString& name)
{
    if (TrackCount() >= MostTracks) return -1;
    position = std::clamp(position, 0, TrackCount());
    const CString shown(WholeCharacters(name.empty() ? FreeTrackName(position) : name, Track::LongestName));
    tracks.insert(tracks.begin() + position,
                  {.trackId = NewRecordId(), .trackType = type, .trackName = shown});
    return position;
}

CString Sequence::FreeTrackName(int position) const
{
    for (int number = position + 1;; ++number)
        if (CString name = Format("Track%d", number); !std::ranges::count(tracks, name, &Track::trackName))
            return name;
}

bool Sequence::RemoveTrack(int index)
{
    if (!GetTrack(index)) return false;
    tracks.erase(tracks.begin() + index);
    return true;
}

bool Sequence::SeparateCopies()
{
    bool hasChanged = false;
    std::set<CString> used;
    const auto separate = [&](CString& name, bool isNeeded, CString (*createName)()) {
        if (name.empty() ? !isNeeded : used.insert(name).second) return;
        name = createName();
        hasChanged = true;
    };
    std::unordered_set<uint64_t> clips; // by their identities and places in the source
    for (Track& track : tracks) {
        for (TimelineItem& item : track.items)
            if (!clips.insert(item.identity.Number() << 32 | uint32_t(item.trimInMs)).second) {
                item.identity = {};
                hasChanged = true;
            }
        separate(track.trackId, false, NewRecordId);
        separate(track.effectSet.setName, !track.effectSet.entries.empty(), NewSetName);
    }
    return hasChanged;
}

int Sequence::AddItem(int track, TimelineItem item)
{
    if (!TakesPictures(*this, track, item)) return -1;
    const Sequence before = *this;
    Track& row = tracks[track];
    const bool keepsTimes = KeepsTimes(*this, track);
    if (!keepsTimes) item.startMs = row.InsertTime(item.startMs);
    item.startMs = WithoutTinyGap(row, item.startMs);
    const int index = keepsTimes ? row.InsertAndPush(item) : row.InsertItemAtStart(item, item.lengthMs);
    TakeFormat(*this, track);
    TakeFormatOfFirstFilm(*this, track, item);
    if (videoFormat != before.videoFormat) KeepPicturesOnClips(*this, before, index);
    PlaceNewClip(*this, track, row.items[index]);
    return index;
}

int Sequence::PasteItem(TimelineItem item, int track, int index, std::optional<int64_t> ms)
{
    if (!TakesPictures(*this, track, item)) return -1;
    if (IsOverlayTrack(*this, track) && item.pictureProps.placement.IsEmpty()) ShowMainFilmBeside(item);
    Track& row = tracks[track];
    if (!KeepsTimes(*this, track)) return row.InsertItemAtIndex(std::move(item), index);
    index = std::clamp(index, 0, row.ItemCount());
    item.startMs = ms ? WithoutTinyGap(row, *ms) : index > 0 ? row.items[index - 1].EndMs() : 0;
    return row.InsertAndPush(std::move(item));
}

void Sequence::RemoveItem(int track, int index)
{
    Track& row = tracks[track];
    if (KeepsTimes(*this, track))
        row.items.erase(row.items.begin() + index);
    else
        row.DeleteItem(index);
}

int Sequence::MoveItem(int fromTrack, int fromIndex, int toTrack, int toIndex, std::optional<int64_t> ms)
{
    const TimelineItem* source = GetItem(fromTrack, fromIndex);
    if (!source || !TakesPictures(*this, toTrack, *source)) return -1;
    const bool isAtIndex = !ms || !KeepsTimes(*this, toTrack);
    if (toTrack == fromTrack && toIndex == fromIndex && isAtIndex) return toIndex;
    TimelineItem item = *source;
    const bool wasAbove = IsOverlayTrack(*this, fromTrack), isAbove = IsOverlayTrack(*this, toTrack);
    if (!wasAbove && isAbove) ShowMainFilmBeside(item);
    if (wasAbove && !isAbove) ShowAsMainFilm(item);
    RemoveItem(fromTrack, fromIndex);
    return PasteItem(std::move(item), toTrack, toIndex, ms);
}

int Sequence::AddSound(TimelineItem sound, int preferredTrack)
{
    const int track = TrackForSound(*this, preferredTrack, sound);
    if (track < 0) return -1;
    tracks[track].InsertItemAtStart(std::move(sound), 0);
    TakeFormat(*this, track);
    return track;
}
