/*
 * Lists the items that the user can move in the preview at a given time, and reads and writes
 * their rectangles. Callers see percent of the frame for all kinds. The area of an effect is
 * stored in whole percent of its clip, so it's converted with the clip's ShownPlace, by ToFrame
 * for reading and by ToPicture for writing. The functions that take an element expect one that
 * MovableOverlaysAt has returned for the same content and time, because they look up its clip
 * without checking that there is one.
 */
#include "editor/preview/overlayplaces.h"

#include <cmath>

#include "editor/effects/frames/effectlibrary.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/mainpictures.h"
#include "editor/render/frames/compositor.h"

namespace {

constexpr FloatRect WholeFrame{0, 0, 100, 100};
constexpr float MinVisiblePercent = 2;

// Leaves out effects that move the whole picture, including zooms, because then a rectangle isn't where it
// appears. They can be moved on the effects page.
std::vector<Element> EffectsAt(const Sequence& sequence, int64_t ms)
{
    const auto movesAll = [ms](auto& entry) {
        return entry.Covers(ms) &&
               (EffectLibrary::IsZoom(entry.effectId) ||
                (EffectLibrary::MovesPixels(entry.effectId) && !EffectLibrary::UsesRect(entry.effectId)));
    };
    std::vector<Element> effects;
    for (int track = 0; track < sequence.TrackCount(); ++track) {
        const std::vector<EffectEntry>& entries = sequence.tracks[track].effectSet.entries;
        // One effect that moves the whole picture hides all effects of its track at this time,
        // even those with their own rectangle. The test for a clip is also needed because
        // PlaceOfClipAt dereferences the result of the same search.
        if (!sequence.tracks[track].FindItemAt(ms) || std::ranges::any_of(entries, movesAll)) continue;
        for (int i = 0; i < int(entries.size()); ++i)
            if (entries[i].Covers(ms) && EffectLibrary::WorksInsideRect(entries[i].effectId))
                effects.push_back({ElementKind::EffectEntry, i, track});
    }
    return effects;
}

std::vector<Element> OverlaysAt(const ProjectContent& content, int64_t ms, ElementKind kind)
{
    if (kind == ElementKind::Item) return content.CollectOverlaysAt(TrackType::Video, ms);
    if (kind == ElementKind::EffectEntry) {
        // Also the clips, because the user selects one to add an effect to it.
        std::vector<Element> overlays = OverlaysAt(content, ms, ElementKind::Item);
        std::ranges::copy(EffectsAt(content.sequence, ms), std::back_inserter(overlays));
        return overlays;
    }
    if (kind == ElementKind::Caption) return content.CollectOverlaysAt(TrackType::Text, ms);
    if (kind == ElementKind::Callout) return content.CollectOverlaysAt(TrackType::Callout, ms);
    return {};
}

ShownPlace PlaceOfClipAt(const Sequence& sequence, int track, int64_t ms)
{
    return {sequence, track, *sequence.tracks[track].FindItemAt(ms)};
}

// Limits the span to whole percentages from 0 to 100. If it was only moved, it keeps its length.
std::pair<int, int> SpanInside(float start, float length, int lengthBefore)
{
    // Rounds before comparing, so a change of length that rounds to the old whole percentage
    // counts as a move. For example, a span of length 20 that is moved to 90.4 becomes 80 to 100.
    const int size = int(std::lround(length)), from = int(std::lround(start));
    if (size == lengthBefore && size > 0 && size <= 100) {
        const int inside = std::clamp(from, 0, 100 - size);
        return {inside, inside + size};
    }
    // Here the length has changed. The end is calculated from the original start, so that limiting
    // one edge doesn't shift the other: a start of -5 with a length of 30 gives 0 to 25, not 0 to
    // 30. The span keeps at least one percent.
    const int inside = std::clamp(from, 0, 99);
    return {inside, std::clamp(int(std::lround(start + length)), inside + 1, 100)};
}

} // namespace

std::vector<Element> MovableOverlaysAt(const ProjectContent& content, int64_t ms, ElementKind kind,
                                       const Element& selection)
{
    std::vector<Element> overlays = OverlaysAt(content, ms, kind);
    if (!std::ranges::count(overlays, selection) &&
        std::ranges::count(OverlaysAt(content, ms, selection.kind), selection))
        overlays.push_back(selection);
    // Must come after the selection is added, so that a locked selection is left out too.
    std::erase_if(overlays, [&](const Element& overlay) { return content.LockOf(overlay); });
    return overlays;
}

FloatRect PlaceOfOverlay(const ProjectContent& content, int64_t ms, const Element& overlay)
{
    const Sequence& sequence = content.sequence;
    if (overlay.kind == ElementKind::Item)
        return PlacementOf(sequence, overlay.track, *sequence.tracks[overlay.track].FindItemAt(ms));
    if (overlay.kind != ElementKind::EffectEntry) return *content.OverlayRect(overlay);
    // An empty rectangle means that the effect covers its whole clip.
    const PixelRect& own = sequence.tracks[overlay.track].effectSet.entries[overlay.index].rect;
    return PlaceOfClipAt(sequence, overlay.track, ms)
        .ToFrame(own.IsEmpty() ? WholeFrame : FloatRect::Of(own));
}

FloatPoint SmallestStepOf(const ProjectContent& content, int64_t ms, const Element& overlay)
{
    if (overlay.kind != ElementKind::EffectEntry) return {};
    const FloatRect step = PlaceOfClipAt(content.sequence, overlay.track, ms).ToFrame({0, 0, 1, 1});
    return {step.width, step.height};
}

void PlaceOverlay(ProjectContent& content, int64_t ms, const Element& overlay, FloatRect place)
{
    if (overlay.kind != ElementKind::EffectEntry) {
        // The lower limit lets an item leave the frame until 2 percent are left: with a width of
        // 30, x can go from -28 to 98. An item narrower than 2 percent can't go below 0, because
        // of the minimum with 0.
        place.x =
            std::clamp(place.x, std::min(0.0f, MinVisiblePercent - place.width), 100 - MinVisiblePercent);
        place.y =
            std::clamp(place.y, std::min(0.0f, MinVisiblePercent - place.height), 100 - MinVisiblePercent);
        if (overlay.kind == ElementKind::Item) {
            TimelineItem clip = *content.sequence.GetItem(overlay.track, overlay.index);
            clip.pictureProps.placement = place;
            return ChangePicture(content, overlay, clip);
        }
        *content.OverlayRect(overlay) = place;
        if (overlay.kind == ElementKind::Callout)
            PutOnPicture(content.sequence, content.callouts[overlay.index]);
        return;
    }
    const FloatRect part = PlaceOfClipAt(content.sequence, overlay.track, ms).ToPicture(place);
    PixelRect& own = content.sequence.tracks[overlay.track].effectSet.entries[overlay.index].rect;
    // Both spans need the old size to tell a move from a resize, so the rectangle is replaced only
    // after both are known.
    const auto [left, right] = SpanInside(part.x, part.width, own.Width());
    const auto [top, bottom] = SpanInside(part.y, part.height, own.Height());
    own = {left, top, right, bottom};
}
