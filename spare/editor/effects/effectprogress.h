// Runs an effect with a progress report that can stop it.
#pragma once

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/pixelimage.h"

class EffectProgress
{
public:
    virtual ~EffectProgress() = default;
    // Returns false to stop.
    virtual bool OnProgress(int percent) = 0;

    // Returns false as soon as OnProgress has returned false.
    bool Step(int percent)
    {
        if (!OnProgress(percent)) isCancelled = true;
        return !isCancelled;
    }

private:
    bool isCancelled = false;
};

// An effect may process the image several times, and counts to 100 each time. If it is stopped, the image is
// unchanged and the result is false.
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
