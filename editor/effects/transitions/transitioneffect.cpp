/*
 * Plays a transition tick by tick. SetTarget keeps a copy of the target, and each Step puts that
 * copy back before it draws, so steps never build on each other. RenderTransition draws the steps
 * between, and the last one lays down the arranged picture itself. SetTarget and SetEffect must
 * come before Step; until then the code is 0 and there are no steps.
 */
#include "editor/effects/transitions/transitioneffect.h"

#include "editor/effects/pixels/scaling.h"
#include "editor/effects/transitions/transitionstep.h"

void RenderTransition(PixelImage& target, const PixelRect& rect, const PixelImage& picture, int code,
                      int step, int total)
{
    const PixelRect shown = rect.Common(target.Bounds());
    if (shown.IsEmpty() || !picture.IsValid() || step < 0 || step >= total || total < 2) return;
    const bool fits = picture.Width() == rect.Width() && picture.Height() == rect.Height();
    const PixelImage stretched = fits ? PixelImage() : Scaled(picture, rect.Width(), rect.Height());
    if (!fits && !stretched.IsValid()) return;
    PixelImage part = target.Part(shown);
    // The place is given relative to the visible part: a rectangle that begins at -20 keeps -20
    // there, so the picture isn't shifted.
    TransitionStep(part, rect.Moved(-shown.left, -shown.top), fits ? picture : stretched, step, total)
        .Render(code);
}

void TransitionEffect::SetTarget(PixelImage& target, SharedImage picture, const PixelRect& rect)
{
    this->target = &target;
    this->picture = std::move(picture);
    this->rect = rect;
    before = target.Copy();
}

void TransitionEffect::SetEffect(const MediaRecord& chosen)
{
    settings = chosen;
    step = held = 0;
}

bool TransitionEffect::Step()
{
    const int total = settings.duration * 10;
    if (settings.code == 0 || step >= total) return false;
    ++step;
    // The step still counts without a picture, so the preview takes the same time.
    if (!target || !picture || !picture->IsValid()) return true;
    DrawScaled(*target, target->Bounds(), before);
    if (step < total)
        RenderTransition(*target, rect, Arranged(), settings.code, step, total);
    else
        DrawScaled(*target, rect, Arranged());
    return true;
}

bool TransitionEffect::HoldTick()
{
    if (held >= settings.hold * 10) return false;
    ++held;
    return true;
}

// Returns the picture on black, in the size of the rectangle.
PixelImage TransitionEffect::Arranged() const
{
    using enum TransitionPictureMode;
    const TransitionPictureMode mode = settings.pictureMode;
    PixelImage arranged = PixelImage::Filled(rect.Width(), rect.Height(), opaqueBlack);
    const int roomX = arranged.Width(), roomY = arranged.Height();
    int width = picture->Width(), height = picture->Height();
    if (mode == Fit) {
        // The smaller ratio lets both sides fit: 400 x 300 in 200 x 200 gives 0.5, so 200 x 150.
        const double scale = std::min(double(roomX) / width, double(roomY) / height);
        width = int(width * scale + 0.5);
        height = int(height * scale + 0.5);
    } else if (mode == Stretch || (width > roomX && height > roomY)) {
        // Centred and tiled pictures are squeezed only if both sides are too large. If just one
        // is, they keep their size and are cut off.
        width = roomX;
        height = roomY;
    }
    if (mode != Tile) {
        // The position is negative for a side that is too large, which cuts both ends evenly.
        DrawScaled(arranged, PixelRect::At((roomX - width) / 2, (roomY - height) / 2, width, height),
                   *picture);
        return arranged;
    }
    for (int y = 0; y < roomY; y += height)
        for (int x = 0; x < roomX; x += width)
            DrawScaled(arranged, PixelRect::At(x, y, width, height), *picture);
    return arranged;
}
