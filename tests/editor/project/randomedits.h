// Random edits of every kind, also with invalid arguments, and the conditions that must be true after each of
// them.
#pragma once

#include <functional>
#include <random>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/followers.h"
#include "tests/editor/project/samplecontent.h"

// Each call makes at most one edit. All choices come from the given generator, so in one build the
// same seed and the same starting content repeat a failure.
inline void EditAtRandom(ProjectContent& content, std::mt19937& random)
{
    // The result is from 0 to limit - 1. The limit must be above 0, which is why the callers add
    // to counts that may be 0.
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    Sequence& sequence = content.sequence;
    // With 3 tracks this gives -1 to 3, so there is one invalid track on either side.
    const auto anyTrack = [&] { return below(sequence.TrackCount() + 2) - 1; };
    // With a duration of 10000 this gives -5000 to 24999.
    const auto anyTime = [&] { return int64_t(below(int(sequence.GetDuration()) + 20000)) - 5000; };
    // Count is also called with invalid tracks and must cope with them.
    const int track = anyTrack(), index = below(content.Count(ElementKind::Item, track) + 2) - 1;
    const auto kind = ElementKind(below(int(ElementKind::Marker) + 1));
    const Element element{kind, below(content.Count(kind, track) + 1), track};
    // The operations on tracks and elements get ms, which may be negative, and have to deal with
    // it. Elements that are inserted directly get start, which is never below 0.
    const int64_t ms = anyTime(), start = std::max<int64_t>(ms, 0), length = 1 + below(9000);
    // This is null if the track or the index is invalid, so the edits test it first. Only one edit
    // runs, so the pointer can't be outdated by another.
    TimelineItem* item = sequence.GetItem(track, index);

    const std::function<void()> edits[]{
        [&] { AddItem(sequence, track, Clip(ItemKind(below(3)), ms, length)); },
        [&] {
            // There are two or three items: the film and one or two sounds of equal length, which
            // may differ from that of the film.
            std::vector items(2 + below(2), Clip(ItemKind::Audio, 0, 1 + below(9000)));
            items[0] = Clip(ItemKind::Video, 0, length);
            if (sequence.TrackCount() < 12) AddMedia(content, track, ms, items);
        },
        [&] {
            // The track is used as an index here, so it has to be checked first.
            if (sequence.GetTrack(track)) sequence.tracks[track].SplitAt(ms);
        },
        [&] { MoveItem(sequence, track, index, anyTrack(), below(8) - 1); },
        [&] {
            // This pastes the last two thirds: of an item from 300 to 1200, the part from 600 to
            // 1200.
            if (item)
                PasteItem(sequence, item->Part(item->startMs + item->lengthMs / 3, item->EndMs()), anyTrack(),
                          index);
        },
        [&] { content.Remove(element); },
        [&] {
            content.Remove({ElementKind::Item, index, track});
        },
        [&] { content.SetStart(element, ms); },
        [&] { content.SetEnd(element, ms); },
        [&] { content.InsertEffectEntry(track, {.startMs = start, .params = DefaultEffectParams(0)}); },
        [&] { InsertByTime(content.captions, {.startMs = start}); },
        [&] { InsertByTime(content.callouts, {.startMs = start, .text = "Look"}); },
        [&] { InsertByTime(content.cursorEffects, {.startMs = start}); },
        [&] { InsertByTime(content.quizItems, {.startMs = start}); },
        [&] {
            InsertByTime(content.markers, {start, "Marker"});
        },
        [&] {
            // The transition may be longer than the item itself.
            if (item && item->itemKind != ItemKind::Audio) item->itemTransition = {"Wipe", 2, length};
        },
        [&] {
            // Three times out of four nothing happens, so tracks change less often than their
            // contents.
            if (below(4)) return;
            if (sequence.TrackCount() > 6)
                sequence.RemoveTrack(track);
            else
                sequence.AddTrack(track, below(2) ? TrackType::Video : TrackType::Audio);
        },
    };
    // The arguments above are drawn whether or not the chosen edit uses them.
    edits[below(std::size(edits))]();
}

// Returns an empty text if the content is valid.
inline CString FaultOf(const ProjectContent& content)
{
    for (int track = 0; track < content.sequence.TrackCount(); ++track) {
        const Track& row = content.sequence.tracks[track];
        // Starting at 0 lets one comparison find both a negative start and an overlap. Items may
        // touch: one may start at 1000 where the last one ended.
        int64_t end = 0;
        for (const TimelineItem& item : row.items) {
            if (item.startMs < end) return "items overlap or start before 0";
            if (item.lengthMs <= 0 || item.trimInMs < 0 || item.sourceRangeMs < 0) return "an item is empty";
            end = item.EndMs();
        }
        if (!std::ranges::is_sorted(row.effectSet.entries, {}, &EffectEntry::startMs))
            return "effects out of order";
        for (int kind = 1; kind <= int(ElementKind::Marker); ++kind)
            for (int i = 0; i < content.Count(ElementKind(kind), track); ++i) {
                const TimeSpan span = content.SpanOf({ElementKind(kind), i, track});
                // A caption that starts at -1 has no time yet and is valid. Its end still must not
                // be before its start.
                const bool untimed = ElementKind(kind) == ElementKind::Caption && span.startMs == -1;
                if ((span.startMs < 0 && !untimed) || span.endMs < span.startMs) return "a negative time";
            }
    }
    return {};
}
