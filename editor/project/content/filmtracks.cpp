/*
 * Decides which track's pictures lead at a given time, for edits that let other records follow.
 * The lowest video track with clips is the main one. If it holds no film, tracks with films above
 * it become candidates, and the lowest of these with a large, opaque clip at that time takes over.
 * Both `KeepsTimes` and `FilmTracks` rest on the same two tests, for slides and for hiding clips.
 */
#include "editor/project/content/filmtracks.h"

#include <map>
#include <string_view>

#include "editor/project/content/clipplaces.h"

namespace {

bool HasFilm(const Track& track)
{
    return std::ranges::any_of(track.items, IsFilm);
}

std::vector<int> FilmsAbove(const Sequence& sequence, int track)
{
    std::vector<int> films;
    while (++track < sequence.TrackCount())
        if (HasFilm(sequence.tracks[track])) films.push_back(track);
    return films;
}

// Returns whether the pictures are slides. A single background lasts for most of the time, and has at most a
// title before it and an end after it.
bool AreSlides(const Track& pictures)
{
    // Lengths are added up by file, so a background that was cut into several clips still counts
    // as one picture.
    std::map<std::string_view, int64_t> shownMs;
    int64_t allMs = 0;
    for (const TimelineItem& picture : pictures.items) {
        shownMs[picture.sourcePath] += picture.lengthMs;
        allMs += picture.lengthMs;
    }
    constexpr size_t mostBesideBackground = 2;
    int64_t longestMs = 0;
    for (const auto& [path, ms] : shownMs) longestMs = std::max(longestMs, ms);
    // Pictures of 60, 20, 10 and 10 s are slides: there are more than three, and 240 < 300. With
    // 60, 20 and 20 s, the first is a background, since 120 is not below 100.
    return allMs > 0 && ((shownMs.size() > 1 + mostBesideBackground && longestMs * 4 < allMs * 3) ||
                         longestMs * 2 < allMs);
}

bool HidesWhatIsBelow(const Sequence& sequence, int track, const TimelineItem& clip, bool hasSlidesBelow)
{
    constexpr float least = 40; // percent of the frame
    const FloatRect place = PlacementOf(sequence, track, clip);
    // The upright film of a speaker may be high, but it leaves room for the slides beside it.
    const float size =
        hasSlidesBelow ? std::min(place.width, place.height) : std::max(place.width, place.height);
    return size >= least && clip.pictureProps.transparency <= 0 && clip.pictureSettings.keyLevel <= 0;
}

} // namespace

int MainFilmTrack(const Sequence& sequence)
{
    const auto isFilm = [](const Track& track) {
        return track.trackType == TrackType::Video && !track.items.empty();
    };
    const auto found = std::ranges::find_if(sequence.tracks, isFilm);
    return found == sequence.tracks.end() ? sequence.FirstTrackOfType(TrackType::Video)
                                          : int(found - sequence.tracks.begin());
}

bool KeepsTimes(const Sequence& sequence, int track)
{
    const int main = MainFilmTrack(sequence);
    if (track <= main || sequence.tracks[track].trackType != TrackType::Video) return false;
    if (HasFilm(sequence.tracks[main])) return true;
    const std::vector<int> films = FilmsAbove(sequence, main);
    const bool hasSlides = !films.empty() && AreSlides(sequence.tracks[main]);
    const auto isFilm = [&](int above) {
        return std::ranges::any_of(sequence.tracks[above].items, [&](const TimelineItem& clip) {
            return IsFilm(clip) && HidesWhatIsBelow(sequence, above, clip, hasSlides);
        });
    };
    // Only the lowest track with such a clip gives up fixed times. Films on higher tracks keep
    // theirs.
    const auto film = std::ranges::find_if(films, isFilm);
    return film == films.end() || *film != track;
}

FilmTracks::FilmTracks(const Sequence& before, const Sequence& after)
    : sequence(before), main(MainFilmTrack(before))
{
    if (main < 0) return;
    // If the edit has emptied the main track, its old clips decide, since the result has nothing
    // to judge by.
    const bool isRemoved = after.tracks[main].items.empty();
    if (!HasFilm(isRemoved ? before.tracks[main] : after.tracks[main]) && !FilmsAbove(after, main).empty())
        above = FilmsAbove(before, main);
    hasSlides = !above.empty() && AreSlides(before.tracks[main]);
}

int FilmTracks::TrackAt(int64_t ms) const
{
    for (const int track : above)
        if (const TimelineItem* clip = sequence.tracks[track].FindItemAt(ms);
            clip && HidesWhatIsBelow(sequence, track, *clip, hasSlides))
            return track;
    return main;
}

int FilmTracks::TrackOf(const CaptionItem& caption) const
{
    if (above.empty()) return main;
    // Edits may have rounded the time up. And a clip between two frames is only visible in exports with more
    // frames.
    const int track = TrackAt(sequence.FirstFrameFrom(caption.startMs - 1));
    return track == main ? TrackAt(caption.startMs) : track;
}

int FilmTracks::TrackOfPoint(int64_t ms) const
{
    const int track = TrackAt(ms);
    // For a film from 0 to 5000 ms, a marker at 5000 finds it through 4999.
    return track == main ? TrackAt(ms - 1) : track;
}
