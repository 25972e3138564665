// The settings that the user can change for each effect, in the order of the page's rows.
#pragma once

#include "editor/effects/frames/effectparams.h"
#include "editor/effects/overlays/textfont.h"

struct EffectRow
{
    enum Kind
    {
        Integer,   // a slider
        Byte,      // a slider
        Real,      // a slider whose value may have a fraction
        YesNo,     // 1 or 0
        Color,     // a ColorRef
        ArgbColor, // a ColorRef too, but kept as an opaque pixel
        Place,     // an Anchor
        Font,      // through Face and SetFace
        ImageFile, // the settings' picturePath
        Pattern,   // an index into the library's patterns, chosen from their pictures
    };

    // Whatever type the block keeps it in. Sliders stay within their range.
    double Value(const EffectParams& params) const;
    void SetValue(EffectParams& params, double value) const;
    TextFont Face(const EffectParams& params) const;
    void SetFace(EffectParams& params, const TextFont& font) const;

    const char* caption;
    int offset;
    int minimum = 0, maximum = 0;
    Kind kind = Integer;
};

std::span<const EffectRow> EffectRows(int id);

// The settings as the effect is run with: the defaults for a block that does not fit, every slider in its
// range.
EffectParams UsableEffectParams(int id, const EffectParams& params);
