#include "editor/render/frames/layerreader.h"

#include "editor/effects/pixels/scaling.h"
#include "editor/effects/pixels/sparememory.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/shownpictures.h"

constexpr size_t MostIdleSources = 2; // the decoder of a large film needs a hundred megabytes
// Three photos of any size, or four films in 4K. Then the next photos are made smaller, and the next films
// open their decoders again for each frame.
constexpr int64_t MostBytesOfPictures = 400 << 20, MostBytesOfFilms = 700 << 20;
// If all visible clips needed as much as this one. Two films in 8K or seven in 4K need less.
constexpr int64_t MostBytesOfAlike = 1200 << 20;
// Of the smaller pictures of a frame, together.
constexpr int64_t MostPixelsTogether = 24'000'000;

LayerReader::LayerReader(SourceFaults& faults, std::stop_token stop, Sources continued)
    : drawings(faults, stop), faults(faults), stop(std::move(stop)), sources(std::move(continued))
{
    ForgetFileStamps();
    for (const OpenSource& open : sources) open.source->ReplaceStop(this->stop);
}

LayerReader::Sources LayerReader::TakeSources()
{
    Sources taken;
    for (auto open = sources.begin(); open != sources.end();) {
        const auto next = std::next(open);
        if (open->source->CanChangeThread()) taken.splice(taken.end(), sources, open);
        open = next;
    }
    return taken;
}

static bool HasClipOf(const Sequence& sequence, const CString& path)
{
    return std::ranges::any_of(sequence.tracks, [&](const Track& track) {
        return std::ranges::count(track.items, path, &TimelineItem::sourcePath) > 0;
    });
}

std::vector<Layer> LayerReader::Read(const ProjectContent& content, int64_t time, bool withCursor)
{
    const NeedsAllImages orNoFrame;
    const int64_t ms = time / 1000;
    for (OpenSource& open : sources) open.inUse = false;

    visibleClips = int(std::ranges::count_if(content.sequence.tracks, [=](const Track& track) {
        return track.trackType == TrackType::Video && track.FindItemIndexAt(ms) >= 0;
    }));
    std::vector<Layer> layers;
    for (int index = 0; index < content.sequence.TrackCount(); ++index) {
        const Track& track = content.sequence.tracks[index];
        Layer layer{index, track.trackType == TrackType::Video ? track.FindItemIndexAt(ms) : -1};
        if (layer.item < 0) continue;
        const TimelineItem& item = track.items[layer.item];
        layer.picture = ReadItem(content, item, time, withCursor);
        if (ms >= item.TransitionStartMs()) ReadFollowing(layer, content, ms, withCursor);
        if (layer.picture) layers.push_back(std::move(layer));
    }
    // After the last clip of a film was deleted, the user may want to rename or delete the file, too.
    std::erase_if(sources, [&](const OpenSource& open) {
        return !open.inUse && !HasClipOf(content.sequence, open.identity.path);
    });
    const size_t used = std::ranges::count_if(sources, &OpenSource::inUse);
    while (sources.size() > used + MostIdleSources) sources.pop_back();
    return layers;
}

void LayerReader::ReadFollowing(Layer& layer, const ProjectContent& content, int64_t ms, bool withCursor)
{
    const std::vector<Track>& tracks = content.sequence.tracks;
    const std::optional<int64_t> next = FirstTimeOfNext(content.sequence, layer.track, layer.item);
    if (!next) return;
    layer.following = ReadItem(content, tracks[layer.track].items[layer.item + 1], *next, withCursor);
    for (int above = layer.track + 1; above < content.sequence.TrackCount(); ++above) {
        const int index = tracks[above].FindItemIndexAt(*next / 1000);
        if (index < 0 || !IsStill(tracks[above].items[index])) continue;
        const TimelineItem& item = tracks[above].items[index];
        SharedPicture picture = ReadItem(content, item, *next, withCursor);
        // One that is already visible is also drawn above the transition. If it is translucent, that would
        // make it stronger for a moment.
        const bool isVisible = index == tracks[above].FindItemIndexAt(ms);
        if (picture && !(isVisible && (picture->HasAlpha() || item.pictureProps.transparency > 0)))
            layer.aboveFollowing.push_back({above, index, std::move(picture)});
    }
}

ClipPictures::Shown LayerReader::ReadPicture(OpenSource& open, const TimelineItem& item, int64_t sourceTime,
                                             const CursorLook& cursor) const
{
    ClipPictures::Shown shown = open.source->At(sourceTime, cursor);
    if (!shown.damaged) return shown;
    open.reopening.Try(faults, item.sourcePath, stop, [&] {
        shown.memory = nullptr;
        std::unique_ptr<ClipPictures> again = ClipPictures::Open(item, stop);
        ClipPictures::Shown readAgain = again->At(sourceTime, cursor);
        if (readAgain.damaged) return false;
        open.source = std::move(again);
        shown = std::move(readAgain);
        return true;
    });
    return shown;
}

