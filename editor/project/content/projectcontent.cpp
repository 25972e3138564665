/*
 * Finds, changes and compares the elements of a project, which are addressed by kind, index and
 * track. WithList turns such an address into the right list, and WithRecord first checks with Has
 * that the element exists, so calls for a missing element do nothing or return an empty result. An
 * index is only valid until its list changes. Therefore SetStart returns the element's new
 * address, and Find looks up an element of one state of the project in another. Differences tells
 * which parts of two states differ.
 */
#include "editor/project/content/projectcontent.h"

#include <functional>
#include <tuple>
#include <utility>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/recordid.h"

namespace {

// Calls the function with the list of elements of this kind, if there is one.
template<class Content, class Function>
void WithList(Content& content, ElementKind kind, int track, Function function)
{
    // For an element on a track that doesn't exist, the function isn't called, so the caller's
    // preset result remains, such as 0 in Count.
    auto* row = content.sequence.GetTrack(track);
    switch (kind) {
    case ElementKind::None:
        return;
    case ElementKind::Item:
    // A transition has the index of the clip that holds it.
    case ElementKind::Transition:
        if (row) function(row->items);
        return;
    case ElementKind::EffectEntry:
        if (row) function(row->effectSet.entries);
        return;
    case ElementKind::Caption:
        return function(content.captions);
    case ElementKind::Callout:
        return function(content.callouts);
    case ElementKind::CursorEffect:
        return function(content.cursorEffects);
    case ElementKind::QuizItem:
        return function(content.quizItems);
    case ElementKind::Marker:
        return function(content.markers);
    }
}

template<class Content, class Function>
void WithRecord(Content& content, const Element& element, Function function)
{
    if (!content.Has(element)) return;
    WithList(content, element.kind, element.track, [&](auto& list) { function(list[element.index]); });
}

// Returns the effect that ends this one, or -1.
int NextCursorEffect(const std::vector<CursorEffectItem>& effects, int index)
{
    // The list needn't be in order. Effects with the same start follow each other by index. With
    // the starts 5000, 1000 and 5000, index 1 is ended by 0, and 0 by 2, which nothing ends.
    const auto place = [&](int i) { return std::pair(effects[i].startMs, i); };
    int next = -1;
    for (int i = 0; i < int(effects.size()); ++i)
        if (place(i) > place(index) && (next < 0 || place(i) < place(next))) next = i;
    return next;
}

// Takes the track by value, because it removes the clip from it to see only the others.
int64_t StartBetweenNeighbours(const Sequence& sequence, Track track, int index, int64_t ms)
{
    const int64_t length = track.items[index].lengthMs;
    track.items.erase(track.items.begin() + index);
    // After the removal, `index` is the clip that followed. The limit at the previous clip comes
    // second, so it wins if there is too little room. With a length of 3000 between 4000 and
    // 10000, a wish of 9000 becomes 7000 and one of 2000 becomes 4000.
    if (track.HasItem(index)) ms = std::min(ms, track.items[index].startMs - length);
    if (index > 0) ms = std::max(ms, track.items[index - 1].EndMs());
    return sequence.WithoutTinyGap(track, ms, length);
}

// An element that exists in both lists is a different one. Otherwise, the element may have moved, or changed
// in its place.
template<class Record>
int FindRecord(const std::vector<Record>& list, const std::vector<Record>& others, int index)
{
    const Record& wanted = others[index];
    if (const auto same = std::ranges::find(list, wanted); same != list.end())
        return index < int(list.size()) && list[index] == wanted ? index : int(same - list.begin());
    int found = -1;
    for (int i = 0; i < int(list.size()); ++i) {
        Record moved = list[i];
        moved.startMs = wanted.startMs;
        const bool isNearer = found < 0 || std::abs(list[i].startMs - wanted.startMs) <
                                               std::abs(list[found].startMs - wanted.startMs);
        // Records that also exist in the other list are left out, because they are other elements.
        // If copies at 3000 and 9000 remain for a wanted start of 4000, the first is taken as it
        // is nearer.
        if (moved == wanted && isNearer && !std::ranges::count(others, list[i])) found = i;
    }
    // The sizes must be compared first, as only equal sizes guarantee that `index` is valid in
    // this list.
    const bool isInPlace = list.size() == others.size() && !std::ranges::count(others, list[index]);
    return found >= 0 ? found : isInPlace ? index : -1;
}

bool SameStructure(const Track& track, const Track& other)
{
    const auto stored = [](const Track& each) {
        const auto& [id, type, name, locked, items, effects] = each; // so that no new member is forgotten
        // Of the effects, only the name of the set counts here. HaveSameEffects compares the
        // entries, so that a changed effect isn't reported as a changed structure.
        return std::tie(id, type, name, locked, items, effects.setName);
    };
    return stored(track) == stored(other);
}

bool SameFormat(const Sequence& sequence, const Sequence& other)
{
    const auto stored = [](const Sequence& each) {
        const auto& [video, audio, sizeIsChosen, tracks] = each; // so that no new member is forgotten
        // The tracks are left out, because Differences compares them one by one with
        // SameStructure.
        return std::tie(video, audio, sizeIsChosen);
    };
    return stored(sequence) == stored(other);
}

bool HaveSameEffects(const Sequence& sequence, const Sequence& other)
{
    const auto filledSets = [](const Sequence& each) {
        std::vector<std::reference_wrapper<const EffectSet>> sets;
        for (const Track& track : each.tracks)
            if (!track.effectSet.entries.empty()) sets.push_back(track.effectSet);
        return sets;
    };
    return std::ranges::equal(filledSets(sequence), filledSets(other), std::equal_to<EffectSet>());
}

} // namespace

