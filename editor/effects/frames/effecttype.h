// Describes a frame effect. Each source file of a group of effects has a table of them.
#pragma once

#include <functional>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/pixels/randomnumbers.h"

// Several threads draw different frames at the same time, so a drawing function must not keep anything
// between two calls.
struct EffectCall
{
    PixelImage Area() const { return frame.Part(rect); }
    EffectCall OnWholeFrame() const
    {
        return {frame, frame.Bounds(), params, library, positionMs, pictureSide};
    }
    // Particles and grain change once per second.
    int64_t Second() const { return positionMs / 1000; }

    PixelImage& frame;    // never empty
    const PixelRect rect; // inside the frame; may be empty
    const EffectParams& params;
    const EffectLibrary& library;
    const int64_t positionMs;
    const int pictureSide; // the longer side of the picture before it was cropped, in pixels of the frame
};

enum EffectTraits : unsigned
{
    UsesRect = 1, // changes only the rectangle that the user draws; other effects change the whole frame
    // Moves parts of the picture, like a zoom. Such effects are applied last, so that what blurs a place
    // still finds it.
    MovesPixels = 2,
    // Draws a shape whose place is in its ShapeSettings. The rectangle that the user draws only sets their
    // scale.
    PlacedBySettings = 4,
    // Hides what is below it, maybe a password. So it also hides the pressed keys, the text and the image of
    // a recording, which are drawn after all other effects.
    Covers = 8,
};

struct EffectType
{
    // Takes the default settings, and the rows with which the user can change them.
    template<class Settings>
    EffectType(EffectId::Value id, unsigned traits,
               std::type_identity_t<void (*)(const EffectCall&, const Settings&)> routine,
               const Settings& defaults, std::vector<EffectRow> rows = {})
        : id(id), traits(traits), rows(std::move(rows))
    {
        if (routine) draw = [routine](const EffectCall& call) { routine(call, call.params.As<Settings>()); };
        params.block.resize(sizeof defaults);
        params.Store(defaults);
    }
    EffectType(EffectId::Value id, unsigned traits, void (*routine)(const EffectCall&))
        : id(id), traits(traits), draw(routine)
    {
    }

    EffectId::Value id;
    unsigned traits;                             // EffectTraits
    std::function<void(const EffectCall&)> draw; // empty if the effect draws nothing
    EffectParams params;
    std::vector<EffectRow> rows;
};

// Returns null for a free number.
const EffectType* FindEffectType(int id);

std::vector<EffectType> ColorEffects();
std::vector<EffectType> FilterEffects();
std::vector<EffectType> LayoutEffects();
std::vector<EffectType> DrawnEffects();
std::vector<EffectType> ParticleEffects();