SharedPicture LayerReader::ReadItem(const ProjectContent& content, const TimelineItem& item, int64_t time,
                                    bool withCursor)
{
    if (item.itemKind == ItemKind::Audio || stop.stop_requested()) return nullptr;
    const Sequence& sequence = content.sequence;
    const CursorEffectItem* effect = nullptr;
    if (item.fromRecording && !content.cursorEffects.empty())
        effect =
            content.CursorEffectAt(RecordMsAt(sequence, MainPictures(sequence).TrackOfCursorEffects(), time));
    const int64_t sourceTime = ShownPictures(FrameClock::OfRate(sequence.FrameRate()), item).SourceTime(time);
    OpenSource& open = Find(item, sourceTime);
    const ClipPictures::Shown shown = ReadPicture(open, item, sourceTime, {withCursor || effect, effect});
    if (shown.damaged) faults.Report(item.sourcePath);
    if (shown.isIncomplete) faults.AddIncomplete(item.sourcePath);
    return SaveMemory(open, shown.picture);
}

// Copies a picture of a film, so that its decoder can be closed. Everything that is drawn over it is copied
// too, because it would keep all pictures of its recording in the memory.
static SharedPicture SmallerCopy(const Picture& picture, int64_t mostPixels)
{
    std::vector<PictureOverlay> overlays = picture.Overlays();
    mostPixels /= std::ssize(overlays) + 1;
    for (auto& [image, place] : overlays) {
        const SharedImage smaller = WithFewerPixels(image, mostPixels);
        image = smaller == image ? std::make_shared<const PixelImage>(image->Copy()) : smaller;
    }
    SharedImage pixels = picture.Pixels();
    if (const int width = picture.WidthInSquarePixels(); width != picture.Width())
        pixels = std::make_shared<const PixelImage>(Scaled(*pixels, width, picture.Height()));
    return std::make_shared<const Picture>(WithFewerPixels(std::move(pixels), mostPixels),
                                           std::move(overlays));
}

// Returns the picture, or a smaller one if this reader has too many large sources open. Those of others don't
// count, because a production would otherwise become slow and less sharp while the preview has its own.
SharedPicture LayerReader::SaveMemory(OpenSource& open, SharedPicture picture)
{
    const bool isFilm = open.source->IsFilm();
    const auto isTooMuch = [&] {
        const int64_t own = open.keptBytes = open.source->KeptBytes();
        int64_t all = 0;
        for (const OpenSource& each : sources) all += each.keptBytes;
        return all > (isFilm ? MostBytesOfFilms : MostBytesOfPictures) ||
               (visibleClips > 1 && own * visibleClips > MostBytesOfAlike);
    };
    if (!picture || !isTooMuch()) return picture;
    std::erase_if(sources, [](const OpenSource& other) { return !other.inUse; });
    const int64_t most = MostPixelsTogether / std::max(visibleClips, 1);
    // A recording can have small frames and large pictures of pressed keys.
    const bool isSmall = int64_t(picture->Width()) * picture->Height() <= most &&
                         open.source->KeptBytes() * visibleClips <= MostBytesOfFilms;
    if (!isTooMuch() || isSmall) return picture;
    if (isFilm) picture = SmallerCopy(*picture, most);
    open.source->Rest(most);
    open.keptBytes = open.source->KeptBytes();
    return isFilm ? picture : open.source->At(0, {}).picture;
}

// If several readers have opened the file, returns the one with the nearest position.
LayerReader::OpenSource& LayerReader::Find(const TimelineItem& item, int64_t sourceTime)
{
    const Identity identity{item.sourcePath, item.StreamIndex(), item.videoInfo.isMirrored != 0,
                            KnownFileStamp(item.sourcePath)};
    auto best = sources.end();
    for (auto open = sources.begin(); open != sources.end(); ++open)
        // Clips can share a picture file, but each film must be at the time of its own clip.
        if ((!open->inUse || item.itemKind == ItemKind::Picture) && open->identity == identity &&
            (best == sources.end() || std::abs(open->time - sourceTime) < std::abs(best->time - sourceTime)))
            best = open;
    if (best == sources.end())
        sources.emplace_front(identity, ClipPictures::Open(item, stop));
    else
        sources.splice(sources.begin(), sources, best);
    sources.front().time = sourceTime;
    sources.front().inUse = true;
    return sources.front();
}
