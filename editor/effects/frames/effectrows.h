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

    // A slider over a field of the effect's settings. Unless it limits them, the effect also takes stored
    // numbers outside its range.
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
    // The same row for an effect whose drawing does not read the field: it stands grey.
    EffectRow Unread() const
    {
        EffectRow row = *this;
        row.isRead = false;
        return row;
    }
    // Whatever type the block keeps it in. Sliders stay within their range.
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

// The settings as the effect is run with: the defaults for a block that does not fit, every slider of whole
// numbers that limits them in its range. A shape may lie outside the frame, since the clip can be cropped
// under it.
EffectParams UsableEffectParams(int id, const EffectParams& params);
