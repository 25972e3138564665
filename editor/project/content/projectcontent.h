// The complete content of a project. It is a value: copies of it are used as snapshots for undo and in other
// threads. Nothing in this folder needs Windows, opens a file or sends notifications.
#pragma once

#include <algorithm>

#include "editor/project/content/sequence.h"

// The parts of the content as bits. Each part has its own file.
enum ProjectParts : unsigned
{
    PartStructure = 1, // tracks and items
    PartEffectSets = 2,
    PartMarkers = 4,
    PartCallouts = 8,
    PartCaptions = 16,
    PartCursorEffects = 32,
    PartQuizItems = 64,
    PartTransitions = 128,
    AllParts = 255
};

enum class ElementKind
{
    None,
    Item,
    Transition, // uses the index of its item
    EffectEntry,
    Caption,
    Callout,
    CursorEffect,
    QuizItem,
    Marker
};

// The other kinds belong to the project, and are shown on every track of their type.
inline bool BelongsToTrack(ElementKind kind)
{
    return kind == ElementKind::Item || kind == ElementKind::Transition || kind == ElementKind::EffectEntry;
}
// Returns the type of the tracks that show this kind. For clips, it returns video tracks, although they also
// exist on audio tracks.
TrackType TrackTypeOf(ElementKind kind);

// Identifies an element of the content. Windows store this, and never a pointer.
struct Element
{
    explicit operator bool() const { return kind != ElementKind::None; }

    ElementKind kind = ElementKind::None;
    int index = -1;
    int track = -1; // only for items, transitions and effects
    bool operator==(const Element&) const = default;
};

struct ProjectContent
{
    static constexpr int64_t ShortestRecordMs = 100;

    // Returns the number of elements of a kind. For transitions, returns the number of items.
    int Count(ElementKind kind, int track) const;
    bool Has(const Element& element) const;
    // Markers and quizzes have no duration. A cursor effect ends at the next one or at the end of the
    // project.
    TimeSpan SpanOf(const Element& element) const;
    bool IsSound(const Element& element) const;
    // Returns the locked track that protects the element, or null if it may be changed.
    const Track* LockOf(const Element& element) const;
    // Returns the same element or track as in another state of this project, such as the state before an
    // undo. There it may have had another index. Returns nothing or -1 if it doesn't exist here.
    Element Find(Element element, const ProjectContent& other) const;
    int FindTrack(int track, const ProjectContent& other) const;
    // Returns the last cursor effect that has started, or null if there is none or if it restores the
    // recorded cursor.
    const CursorEffectItem* CursorEffectAt(int64_t ms) const;

    // Returns the visible captions, callouts or, for TrackType::Video, clips above the first video track.
    std::vector<Element> CollectOverlaysAt(TrackType type, int64_t ms) const;
    // Returns the place of one of them in the frame, or null if it has none.
    const FloatRect* OverlayRect(const Element& element) const;
    FloatRect* OverlayRect(const Element& element);

    // Like AddSound in clipedits.h, but returns the new element.
    Element AddSound(TimelineItem sound, int preferredTrack);

    void Remove(const Element& element);
    // Moves an element as far as its neighbours and the start of the timeline allow. Sounds, and clips that
    // keep their times, move to the nearest free place, which may be beyond their neighbours. Items and
    // effects remain sorted, so the returned index may differ. The other lists keep their order and may
    // become unsorted.
    Element SetStart(const Element& element, int64_t ms);
    // True for pictures, effects, captions, callouts, and cursor effects that are followed by another one.
    bool CanSetEnd(const Element& element) const;
    void SetEnd(const Element& element, int64_t ms);
    // Returns the index, or -1 if it isn't a video track.
    int InsertEffectEntry(int track, EffectEntry entry);

    // Returns the length of the project. It ends with the last clip, caption or callout. After the last clip,
    // the others are shown on black.
    int64_t GetDuration() const;

    // Returns the parts that differ.
    unsigned Differences(const ProjectContent& other) const;

    Sequence sequence;
    std::vector<MarkerItem> markers;
    std::vector<CalloutItem> callouts;
    std::vector<CaptionItem> captions;
    std::vector<CursorEffectItem> cursorEffects;
    std::vector<QuizItem> quizItems;
    // Files may contain these, and they are preserved. The editor shows only one sequence, and uses only the
    // transitions of items.
    std::vector<Sequence> furtherSequences;
    std::vector<TransitionItem> transitions;

    bool operator==(const ProjectContent&) const = default;
};

// Inserts the record before the first one that starts later. Returns the index.
template<class Record>
int InsertByTime(std::vector<Record>& list, Record record)
{
    const auto later =
        std::ranges::find_if(list, [&](auto& other) { return other.startMs > record.startMs; });
    const int index = int(later - list.begin());
    list.insert(later, std::move(record));
    return index;
}
