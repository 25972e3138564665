#include "editor/project/content/filmtracks.h"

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

bool HidesWhatIsBelow(const Sequence& sequence, int track, const TimelineItem& clip)
{
    constexpr float least = 40; // percent of the frame's width or height
    const FloatRect place = PlacementOf(sequence, track, clip);
    return std::max(place.width, place.height) >= least && clip.pictureProps.transparency <= 0 &&
           clip.pictureSettings.keyLevel <= 0;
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
    const auto isFilm = [&](int above) {
        return std::ranges::any_of(sequence.tracks[above].items, [&](const TimelineItem& clip) {
            return IsFilm(clip) && HidesWhatIsBelow(sequence, above, clip);
        });
    };
    const std::vector<int> films = FilmsAbove(sequence, main);
    const auto film = std::ranges::find_if(films, isFilm);
    return film == films.end() || *film != track;
}

FilmTracks::FilmTracks(const Sequence& before, const Sequence& after)
    : sequence(before), main(MainFilmTrack(before))
{
    if (main < 0) return;
    const bool isRemoved = after.tracks[main].items.empty();
    if (!HasFilm(isRemoved ? before.tracks[main] : after.tracks[main]) && !FilmsAbove(after, main).empty())
        above = FilmsAbove(before, main);
}

int FilmTracks::TrackAt(int64_t ms) const
{
    for (const int track : above)
        if (const TimelineItem* clip = sequence.tracks[track].FindItemAt(ms);
            clip && HidesWhatIsBelow(sequence, track, *clip))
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
    return track == main ? TrackAt(ms - 1) : track;
}
