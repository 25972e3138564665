#include "editor/project/content/clipedits.h"

#include "editor/project/content/clipplaces.h"
#include "editor/project/content/mainpictures.h"

namespace {

// Of a sequence whose first clip is a picture.
constexpr VideoStreamInfo PictureFormat{.width = 1024, .height = 768, .frameRate = 15};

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
        (sequence.sizeIsChosen ||
         (format.width == PictureFormat.width && format.height == PictureFormat.height)))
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
        TakeFormatOf(sequence, IsFilm(item) ? item.videoInfo : PictureFormat);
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

int AddItem(Sequence& sequence, int track, TimelineItem item)
{
    if (!TakesPictures(sequence, track, item)) return -1;
    Track& row = sequence.tracks[track];
    const bool keepsTimes = KeepsTimes(sequence, track);
    if (!keepsTimes) item.startMs = row.InsertTime(item.startMs);
    item.startMs = sequence.WithoutTinyGap(row, item.startMs);
    const int index = keepsTimes ? row.InsertAndPush(item) : row.InsertItemAtStart(item, item.lengthMs);
    TakeFormat(sequence, track);
    TakeFormatOfFirstFilm(sequence, track, item);
    PlaceNewClip(sequence, track, row.items[index]);
    return index;
}

int PasteItem(Sequence& sequence, TimelineItem item, int track, int index, std::optional<int64_t> ms)
{
    if (!TakesPictures(sequence, track, item)) return -1;
    if (IsOverlayTrack(sequence, track) && item.pictureProps.placement.IsEmpty()) FitAboveFirstTrack(item);
    Track& row = sequence.tracks[track];
    if (!KeepsTimes(sequence, track)) return row.InsertItemAtIndex(std::move(item), index);
    index = std::clamp(index, 0, row.ItemCount());
    item.startMs = ms ? sequence.WithoutTinyGap(row, *ms) : index > 0 ? row.items[index - 1].EndMs() : 0;
    return row.InsertAndPush(std::move(item));
}

void RemoveItem(Sequence& sequence, int track, int index)
{
    Track& row = sequence.tracks[track];
    if (KeepsTimes(sequence, track))
        row.items.erase(row.items.begin() + index);
    else
        row.DeleteItem(index);
}

int MoveItem(Sequence& sequence, int fromTrack, int fromIndex, int toTrack, int toIndex,
             std::optional<int64_t> ms)
{
    const TimelineItem* source = sequence.GetItem(fromTrack, fromIndex);
    if (!source || !TakesPictures(sequence, toTrack, *source)) return -1;
    const bool isAtIndex = !ms || !KeepsTimes(sequence, toTrack);
    if (toTrack == fromTrack && toIndex == fromIndex && isAtIndex) return toIndex;
    TimelineItem item = *source;
    const bool wasAbove = IsOverlayTrack(sequence, fromTrack), isAbove = IsOverlayTrack(sequence, toTrack);
    if (!wasAbove && isAbove) FitAboveFirstTrack(item);
    if (wasAbove && !isAbove) FitOnFirstTrack(item);
    RemoveItem(sequence, fromTrack, fromIndex);
    return PasteItem(sequence, std::move(item), toTrack, toIndex, ms);
}

int TrackAbove(Sequence& sequence, int track, int64_t ms, int64_t lengthMs)
{
    for (int above = track + 1; above < sequence.TrackCount(); ++above)
        if (KeepsTimes(sequence, above) && !sequence.tracks[above].locked &&
            sequence.tracks[above].HasRoom(ms, lengthMs))
            return above;
    return sequence.AddTrack(sequence.FindTrackOfType(TrackType::Video) + 1, TrackType::Video);
}

bool AddPicturesAbove(Sequence& sequence, int track, int index, std::vector<TimelineItem> pictures)
{
    const int64_t startMs = sequence.tracks[track].items[index].startMs;
    for (TimelineItem& picture : pictures) {
        track = TrackAbove(sequence, track, startMs, picture.lengthMs);
        if (track < 0) return false;
        picture.startMs = startMs;
        picture.identity = {};
        PlaceNewClip(sequence, track, picture);
        sequence.tracks[track].InsertItemAtStart(std::move(picture), 0);
    }
    return true;
}

int AddSound(Sequence& sequence, TimelineItem sound, int preferredTrack)
{
    const int track = TrackForSound(sequence, preferredTrack, sound);
    if (track < 0) return -1;
    sequence.tracks[track].InsertItemAtStart(std::move(sound), 0);
    TakeFormat(sequence, track);
    return track;
}

VideoStreamInfo AutomaticFormat(const Sequence& sequence)
{
    // The first film sets it, and a picture if there is none.
    Sequence fresh = Sequence::WithTracks({TrackType::Video});
    if (const Track* const main = sequence.GetTrack(sequence.FirstTrackOfType(TrackType::Video));
        main && !main->items.empty()) {
        const auto film = std::ranges::find_if(main->items, IsFilm);
        AddItem(fresh, 0, film == main->items.end() ? main->items.front() : *film);
    }
    return fresh.videoFormat;
}
