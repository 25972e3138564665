/*
 * Looks up, adds and removes tracks, fits times to the frame grid and keeps ids distinct. Lookups
 * check the index first and return null or -1 if nothing fits. The time functions build a
 * FrameClock from FrameRate() on each call, so a changed rate takes effect at once. AddTrack and
 * RemoveTrack shift the later tracks, so indices and pointers obtained before them may no longer
 * fit. A copied track or clip keeps its old ids until SeparateCopies replaces them.
 */
#include "editor/project/content/sequence.h"

#include <memory_resource>
#include <set>
#include <unordered_set>
#include <utility>

#include "editor/project/content/frameclock.h"
#include "editor/project/content/recordid.h"

namespace {

constexpr float DefaultFrameRate = 15;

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
    // The limit also catches zero, negative rates and NaN, so the frame clocks get a usable rate.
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
    // The division drops the fraction: at 15 frames per second, 70 ms leads to the frame at 133.33
    // ms and returns 133.
    return clock.TimeOf(clock.FirstFrom(ms)) / 1000;
}

int64_t Sequence::WithoutTinyGap(const Track& track, int64_t ms, int64_t length) const
{
    const FrameClock clock = FrameClock::OfRate(FrameRate());
    // Needs sorted items. It finds the first clip that ends after `ms`; the one before it, or time
    // 0, bounds the gap.
    const auto next = std::ranges::upper_bound(track.items, ms, {}, &TimelineItem::EndMs);
    const int64_t previousEnd = next == track.items.begin() ? 0 : next[-1].EndMs();
    // With 15 frames per second, a clip at 100 ms after an end at 70 ms moves to 70, because the
    // next frame for both is at 133 ms.
    if (previousEnd < ms && clock.FirstFrom(previousEnd) == clock.FirstFrom(ms)) return previousEnd;
    if (length == 0 || next == track.items.end()) return ms;
    const bool touchesNext =
        ms + length < next->startMs && clock.FirstFrom(ms + length) == clock.FirstFrom(next->startMs);
    return touchesNext ? next->startMs - length : ms;
}

CString Sequence::GetSourceNameAt(int64_t ms) const
{
    const TimelineItem* item = tracks.empty() ? nullptr : tracks.front().FindItemAt(ms);
    // Without a separator, npos + 1 wraps to 0, so the whole path is returned.
    return item ? item->sourcePath.substr(item->sourcePath.find_last_of("\\/") + 1) : CString();
}

int Sequence::AddTrack(int position, TrackType type, const CString& name)
{
    if (TrackCount() >= MostTracks) return -1;
    // Comes before FreeTrackName, which derives the number from the position.
    position = std::clamp(position, 0, TrackCount());
    const CString shown(WholeCharacters(name.empty() ? FreeTrackName(position) : name, Track::LongestName));
    tracks.insert(tracks.begin() + position,
                  {.trackId = NewRecordId(), .trackType = type, .trackName = shown});
    return position;
}

CString Sequence::FreeTrackName(int position) const
{
    // Ends at the latest after one more try than there are tracks. If "Track3" is taken, position
    // 2 gives "Track4".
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
        // The first holder keeps its name and later ones get a new one. An empty name stays empty
        // unless it is needed.
        if (name.empty() ? !isNeeded : used.insert(name).second) return;
        name = createName();
        hasChanged = true;
    };
    // Must be declared before the set, which uses this memory until it is destroyed.
    std::pmr::monotonic_buffer_resource memory;       // because every edit comes here with all clips
    std::pmr::unordered_set<uint64_t> clips(&memory); // by their identities and places in the source
    for (Track& track : tracks) {
        // Parts of a film may share an identity while they start at different source times, such
        // as 0 and 4000 ms. Stills count as place 0, so their parts collide and the later ones get
        // new identities.
        for (TimelineItem& item : track.items)
            if (const uint32_t place = IsStill(item) ? 0 : uint32_t(item.trimInMs);
                !clips.insert(item.identity.Number() << 32 | place).second) {
                item.identity = {};
                hasChanged = true;
            }
        separate(track.trackId, false, NewRecordId);
        separate(track.effectSet.setName, !track.effectSet.entries.empty(), NewSetName);
    }
    return hasChanged;
}
