/*
 * Selects the elements of a track that are in view, in painting order, and finds the element under
 * a point by walking the same list backwards. Painting and clicking therefore agree on what lies
 * on top. Clips are narrowed down by time first; after that, the rectangles from the layout
 * decide.
 */
#include "editor/timeline/hittests.h"

#include <ranges>

ElementKind RecordKindOf(TrackType type)
{
    using enum ElementKind;
    for (const ElementKind kind : {EffectEntry, Caption, Callout, CursorEffect, QuizItem})
        if (TrackTypeOf(kind) == type) return kind;
    return None;
}

// Returns the first visible clip and the first one after the visible part.
static std::pair<int, int> VisibleClips(const TimelineLayout& layout, const Track& track)
{
    constexpr int beside = 100; // pixels; a clip that is hidden by less may be drawn wider than it is
    const CRect area = layout.TrackArea();
    // Both searches are binary, so the clips must be sorted by time. The first skips clips that
    // end at or before the left limit, and the second stops at the first clip that starts at or
    // after the right limit.
    const auto first = std::ranges::upper_bound(track.items, layout.TimeAt(area.left - beside), {},
                                                &TimelineItem::EndMs),
               end = std::ranges::lower_bound(first, track.items.end(), layout.TimeAt(area.right + beside),
                                              {}, &TimelineItem::startMs);
    return {int(first - track.items.begin()), int(end - track.items.begin())};
}

std::vector<Element> ElementsOfRow(const TimelineLayout& layout, const ProjectContent& content, int track,
                                   const Element& selection)
{
    const CRect area = layout.TrackArea();
    const TrackType type = content.sequence.tracks[track].trackType;
    std::vector<Element> shown;
    for (const ElementKind kind : {ElementKind::Item, ElementKind::Transition, RecordKindOf(type)}) {
        const size_t first = shown.size();
        // Kinds that don't belong to a track carry -1, so the row is passed to ElementRect
        // separately.
        const int owner = BelongsToTrack(kind) ? track : -1;
        const bool isOfClip = kind == ElementKind::Item || kind == ElementKind::Transition;
        // A transition has the index of a clip, so the same range serves both kinds. Has then
        // drops the clips without a transition.
        auto [i, end] = isOfClip ? VisibleClips(layout, content.sequence.tracks[track])
                                 : std::pair(0, content.Count(kind, track));
        for (; i < end; ++i) {
            const Element element{kind, i, owner};
            if (!content.Has(element) || content.SpanOf(element).startMs < 0) continue;
            const CRect rect = layout.ElementRect(content, element, track);
            if (rect.right > area.left && rect.left < area.right) shown.push_back(element);
        }
        // Only the part from `first` on is reordered, so a selected clip comes after the other
        // clips but still before the transitions. The rest keep their order.
        std::stable_partition(shown.begin() + first, shown.end(),
                              [&](auto& element) { return element != selection; });
    }
    return shown;
}

Element ElementAtPoint(const TimelineLayout& layout, const ProjectContent& content, const Element& selection,
                       CPoint point)
{
    const int track = layout.TrackAt(point);
    std::vector<Element> candidates;
    if (layout.Ruler().Contains(point))
        for (int i = 0; i < int(content.markers.size()); ++i) candidates.push_back({ElementKind::Marker, i});
    else if (track >= 0 && layout.TrackArea().Contains(point))
        candidates = ElementsOfRow(layout, content, track, selection);
    // The last one painted is on top, so it must be tested first.
    for (const Element& element : candidates | std::views::reverse)
        if (layout.ElementRect(content, element, track).Contains(point)) return element;
    return {};
}
