// The frame effects: their names, the pictures that some of them draw, and the way to run one.
#pragma once

#include "editor/effects/frames/effectparams.h"
#include "editor/effects/libraryentry.h"
#include "editor/effects/pixels/pixelimage.h"

struct EffectPattern : LibraryEntry
{
    SharedImage picture;
};

struct EffectLibrary
{
    // Changes the frame in place or puts another in its place, which may have another size. The rectangle is
    // in pixels of the frame; many effects take the whole frame whatever it says. Chance comes from the
    // position on the timeline, so the same position always gives the same picture. Any id and any settings
    // are safe.
    void ApplyEffect(int id, const EffectParams& params, PixelImage& frame, const PixelRect& rect,
                     int64_t positionMs) const;
    // False for the ids that are kept free, or have nothing to draw: choosers leave them out.
    static bool IsOffered(int id);
    // False for those that take the whole frame whatever the rectangle says.
    static bool UsesRect(int id);
    // Whether it moves, copies or scales what the frame shows.
    static bool MovesPixels(int id);
    // These enlarge their rectangle to the whole frame.
    static bool IsZoom(int id) { return id == EffectId::Zoom || id == EffectId::CloseUp; }
    // The others that have a rectangle.
    static bool WorksInsideRect(int id) { return UsesRect(id) && !IsZoom(id); }

    std::vector<LibraryEntry> entries; // by id; the key is the name that a new effect gets
    std::vector<EffectPattern> patterns;
    SharedImage defaultImage;
};

// The colour adjustment of a clip; each value runs from -100 to 100.
void AdjustColors(PixelImage& frame, int brightness, int contrast, int hue, int saturation);
