// The settings of an effect that the user can change, in the order of the page's rows.
#pragma once

#include "editor/effects/frames/effectparams.h"
#include "editor/effects/overlays/textfont.h"

struct EffectRow
{
    enum Kind
    {
        Integer,   // a slider
        Byte,      // a slider
        Real,      // a slider with fractions
        YesNo,     // 1 or 0
        Color,     // a ColorRef
        ArgbColor, // a ColorRef, but stored as an opaque pixel
        Place,     // an Anchor
        Font,      // accessed through Face and SetFace
        ImageFile, // the picturePath of the settings
        Pattern,   // an index in the library's patterns
    };

    // Adds a slider for a field of the effect's settings. Unless `limits` is set, the effect also accepts
    // stored numbers outside the range of the slider.
    template<class Settings, class Field>
    EffectRow(const char* caption, Field Settings::*field, int minimum, int maximum, bool limits = true)
        : caption(caption), offset(OffsetOf(field)), minimum(minimum), maximum(maximum),
          kind(std::is_same_v<Field, float>     ? Real
               : std::is_same_v<Field, uint8_t> ? Byte
                                                : Integer),
          limits(limits)
    {
    }
    template<class Settings, class Field>
    EffectRow(const char* caption, Field Settings::*field, Kind kind, int maximum = 0)
        : caption(caption), offset(OffsetOf(field)), maximum(maximum), kind(kind)
    {
    }
    EffectRow(const char* caption, Kind kind) : caption(caption), kind(kind) {}

    template<class Settings, class Field>
    bool IsFor(Field Settings::*field) const
    {
        return offset == OffsetOf(field);
    }
    // Returns a disabled copy of the row, for effects that don't use the field.
    EffectRow Unread() const
    {
        EffectRow row = *this;
        row.isRead = false;
        return row;
    }
    // Converts the value from the type in the block. Sliders limit it to their range.
    double Value(const EffectParams& params) const;
    void SetValue(EffectParams& params, double value) const;
    TextFont Face(const EffectParams& params) const;
    void SetFace(EffectParams& params, const TextFont& font) const;

    const char* caption;
    int offset = 0; // in the block
    int minimum = 0, maximum = 0;
    Kind kind;
    bool limits = true;
    bool isRead = true;

private:
    template<class Settings, class Field>
    static int OffsetOf(Field Settings::*field)
    {
        static const Settings settings{};
        return int(reinterpret_cast<const char*>(&(settings.*field)) -
                   reinterpret_cast<const char*>(&settings));
    }
};

std::span<const EffectRow> EffectRows(int id);

// Returns the settings that are passed to the effect. They are the defaults if the block doesn't match, and
// integers are limited to the ranges of their sliders. Shapes may lie outside the frame, because the clip may
// have been cropped.
EffectParams UsableEffectParams(int id, const EffectParams& params);
