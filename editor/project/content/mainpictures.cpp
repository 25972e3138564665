/*
 * Decides which track holds the pictures that other items follow, and which picture is visible at
 * a time and place. The first video track with clips is the main track. If it has no film, clips
 * on film tracks above take over wherever one covers the centre of the frame, and the main track
 * fills the gaps. MainPictures settles this from the sequences before and after an edit, and its
 * queries then search the one before. Callouts store the id of the track found.
 */
#include "editor/project/content/mainpictures.h"

#include "editor/project/content/clipplaces.h"

namespace {

constexpr FloatPoint Centre{50, 50};

bool HasFilm(const Track& track)
{
    return std::ranges::any_of(track.items, IsFilm);
}

// The order is ascending and excludes `track` itself. KeepsTimes and TrackAt need this order,
// because the first match must be the lowest one.
std::vector<int> FilmsAbove(const Sequence& sequence, int track)
{
    std::vector<int> films;
    while (++track < sequence.TrackCount())
        if (HasFilm(sequence.tracks[track])) films.push_back(track);
    return films;
}

// Returns whether the viewer sees the clip at this place of the frame, and not what is below it.
bool HidesWhatIsBelow(const Sequence& sequence, int track, const TimelineItem& clip, FloatPoint place)
{
    return clip.pictureProps.transparency <= 0 && clip.pictureSettings.keyLevel <= 0 &&
           ShownPlace(sequence, track, clip).Covers(place);
}

// Edits may have rounded the time of a record up.
int64_t FirstFrameOf(const Sequence& sequence, int64_t startMs)
{
    // At 30 frames per second, frame 1 starts at 33.3 ms. For a start rounded up to 34,
    // FrameClock::FirstFrom(34) would give frame 2, but FirstFrom(33) gives 1.
    return sequence.FirstFrameFrom(startMs - 1);
}

} // namespace

int MainTrack(const Sequence& sequence)
{
    const auto hasClips = [](const Track& track) {
        return track.trackType == TrackType::Video && !track.items.empty();
    };
    const auto found = std::ranges::find_if(sequence.tracks, hasClips);
    return found == sequence.tracks.end() ? sequence.FirstTrackOfType(TrackType::Video)
                                          : int(found - sequence.tracks.begin());
}

bool KeepsTimes(const Sequence& sequence, int track)
{
    const int main = MainTrack(sequence);
    if (track <= main || sequence.tracks[track].trackType != TrackType::Video) return false;
    if (HasFilm(sequence.tracks[main])) return true;
    const std::vector<int> films = FilmsAbove(sequence, main);
    const auto film = std::ranges::find_if(films, [&](int above) {
        return std::ranges::any_of(sequence.tracks[above].items, [&](const TimelineItem& clip) {
            return IsFilm(clip) && HidesWhatIsBelow(sequence, above, clip, Centre);
        });
    });
    // The lowest track with a film over the centre stands in for the main track, so it is the only
    // one above that doesn't keep its times.
    return film == films.end() || *film != track;
}

MainPictures::MainPictures(const Sequence& before, const Sequence& after)
    : sequence(before), main(MainTrack(before))
{
    if (main < 0) return;
    // If the edit has emptied the main track, its former clips tell whether it had film.
    const bool isRemoved = after.tracks[main].items.empty();
    if (!HasFilm(isRemoved ? before.tracks[main] : after.tracks[main]) && !FilmsAbove(after, main).empty())
        above = FilmsAbove(before, main);
}

int MainPictures::TrackAt(int64_t ms) const
{
    for (const int track : above)
        if (const TimelineItem* clip = sequence.tracks[track].FindItemAt(ms);
            clip && HidesWhatIsBelow(sequence, track, *clip, Centre))
            return track;
    return main;
}

int MainPictures::TrackOf(const CaptionItem& caption) const
{
    if (above.empty()) return main;
    // A clip between two frames is only visible in exports with more frames.
    const int track = TrackAt(FirstFrameOf(sequence, caption.startMs));
    return track == main ? TrackAt(caption.startMs) : track;
}

int MainPictures::TrackOfPoint(int64_t ms) const
{
    const int track = TrackAt(ms);
    // At the end of an upper clip, nothing may be found any more. One millisecond earlier, the
    // point still belongs to that clip.
    return track == main ? TrackAt(ms - 1) : track;
}

int VisibleTrackAt(const Sequence& sequence, int64_t ms, FloatPoint place, int end)
{
    // `end` is exclusive. The search goes down from the track below it, and the main track is the
    // answer even if nothing there covers the place.
    const int main = MainTrack(sequence), film = MainPictures(sequence).TrackAt(ms);
    for (int track = std::min(end, sequence.TrackCount()) - 1; track > main; --track) {
        const Track& row = sequence.tracks[track];
        const TimelineItem* clip = row.trackType == TrackType::Video ? row.FindItemAt(ms) : nullptr;
        if (!clip || !HidesWhatIsBelow(sequence, track, *clip, place)) continue;
        // A picture over the whole frame is often a border with a transparent centre.
        const bool isBorder = IsStill(*clip) && IsWholeFrame(PlacementOf(sequence, track, *clip));
        // A border is passed over unless its track supplies the main picture at this time.
        if (track == film || !isBorder) return track;
    }
    return main;
}

void PutOnPicture(const Sequence& sequence, CalloutItem& callout)
{
    callout.pictureTrackId.clear();
    if (callout.rect.IsEmpty()) return;
    const int track =
        VisibleTrackAt(sequence, FirstFrameOf(sequence, callout.startMs), callout.rect.Center());
    if (track >= 0) callout.pictureTrackId = PictureTrackIdOf(sequence, track);
}

int TrackBelowCallout(const Sequence& sequence, const CalloutItem& callout)
{
    // A clip between two frames is only visible in exports with more frames.
    const auto isOn = [&](const Track& track) {
        return track.trackId == callout.pictureTrackId &&
               (track.FindItemAt(FirstFrameOf(sequence, callout.startMs)) ||
                track.FindItemAt(callout.startMs));
    };
    // The stored track only counts while it has a clip at the callout's start. Otherwise, the
    // callout falls back to the main track.
    if (!callout.pictureTrackId.empty())
        for (int track = 0; track < sequence.TrackCount(); ++track)
            if (isOn(sequence.tracks[track])) return track;
    return MainTrack(sequence);
}

CString PictureTrackIdOf(const Sequence& sequence, int track)
{
    return track == MainTrack(sequence) ? CString() : sequence.tracks[track].trackId;
}

int TrackBelowPicture(const Sequence& sequence, int track, const TimelineItem& picture)
{
    const FloatRect place = PlacementOf(sequence, track, picture);
    if (!IsStill(picture) || IsWholeFrame(place)) return -1;
    // Passing `track` as the end keeps the picture from finding itself, except on the main track,
    // whose own index is returned.
    return VisibleTrackAt(sequence, sequence.FirstFrameFrom(picture.startMs), place.Center(), track);
}
