// Divides clips, captions, callouts and effects in time, and joins their parts.
#pragma once

#include <cmath>
#include <optional>
#include <utility>

#include "editor/project/content/companions.h"
#include "editor/project/content/timelineitem.h"

// The place of a record may have been rounded since it was divided.
inline bool IsNearly(const FloatRect& rect, const FloatRect& other)
{
    constexpr float rounding = 0.01f;
    return std::abs(rect.x - other.x) < rounding && std::abs(rect.y - other.y) < rounding &&
           std::abs(rect.width - other.width) < rounding && std::abs(rect.height - other.height) < rounding;
}

// Returns the record at another time. If it gets another length, the lead-in and lead-out become part of it.
template<class Record>
Record WithSpan(Record record, TimeSpan span)
{
    const TimeSpan old = record.Span();
    record.startMs += span.startMs - old.startMs;
    if (span.LengthMs() == old.LengthMs()) return record;
    record.startMs = span.startMs;
    record.durationMs = span.LengthMs();
    if constexpr (requires { record.leadMs; }) record.leadMs = record.tailMs = 0;
    return record;
}

// Returns a part of the record. Whatever changes while the record is shown, like a motion, must continue from
// part to part. Otherwise, the parts of a callout that covers a password would each fade out over it.
template<class Record>
Record PartOf(Record record, TimeSpan part)
{
    if constexpr (requires { record.motionBeforeMs; })
        if (!record.style.motionName.empty()) {
            record.motionBeforeMs += part.startMs - record.Span().startMs;
            record.motionAfterMs += record.Span().endMs - part.endMs;
        }
    return WithSpan(std::move(record), part);
}
inline TimelineItem PartOf(const TimelineItem& clip, TimeSpan part)
{
    return clip.Part(part.startMs, part.endMs);
}

// Returns both as one record if they are parts of one.
template<class Record>
std::optional<Record> WholeOf(const Record& first, const Record& next)
{
    const TimeSpan span{first.Span().startMs, next.Span().endMs};
    Record whole = WithSpan(first, span), other = WithSpan(next, span);
    whole.exactEdges.endMs = next.exactEdges.endMs;
    other.exactEdges = whole.exactEdges;
    if constexpr (requires { whole.motionBeforeMs; }) {
        whole.motionAfterMs = next.motionAfterMs;
        if (next.motionBeforeMs > first.motionBeforeMs) other.motionBeforeMs = first.motionBeforeMs;
    }
    if constexpr (requires { IsNearly(whole.rect, other.rect); })
        if (IsNearly(whole.rect, other.rect)) other.rect = whole.rect;
    return whole == other ? std::optional(std::move(whole)) : std::nullopt;
}
inline std::optional<TimelineItem> WholeOf(const TimelineItem& first, const TimelineItem& next)
{
    TimelineItem whole = first;
    whole.lengthMs += next.lengthMs;
    whole.sourceRangeMs += next.sourceRangeMs;
    whole.TakeEndOf(next);
    TimelineItem part = PartOf(whole, next.Span());
    FloatRect& place = part.pictureProps.placement;
    if (IsNearly(place, next.pictureProps.placement)) place = next.pictureProps.placement;
    return part == next ? std::optional(std::move(whole)) : std::nullopt;
}
