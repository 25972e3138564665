// Transitions show a picture step by step over the content of a target.
#pragma once

#include "editor/effects/pixels/pixelimage.h"
#include "editor/effects/transitions/mediarecord.h"

// The codes start at 1. Projects store them, so add new transitions only at the end.
constexpr int transitionCount = 44;

// Draws step `step` of `total` inside the rectangle, to which the picture is scaled if necessary. Draws
// nothing from step `total` on, and for an unknown code.
void RenderTransition(PixelImage& target, const PixelRect& rect, const PixelImage& picture, int code,
                      int step, int total);

// Plays a transition for a preview, with one step for each tick of a timer.
class TransitionEffect
{
public:
    // Saves the content of the target for drawing each step. The target must outlive this object.
    void SetTarget(PixelImage& target, SharedImage picture, const PixelRect& rect);
    // Starts again, with ten steps for each unit of the duration.
    void SetEffect(const MediaRecord& chosen);
    // Draws the next step. The last one is the whole picture. Returns false if there was none left.
    bool Step();
    // Returns true as long as the result stays visible, with ten ticks for each unit of `hold`.
    bool HoldTick();

private:
    PixelImage Arranged() const;

    PixelImage* target = nullptr;
    PixelImage before;
    SharedImage picture;
    PixelRect rect;
    MediaRecord settings;
    int step = 0, held = 0;
};
