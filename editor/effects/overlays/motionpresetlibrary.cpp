#include "editor/effects/overlays/motionpresetlibrary.h"

#include <cmath>

#include "common/text/table.h"
#include "editor/effects/overlays/numberlist.h"
#include "editor/effects/pixels/pixel.h"

namespace {

// Format: "kind,start,count;x,y;x,y...".
MotionPathItem ParsePathItem(std::string_view text)
{
    const CStringArray parts = SplitAnyOfToList(text, ";", true);
    if (parts.empty()) return {};
    const std::vector<double> header = NumberList(parts[0], ",", 3);
    MotionPathItem item{uint8_t(Truncated(header[0])), float(header[1])};
    item.points.resize(std::clamp(Truncated(header[2]), 0, 10000));
    for (size_t i = 1; i < parts.size() && i <= item.points.size(); ++i) {
        const std::vector<double> point = NumberList(parts[i], ",", 2);
        item.points[i - 1] = {float(point[0]), float(point[1])};
    }
    return item;
}

MotionKey ParseKey(std::string_view text)
{
    const std::vector<double> key = NumberList(text, ",", 5);
    return {float(key[0]), float(key[1]), float(key[2]), Truncated(key[3]), Truncated(key[4])};
}

FloatPoint PlaceOnPath(const std::vector<FloatPoint>& points, float part, const PixelRect& frame,
                       FloatPoint own)
{
    const auto inFrame = [&](FloatPoint point) {
        return FloatPoint{Truncated(point.x) == -1 ? own.x : frame.left + Truncated(frame.Width() * point.x),
                          Truncated(point.y) == -1 ? own.y : frame.top + Truncated(frame.Height() * point.y)};
    };
    const int count = int(points.size());
    const FloatPoint reached = inFrame(points[std::clamp(Truncated(part * count), 0, count - 1)]);
    if (count != 2) return reached;
    const FloatPoint between = reached + (inFrame(points[1]) - reached) * part;
    return {float(Truncated(between.x)), float(Truncated(between.y))};
}

} // namespace

void MotionPresetLibrary::Load(const CStringArray& lines, const CString& folder)
{
    for (const CStringArray& fields : ParseCommentedLines(lines, 4, Comments::Anywhere)) {
        if (fields[2].empty()) continue;
        MotionPreset& preset =
            entries.emplace_back(MotionPreset{{fields[0], fields[1], folder + "\\" + fields[1] + ".dat"}});
        if (entries.size() == 1) continue;
        for (const CString& item : SplitString(fields[2], " ")) preset.items.push_back(ParsePathItem(item));
        for (const CString& motionKey : SplitString(fields[3], ";"))
            preset.keys.push_back(ParseKey(motionKey));
    }
}

std::optional<MotionKey> InterpolateKeyframes(float time, std::span<const MotionKey> keys)
{
    for (size_t i = 0; i + 1 < keys.size(); ++i) {
        const MotionKey &from = keys[i], &to = keys[i + 1];
        if (!(from.time <= time && time < to.time)) continue;
        const float part = (time - from.time) / (to.time - from.time);
        const auto between = [&](auto field) { return from.*field + (to.*field - from.*field) * part; };
        return MotionKey{time, between(&MotionKey::horizontalScale), between(&MotionKey::verticalScale),
                         Truncated(between(&MotionKey::angle)),
                         ClampByte(Truncated(between(&MotionKey::opacity)))};
    }
    return {};
}

std::optional<FloatPoint> EvaluateMotionPath(float time, std::span<const MotionPathItem> items,
                                             const PixelRect& frame, FloatPoint ownPlace)
{
    for (size_t i = 0; i < items.size(); ++i) {
        const MotionPathItem& item = items[i];
        const float length = i + 1 < items.size() ? items[i + 1].start - item.start : 1;
        if (!(item.start <= time && time < item.start + length)) continue;
        if (item.kind != 1 || item.points.empty()) return {};
        if (1 - time < 0.000001f && item.points.size() > 1 && Truncated(item.points[1].y) == -1)
            return ownPlace;
        return PlaceOnPath(item.points, (time - item.start) / length, frame, ownPlace);
    }
    return {};
}

MovedOverlay ApplyMotion(const MotionState& motion, const PixelRect& rect, const PixelRect& frame)
{
    if (!motion.preset) return {rect};
    const float time = std::clamp(motion.time, 0.f, 0.9999f);
    const FloatPoint own{float(rect.left + rect.Width() / 2), float(rect.top + rect.Height() / 2)};
    const std::optional<FloatPoint> place =
        motion.preset->items.empty() ? own : EvaluateMotionPath(time, motion.preset->items, frame, own);
    if (!place) return {};
    const MotionKey key = InterpolateKeyframes(time, motion.preset->keys).value_or(MotionKey{});
    const int width = Truncated(std::round(rect.Width() * key.horizontalScale));
    const int height = Truncated(std::round(rect.Height() * key.verticalScale));
    return {PixelRect::At(Truncated(place->x) - width / 2, Truncated(place->y) - height / 2, width, height),
            key.angle, AlphaOfPercent(key.opacity), key.horizontalScale};
}
