// All that a project's film is made of, as a value: a snapshot for Undo is a copy, and so is what a thread
// works on. Nothing in this folder needs Windows, opens a file or tells anybody of a change.
#pragma once

#include <algorithm>

#include "editor/project/content/sequence.h"

// The parts of the content, as bits. Each has a file of its own.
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
    Transition, // with the index of its item
    EffectEntry,
    Caption,
    Callout,
    CursorEffect,
    QuizItem,
    Marker
};

// The others are the project's, and every track of their type shows them.
inline bool BelongsToTrack(ElementKind kind)
{
    return kind == ElementKind::Item || kind == ElementKind::Transition || kind == ElementKind::EffectEntry;
}
// The type of the tracks that show elements of a kind; clips are on audio tracks too.
TrackType TrackTypeOf(ElementKind kind);

// Names one thing of the content: windows keep this, never a pointer.
struct Element
{
    explicit operator bool() const { return kind != ElementKind::None; }

    ElementKind kind = ElementKind::None;
    int index = -1;
    int track = -1; // counts for items, transitions and effect entries only
    bool operator==(const Element&) const = default;
};

struct TimeSpan
{
    int64_t startMs = 0, endMs = 0;
    bool operator==(const TimeSpan&) const = default;
};

struct ProjectContent
{
    static constexpr int64_t ShortestRecordMs = 100;

    // How many there are of a kind. Transitions are counted by their items.
    int Count(ElementKind kind, int track) const;
    bool Has(const Element& element) const;
    // A marker and a quiz end where they start; a cursor effect lasts until the next one or the film's end.
    TimeSpan SpanOf(const Element& element) const;
    // The cursor effect that began last; null when none has, or when the recording's own look has come back.
    const CursorEffectItem* CursorEffectAt(int64_t ms) const;

    // Pictures over the first video track (for TrackType::Video), captions or callouts that show at the time.
    std::vector<Element> CollectOverlaysAt(TrackType type, int64_t ms) const;
    // Where one of them lies in the frame; null for what has no place.
    const FloatRect* OverlayRect(const Element& element) const;
    FloatRect* OverlayRect(const Element& element);

    void Remove(const Element& element);
    // Moves an element as far as its neighbours and the start of the timeline allow. Effect entries stay in
    // order, so it may have another index afterwards; the other lists keep theirs, and so may be out of
    // order.
    Element SetStart(const Element& element, int64_t ms);
    // For pictures, effect entries, captions, callouts, and cursor effects that another one follows.
    bool CanSetEnd(const Element& element) const;
    void SetEnd(const Element& element, int64_t ms);
    // Its index; -1 when that is no video track.
    int InsertEffectEntry(int track, EffectEntry entry);

    // The parts in which the other one differs.
    unsigned Differences(const ProjectContent& other) const;

    Sequence sequence;
    std::vector<MarkerItem> markers;
    std::vector<CalloutItem> callouts;
    std::vector<CaptionItem> captions;
    std::vector<CursorEffectItem> cursorEffects;
    std::vector<QuizItem> quizItems;
    // A file may hold these. They are only kept: the editor shows one sequence, and a transition that counts
    // is its item's.
    std::vector<Sequence> furtherSequences;
    std::vector<TransitionItem> transitions;

    bool operator==(const ProjectContent&) const = default;
};

// Before the first record that starts later. Returns the index.
template<class Record>
int InsertByTime(std::vector<Record>& list, Record record)
{
    const auto later =
        std::ranges::find_if(list, [&](auto& other) { return other.startMs > record.startMs; });
    const int index = int(later - list.begin());
    list.insert(later, std::move(record));
    return index;
}
