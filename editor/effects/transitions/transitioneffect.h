// Transitions reveal a picture, step by step, over what a target already shows.
#pragma once

#include "editor/effects/pixels/pixelimage.h"
#include "editor/effects/transitions/mediarecord.h"

constexpr int transitionCount = 44; // the codes run from 1

// Step `step` of `total` inside the rectangle, over which the picture is stretched; one that has this size
// already is used as it is. From step `total` on, and for an unknown code, nothing is drawn.
void RenderTransition(PixelImage& target, const PixelRect& rect, const PixelImage& picture, int code,
                      int step, int total);

// A transition as a preview runs it, a step at each tick of a timer.
class TransitionEffect
{
public:
    // Keeps what the target shows now: every step begins from that. The target must stay.
    void SetTarget(PixelImage& target, SharedImage picture, const PixelRect& rect);
    // Starts anew, for ten steps to each unit of the duration.
    void SetEffect(TransitionPictureMode mode, int code, int duration);
    // Draws the next step, the whole picture at the last. False when there was none left.
    bool Step();
    // True for thirty more ticks, for which the end stays in sight.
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
