#include "editor/timeline/hittests.h"

#include <ranges>

ElementKind RecordKindOf(TrackType type)
{
    using enum ElementKind;
    for (const ElementKind kind : {EffectEntry, Caption, Callout, CursorEffect, QuizItem})
        if (TrackTypeOf(kind) == type) return kind;
    return None;
}

std::vector<Element> ElementsOfRow(const TimelineLayout& layout, const ProjectContent& content, int track,
                                   const Element& selection)
{
    const CRect area = layout.TrackArea();
    const TrackType type = content.sequence.tracks[track].trackType;
    std::vector<Element> shown;
    for (const ElementKind kind : {ElementKind::Item, ElementKind::Transition, RecordKindOf(type)}) {
        const size_t first = shown.size();
        const int owner = BelongsToTrack(kind) ? track : -1;
        for (int i = 0, count = content.Count(kind, track); i < count; ++i) {
            const Element element{kind, i, owner};
            if (!content.Has(element) || content.SpanOf(element).startMs < 0) continue;
            const CRect rect = layout.ElementRect(content, element, track);
            if (rect.right > area.left && rect.left < area.right) shown.push_back(element);
        }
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
    for (const Element& element : candidates | std::views::reverse)
        if (layout.ElementRect(content, element, track).Contains(point)) return element;
    return {};
}
