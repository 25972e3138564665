// The frame effects: their names, the pictures that some of them use, and the function that applies one.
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
    // Changes the frame or replaces it, possibly by one of another size. The rectangle is in pixels of
    // the frame, and many effects ignore it. Random numbers depend only on the position on the timeline,
    // so the same position always results in the same picture. Any id and any settings can be passed safely.
    // If the frame is only a part of a picture, `pictureSide` is the longer side of the whole picture.
    void ApplyEffect(int id, const EffectParams& params, PixelImage& frame, const PixelRect& rect,
                     int64_t positionMs, int pictureSide = 0) const;
    // Returns false for free numbers and for effects that draw nothing. They aren't offered to the user.
    static bool IsOffered(int id);
    // Returns false for effects that always change the whole frame.
    static bool UsesRect(int id);
    // Returns whether the effect moves, copies or scales parts of the picture.
    static bool MovesPixels(int id);
    // Returns whether the effect draws a shape whose place is in its ShapeSettings.
    static bool IsPlacedBySettings(int id);
    // Returns whether the effect hides what is below it.
    static bool Covers(int id);
    // Returns true for effects that enlarge their rectangle to the whole frame.
    static bool IsZoom(int id);
    // Returns true for the other effects that use a rectangle.
    static bool WorksInsideRect(int id) { return UsesRect(id) && !IsZoom(id); }

    // Returns an empty text for an unknown id.
    CString TypeKeyOf(int id) const { return size_t(id) < typeKeys.size() ? typeKeys[id] : CString(); }

    std::vector<LibraryEntry> entries; // by id; the key is the name of a new effect
    CStringArray typeKeys;             // by id; projects store the key of an effect whose properties were set
    std::vector<EffectPattern> patterns;
    SharedImage defaultImage;
};

// Adjusts the colours of a clip. Each value ranges from -100 to 100.
void AdjustColors(PixelImage& frame, int brightness, int contrast, int hue, int saturation);