TrackType TrackTypeOf(ElementKind kind)
{
    switch (kind) {
    case ElementKind::Caption:
        return TrackType::Text;
    case ElementKind::Callout:
        return TrackType::Callout;
    case ElementKind::CursorEffect:
        return TrackType::Cursor;
    case ElementKind::QuizItem:
        return TrackType::Survey;
    case ElementKind::Marker:
        return TrackType::Marker;
    // Clips, transitions and effect entries are on a certain track, whose own type may be another
    // one. That is why LockOf asks the track itself for them.
    default:
        return TrackType::Video;
    }
}

int ProjectContent::Count(ElementKind kind, int track) const
{
    int count = 0;
    WithList(*this, kind, track, [&](auto& list) { count = int(list.size()); });
    return count;
}

bool ProjectContent::Has(const Element& element) const
{
    if (element.index < 0 || element.index >= Count(element.kind, element.track)) return false;
    // The index of a transition is valid for each clip of the track, so it must also be checked
    // that this clip has one. The test above ensures that the clip exists.
    return element.kind != ElementKind::Transition ||
           sequence.GetItem(element.track, element.index)->itemTransition;
}

TimeSpan ProjectContent::SpanOf(const Element& element) const
{
    TimeSpan span;
    WithRecord(*this, element, [&]<class Record>(const Record& record) {
        // Markers and other records without a duration remain such an empty span at their start.
        span = {record.startMs, record.startMs};
        if constexpr (std::is_same_v<Record, TimelineItem>) {
            // A transition ends together with the clip that holds it.
            span = {element.kind == ElementKind::Item ? record.startMs : record.TransitionStartMs(),
                    record.EndMs()};
        } else if constexpr (std::is_same_v<Record, CursorEffectItem>) {
            // A cursor effect has no length of its own. It lasts until the next one or the end of
            // the sequence. If it starts after that end, the maximum keeps the span from becoming
            // negative.
            const int next = NextCursorEffect(cursorEffects, element.index);
            span.endMs =
                next >= 0 ? cursorEffects[next].startMs : std::max(span.startMs, sequence.GetDuration());
        } else if constexpr (requires { record.durationMs; }) {
            span.endMs += record.durationMs;
        }
    });
    return span;
}

const CursorEffectItem* ProjectContent::CursorEffectAt(int64_t ms) const
{
    const CursorEffectItem* latest = nullptr;
    for (const CursorEffectItem& effect : cursorEffects)
        if (effect.startMs <= ms && (!latest || effect.startMs >= latest->startMs)) latest = &effect;
    // An effect with `asRecorded` ends the one before it, but is itself reported as none.
    return latest && !latest->asRecorded ? latest : nullptr;
}

bool ProjectContent::IsSound(const Element& element) const
{
    return element.kind == ElementKind::Item && Has(element) &&
           sequence.tracks[element.track].trackType == TrackType::Audio;
}

const Track* ProjectContent::LockOf(const Element& element) const
{
    if (!element) return nullptr;
    // Records without a track of their own are locked by a locked track of their type.
    if (!BelongsToTrack(element.kind)) return sequence.LockedTrackOfType(TrackTypeOf(element.kind));
    const Track* const track = sequence.GetTrack(element.track);
    return track && track->locked ? track : nullptr;
}

int ProjectContent::FindTrack(int track, const ProjectContent& other) const
{
    const Track* const wanted = other.sequence.GetTrack(track);
    const auto isSame = [&](int index) {
        const Track* const row = sequence.GetTrack(index);
        // A track of a new project gets its id later.
        return row && wanted && row->trackType == wanted->trackType && row->trackName == wanted->trackName &&
               (row->trackId == wanted->trackId || row->trackId.empty() || wanted->trackId.empty());
    };
    // Tracks without an id may match several others by type and name, so the same index is tried
    // first.
    if (isSame(track)) return track;
    for (int index = 0; index < sequence.TrackCount(); ++index)
        if (isSame(index)) return index;
    return -1;
}

