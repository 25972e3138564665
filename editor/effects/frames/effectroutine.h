// What the routines of the frame effects have in common. Each family keeps its own table of them.
#pragma once

#include <map>

#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/pixels/randomnumbers.h"

struct EffectCall
{
    // The number at that offset of the settings. Those with a row are in its range.
    int operator[](int offset) const { return std::clamp(params.Get(offset), -(1 << 16), 1 << 16); }
    int Byte(int offset) const { return params.Get<uint8_t>(offset); }
    float Real(int offset) const { return params.Get<float>(offset); }

    PixelImage Area() const { return frame.Part(rect); }
    EffectCall OnWholeFrame() const { return {frame, frame.Bounds(), params, library, positionMs}; }
    // Particles and grain change once a second.
    int64_t Second() const { return positionMs / 1000; }

    PixelImage& frame;    // never empty
    const PixelRect rect; // inside the frame; may be empty
    const EffectParams& params;
    const EffectLibrary& library;
    const int64_t positionMs;
};

using EffectRoutine = void (*)(const EffectCall& call);
using EffectRoutines = std::map<int, EffectRoutine>; // by id

EffectRoutines ColorRoutines();
EffectRoutines FilterRoutines();
EffectRoutines LayoutRoutines();
EffectRoutines DrawnRoutines();
EffectRoutines ParticleRoutines();
