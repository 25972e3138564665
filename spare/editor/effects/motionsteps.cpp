#include "spare/editor/effects/motionsteps.h"

#include "editor/effects/pixels/scaling.h"

static void DrawMotionStep(PixelImage& frame, const PixelRect& area, const MotionKey& key, FloatPoint move)
{
    const PixelImage copy = frame.Part(area).Copy();
    const float width = float(copy.Width()), height = float(copy.Height());
    const Transform stretch{{},
                            {key.horizontalScale * float(frame.Width()) / width, 0},
                            {0, key.verticalScale * float(frame.Height()) / height}};
    frame.Clear(opaqueBlack);
    DrawTransformed(
        frame, frame.Bounds(),
        stretch.Then(Transform::Turn(key.angle, {})).Then(Transform::Move({width * move.x, height * move.y})),
        copy);
}

void StepMotionState(PixelImage& frame, const PixelRect& area, MotionSteps& steps)
{
    if (!steps.preset || steps.item >= steps.preset->items.size()) return;
    const std::vector<MotionKey>& keys = steps.preset->keys;
    const std::vector<FloatPoint>& points = steps.preset->items[steps.item].points;
    const MotionKey key = keys.empty() ? MotionKey() : keys[std::min(steps.key, keys.size() - 1)];
    if (steps.point < points.size()) DrawMotionStep(frame, area, key, points[steps.point]);
    if (steps.time > key.time && steps.key + 1 < keys.size()) ++steps.key;
    if (++steps.point >= points.size()) {
        steps.point = 0;
        ++steps.item;
    }
}