Element ProjectContent::Find(Element element, const ProjectContent& other) const
{
    if (!other.Has(element)) return {};
    const int otherTrack = element.track;
    if (BelongsToTrack(element.kind)) element.track = FindTrack(otherTrack, other);
    int index = -1;
    WithList(*this, element.kind, element.track, [&](auto& list) {
        WithList(other, element.kind, otherTrack, [&](auto& others) {
            // The inner function is compiled for each pair of list types, but FindRecord only
            // accepts two lists of the same type.
            if constexpr (std::is_same_v<decltype(list), decltype(others)>)
                index = FindRecord(list, others, element.index);
        });
    });
    element.index = index;
    // Has also rejects a transition if the clip that was found no longer has one, and an element
    // whose track or record wasn't found.
    return Has(element) ? element : Element{};
}

std::vector<Element> ProjectContent::CollectOverlaysAt(TrackType type, int64_t ms) const
{
    std::vector<Element> shown;
    const auto collect = [&](ElementKind kind, const auto& list, int track = -1) {
        for (int i = 0; i < int(list.size()); ++i)
            if (list[i].Covers(ms)) shown.push_back({kind, i, track});
    };
    if (type == TrackType::Text) collect(ElementKind::Caption, captions);
    if (type == TrackType::Callout) collect(ElementKind::Callout, callouts);
    if (type == TrackType::Video)
        for (int track = sequence.FirstTrackOfType(type) + 1; track < sequence.TrackCount(); ++track)
            if (sequence.tracks[track].trackType == type)
                collect(ElementKind::Item, sequence.tracks[track].items, track);
    return shown;
}

// The pointer leads into the project's own lists, so it must not be used after they change.
const FloatRect* ProjectContent::OverlayRect(const Element& element) const
{
    if (!Has(element)) return nullptr;
    if (element.kind == ElementKind::Caption) return &captions[element.index].style.displayRect;
    if (element.kind == ElementKind::Callout) return &callouts[element.index].rect;
    if (element.kind != ElementKind::Item) return nullptr;
    return &sequence.GetItem(element.track, element.index)->pictureProps.placement;
}

FloatRect* ProjectContent::OverlayRect(const Element& element)
{
    // Without as_const, this would call itself. Removing the const is allowed because this object
    // isn't const.
    return const_cast<FloatRect*>(std::as_const(*this).OverlayRect(element));
}

void ProjectContent::Remove(const Element& element)
{
    if (!Has(element)) return;
    if (element.kind == ElementKind::Item)
        RemoveItem(sequence, element.track, element.index);
    else if (element.kind == ElementKind::Transition)
        sequence.GetItem(element.track, element.index)->itemTransition.reset();
    else
        WithList(*this, element.kind, element.track,
                 [&](auto& list) { list.erase(list.begin() + element.index); });
}

Element ProjectContent::AddSound(TimelineItem sound, int preferredTrack)
{
    // The start must be read before the sound is moved away. It then serves to find the new clip's
    // index.
    const int64_t ms = sound.startMs;
    const int track = ::AddSound(sequence, std::move(sound), preferredTrack);
    return track < 0 ? Element{}
                     : Element{ElementKind::Item, sequence.tracks[track].FindItemIndexAt(ms), track};
}

Element ProjectContent::SetStart(const Element& element, int64_t ms)
{
    // The start of a transition can't be set on its own, because it depends on its clip.
    if (!Has(element) || element.kind == ElementKind::Transition) return element;
    ms = std::max<int64_t>(ms, 0);
    const bool keepsTimes = element.kind == ElementKind::Item && KeepsTimes(sequence, element.track);
    if (keepsTimes) {
        // The clip is taken out of a copy of the track, so that the room that it occupies itself
        // counts as free.
        Track others = sequence.tracks[element.track];
        const int64_t length = others.items[element.index].lengthMs;
        others.items.erase(others.items.begin() + element.index);
        ms = sequence.WithoutTinyGap(others, others.NearestRoom(ms, length), length);
    }
    // These clips may jump over others, so MoveToRoom returns a new index. Clips on the remaining
    // tracks stay between their neighbours and keep theirs.
    if (keepsTimes || IsSound(element))
        return {element.kind, sequence.tracks[element.track].MoveToRoom(element.index, ms), element.track};
    if (element.kind == ElementKind::Item)
        ms = StartBetweenNeighbours(sequence, sequence.tracks[element.track], element.index, ms);
    // Returning early also matters for callouts. One that hasn't moved keeps the picture to which
    // it was assigned.
    if (ms == SpanOf(element).startMs) return element;
    WithRecord(*this, element, [&](auto& record) { record.startMs = ms; });
    if (element.kind == ElementKind::Callout) PutOnPicture(sequence, callouts[element.index]);
    if (element.kind != ElementKind::EffectEntry) return element;

    // The place of an entry in the list depends on its start, so it is copied, removed and
    // inserted again, which may change its index.
    EffectEntry entry = sequence.tracks[element.track].effectSet.entries[element.index];
    Remove(element);
    return {element.kind, InsertByTime(sequence.tracks[element.track].effectSet.entries, std::move(entry)),
            element.track};
}

