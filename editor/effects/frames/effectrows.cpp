/*
 * Translates between the bytes of a settings block and the numbers that the rows show. Reading and
 * writing both pass through `InRange`, and `UsableEffectParams` uses the pair to limit a whole
 * block before drawing.
 */
#include "editor/effects/frames/effecttype.h"

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"

namespace {

double InRange(const EffectRow& row, double value)
{
    // Equal limits mean that the row has no range, as for colours.
    if (row.minimum == row.maximum) return value;
    // A stored float may be NaN, which fails the comparison and becomes the minimum.
    return value >= row.minimum ? std::min<double>(value, row.maximum) : row.minimum;
}

} // namespace

double EffectRow::Value(const EffectParams& params) const
{
    switch (kind) {
    case Byte:
        return InRange(*this, params.Get<uint8_t>(offset));
    case Real:
        return InRange(*this, params.Get<float>(offset));
    case YesNo:
        return params.Get(offset) != 0;
    case Color:
        return params.Get(offset) & 0xFFFFFF;
    case ArgbColor:
        return ToColorRef(params.Get<Pixel>(offset));
    default:
        return InRange(*this, params.Get(offset));
    }
}

void EffectRow::SetValue(EffectParams& params, double value) const
{
    value = InRange(*this, value);
    if (kind == Byte)
        params.Set(offset, uint8_t(value));
    else if (kind == Real)
        params.Set(offset, float(value));
    else if (kind == ArgbColor)
        params.Set(offset, FromColorRef(Truncated(value)));
    else if (kind != Font && kind != ImageFile)
        params.Set(offset, Truncated(value));
}

TextFont EffectRow::Face(const EffectParams& params) const
{
    return FromStored(params.Get<StoredTextFont>(offset));
}

void EffectRow::SetFace(EffectParams& params, const TextFont& font) const
{
    params.Set(offset, ToStored(font));
}

std::span<const EffectRow> EffectRows(int id)
{
    const EffectType* type = FindEffectType(id);
    return type ? std::span<const EffectRow>(type->rows) : std::span<const EffectRow>();
}

EffectParams UsableEffectParams(int id, const EffectParams& params)
{
    // Only the block is passed, so its length has to match exactly; the path is added afterwards.
    EffectParams usable = ReadEffectParams(id, params.block);
    usable.picturePath = params.picturePath;
    // Reading and writing back limits the number: 500 columns in a grid become 20. Fractions are
    // left alone, so shapes keep places outside the frame.
    for (const EffectRow& row : EffectRows(id))
        if (row.limits && row.minimum != row.maximum && row.kind != EffectRow::Real)
            row.SetValue(usable, row.Value(usable));
    return usable;
}
