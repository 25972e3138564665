// Runs an effect while somebody watches it and may stop it.
#pragma once

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/pixelimage.h"

class EffectProgress
{
public:
    virtual ~EffectProgress() = default;
    // False asks to stop.
    virtual bool OnProgress(int percent) = 0;

    // False from the first time on that OnProgress has said so.
    bool Step(int percent)
    {
        if (!OnProgress(percent)) isCancelled = true;
        return !isCancelled;
    }

private:
    bool isCancelled = false;
};

// An effect may go over the image several times, and counts to 100 each time. A stopped one leaves the image
// as it was, and the result is false.
template<class Effect>
bool ApplyEffect(PixelImage& image, const Effect& effect, EffectProgress& progress)
{
    PixelImage changed = image.Copy();
    bool isWhole = progress.Step(0);
    if (isWhole) {
        const BandWatch watch([&](int percent) { return isWhole = progress.Step(percent); });
        effect.Apply(changed);
    }
    if (isWhole) image = std::move(changed);
    return isWhole;
}