bool ProjectContent::CanSetEnd(const Element& element) const
{
    if (!Has(element)) return false;
    switch (element.kind) {
    case ElementKind::Item:
        return IsStill(*sequence.GetItem(element.track, element.index));
    case ElementKind::CursorEffect:
        // This end is the start of the next effect, so the last effect has none to set.
        return NextCursorEffect(cursorEffects, element.index) >= 0;
    case ElementKind::EffectEntry:
    case ElementKind::Caption:
    case ElementKind::Callout:
        return true;
    default:
        return false;
    }
}

void ProjectContent::SetEnd(const Element& element, int64_t ms)
{
    if (!CanSetEnd(element)) return;
    // Even if the wanted end is before the start, the element keeps the shortest length.
    const int64_t end = std::max(ms, SpanOf(element).startMs + ShortestRecordMs);
    if (element.kind == ElementKind::Item)
        sequence.tracks[element.track].SetPictureEnd(element.index, end, KeepsTimes(sequence, element.track));
    if (element.kind == ElementKind::CursorEffect) {
        // The next effect becomes shorter, but doesn't change places with the one after it.
        const int next = NextCursorEffect(cursorEffects, element.index),
                  following = NextCursorEffect(cursorEffects, next);
        // Setting the end of a cursor effect means moving the start of the next one.
        int64_t& startMs = cursorEffects[next].startMs;
        // If the following effect starts at 8000, the next one can be moved to 8000 less
        // ShortestRecordMs at most. If it already starts later than that, it can't be moved
        // further back, but still forward.
        startMs = following < 0
                      ? end
                      : std::min(end, std::max(startMs, cursorEffects[following].startMs - ShortestRecordMs));
    }
    WithRecord(*this, element, [&](auto& record) {
        // Records without this member are left as they are.
        if constexpr (requires { record.durationMs; }) record.durationMs = end - record.startMs;
    });
}

int ProjectContent::InsertEffectEntry(int track, EffectEntry entry)
{
    Track* row = sequence.GetTrack(track);
    // The result is -1 for a missing track or one that isn't a video track, and otherwise the
    // index of the new entry.
    if (!row || row->trackType != TrackType::Video) return -1;
    // A set gets its name with its first entry, and later entries keep it.
    if (row->effectSet.setName.empty()) row->effectSet.setName = NewSetName();
    return InsertByTime(row->effectSet.entries, std::move(entry));
}

int64_t ProjectContent::GetDuration() const
{
    int64_t duration = sequence.GetDuration();
    const auto include = [&](const auto& records) {
        for (const auto& record : records)
            if (record.startMs >= 0) duration = std::max(duration, record.startMs + record.durationMs);
    };
    include(captions);
    include(callouts);
    return duration;
}

unsigned ProjectContent::Differences(const ProjectContent& other) const
{
    // Names every member, so that no new one is forgotten.
    const auto& [itsSequence, itsMarkers, itsCallouts, itsCaptions, itsCursorEffects, itsQuizItems,
                 itsFurtherSequences, itsTransitions] = other;
    // The comparison of the tracks also fails if their number differs. A moved clip counts as a
    // change of structure, because the clips are compared there.
    const bool sameStructure = SameFormat(sequence, itsSequence) &&
                               std::ranges::equal(sequence.tracks, itsSequence.tracks, SameStructure) &&
                               furtherSequences == itsFurtherSequences;
    const auto part = [](bool same, unsigned bit) { return same ? 0 : bit; };
    // The bits are independent, and 0 means that nothing differs. If only a caption has moved, the
    // result is PartCaptions alone.
    return part(sameStructure, PartStructure) | part(HaveSameEffects(sequence, itsSequence), PartEffectSets) |
           part(markers == itsMarkers, PartMarkers) | part(callouts == itsCallouts, PartCallouts) |
           part(captions == itsCaptions, PartCaptions) |
           part(cursorEffects == itsCursorEffects, PartCursorEffects) |
           part(quizItems == itsQuizItems, PartQuizItems) |
           part(transitions == itsTransitions, PartTransitions);
}
