/*
 * Turns a drag into one change of the content it is given. Apply gives up if the element no longer
 * exists, then handles a dragged end and a copy; other moves either reorder clips in their track
 * or set a new start. New times are the old time plus the distance from grabTimeMs to timeMs, so
 * the element doesn't jump to the mouse.
 */
#include "editor/timeline/timelinedrag.h"

#include "editor/project/content/clipedits.h"
#include "editor/project/content/mainpictures.h"

namespace {

// Returns the clip that the mouse has reached or passed, or `index` if there is none.
int IndexReached(const Track& track, int index, int64_t ms)
{
    while (track.HasItem(index + 1) && ms >= track.items[index + 1].startMs) ++index;
    while (index > 0 && ms < track.items[index - 1].EndMs()) --index;
    return index;
}

} // namespace

int InsertIndexAt(const Track& track, int64_t ms)
{
    // With clips at 0-1000 and 1000-3000, the times 1000 to 2999 give 1. So a time within a clip
    // inserts before it, and a time exactly on a cut inserts between the two clips.
    return int(
        std::ranges::count_if(track.items, [&](const TimelineItem& item) { return item.EndMs() <= ms; }));
}

Element TimelineDrag::Apply(ProjectContent& content) const
{
    if (!content.Has(element)) return {};
    Sequence& sequence = content.sequence;
    const TimeSpan span = content.SpanOf(element);
    if (kind == MoveEnd) {
        content.SetEnd(element, span.endMs + timeMs - grabTimeMs);
        return element;
    }
    if (kind == Copy) {
        Track* target = sequence.GetTrack(track);
        TimelineItem copy = *sequence.GetItem(element.track, element.index);
        copy.identity = {};
        if (!target || target->locked || !target->Takes(copy.itemKind)) return {};
        const int64_t room = target->NearestRoom(span.startMs + timeMs - grabTimeMs, copy.lengthMs);
        if (copy.itemKind == ItemKind::Audio) {
            copy.startMs = room;
            return {ElementKind::Item, target->InsertItemAtStart(std::move(copy), 0), track};
        }
        return {ElementKind::Item,
                PasteItem(sequence, std::move(copy), track, InsertIndexAt(*target, timeMs), room), track};
    }
    if (element.kind == ElementKind::Item && !content.IsSound(element) &&
        !KeepsTimes(sequence, element.track)) {
        const int reached = IndexReached(sequence.tracks[element.track], element.index, timeMs);
        // While the mouse is still over the clip's own place, the code goes on to SetStart below.
        if (reached != element.index)
            return {element.kind, MoveItem(sequence, element.track, element.index, element.track, reached),
                    element.track};
    }
    return content.SetStart(element, span.startMs + timeMs - grabTimeMs);
}
