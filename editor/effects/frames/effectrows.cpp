#include "editor/effects/frames/effectrows.h"

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"

namespace {

using enum EffectRow::Kind;

struct RowsOfEffects
{
    std::vector<int> ids;
    std::vector<EffectRow> rows;
};

// Every range holds the effect's default.
const std::vector<RowsOfEffects>& AllRows()
{
    static const std::vector<RowsOfEffects> all{
        {{0}, {{"Tilt", 4, 0, 2000, Real}, {"Scale", 0, 0, 100}}},
        {{1},
         {{"Level", 0, 0, 100, Byte},
          {"Red", 1, 0, 100, Byte},
          {"Green", 2, 0, 100, Byte},
          {"Blue", 3, 0, 100, Byte},
          {"Brightness", 4, 0, 100, Byte}}},
        {{4}, {{"Square Size", 8, 2, 200}}},
        {{5}, {{"CircleSize", 0, 1, 20}, {"Cols", 4, 2, 20}, {"Rows", 8, 2, 20}}},
        {{8}, {{"Max Count", 0, 2, 2000}}},
        {{10}, {{"Pen Size", 0, 1, 200}, {"Range", 4, -100, 100}}},
        {{11}, {{"Soft", 0, 1, 200}, {"Brightness", 4, -100, 100}, {"Contrast", 8, -100, 100}}},
        {{12}, {{"Soft", 0, 1, 200}, {"Brightness", 4, 0, 100}, {"Contrast", 8, 0, 100}}},
        {{13}, {{"Level", 0, 1, 100}}},
        {{17},
         {{"Size", 0, 1, 20},
          {"Speed", 4, -100, 100},
          {"Border", 12, 0, 1, YesNo},
          {"Vertical", 8, 0, 1, YesNo}}},
        {{18}, {{"Font", 12, 0, 0, Font}, {"Font Color", 152, 0, 0, Color}, {"Alignment", 320, 0, 8, Place}}},
        {{19}, {{"Level", 0, 3, 20}}},
        {{21},
         {{"MaxParticles", 16, 100, 500},
          {"Particle Width", 8, 1, 20},
          {"Particle Height", 12, 1, 20},
          {"Particle Image", 4, 0, 0, ImageFile}}},
        {{22}, {{"Pattern", 8, 0, 0, Pattern}}},
        {{23}, {{"From", 0, 0, 0, ArgbColor}, {"To", 4, 0, 0, ArgbColor}}},
        {{26}, {{"Max Number", 20, 1, 10}, {"Pos X", 0, 1, 100}, {"Pos Y", 4, 1, 100}}},
        {{29}, {{"Hue", 0, 0, 100}}},
        {{34}, {{"Size", 0, 1, 32}}},
        {{35, 36, 86}, {{"Level", 0, 2, 100}}},
        {{37, 68}, {{"Percent", 0, 1, 100}}},
        {{39}, {{"Level", 0, -100, 100}}},
        {{40}, {{"Level", 0, 0, 100}}},
        {{47, 48}, {{"Level", 4, 1, 100}}},
        {{50, 51}, {{"Level", 4, 100, 400}}},
        {{54}, {{"Length", 0, 1, 100}, {"Offset X", 4, -200, 200}, {"Offset Y", 8, -200, 200}}},
        {{55}, {{"Frequence", 4, 1, 40}, {"Swing", 0, 1, 40}}},
        {{56}, {{"Level", 0, -100, 0}}},
        {{65}, {{"Percent", 0, 1, 100}, {"Radius", 12, 2, 100}}},
        {{69}, {{"Percent", 0, 3, 64}}},
        {{70},
         {{"Max Count", 20, 10, 500},
          {"Move Speed", 8, 1, 20},
          {"Percent", 0, 1, 100},
          {"Max Radius", 16, 1, 100},
          {"Mix Radius", 12, 1, 20}}},
        {{71}, {{"MaxCount", 0, 10, 500}}},
        {{73},
         {{"Max Count", 0, 2, 500},
          {"Max Circle", 8, 1, 100},
          {"Speed", 12, 1, 40},
          {"X", 4, 1, 40},
          {"XMove", 16, 1, 40}}},
        {{74, 90, 91}, {{"Amplitude", 4, 1, 40}, {"Wave Length", 0, 1, 40}, {"Phase", 8, 0, 1, YesNo}}},
        {{75}, {{"Amplitude", 4, 1, 40}, {"Wave Length", 0, 1, 40}}},
        {{78}, {{"Pen Size", 0, 1, 100}, {"Rough", 4, -10, 100}}},
        {{80}, {{"Rough", 0, 0, 1, YesNo}}},
        {{82}, {{"Vertical", 4, 0, 1, YesNo}, {"Angle", 0, 1, 360}}},
        {{83},
         {{"Pivot X", 8, 0, 100}, {"Pivot Y", 12, 0, 100}, {"Slope X", 0, 0, 100}, {"Slope Y", 4, -10, 100}}},
        {{84}, {{"X", 0, 0, 100}, {"Y", 4, 0, 100}}},
        {{85}, {{"Angle", 0, 0, 360}}},
        {{87}, {{"Zoom", 0, 0, 10, Real}, {"Center X", 4, 1, 100}, {"Center Y", 8, 1, 100}}},
        {{88}, {{"Mirror Type", 0, 0, 3, Byte}, {"Level", 4, 1, 100}}},
        {{89, 93}, {{"Koeff", 4, 1, 360}, {"Max Radius", 0, 0, 40}}},
        {{92}, {{"Percent", 24, 0, 100}}},
        {{94}, {{"Angle", 8, 1, 90}, {"Curvature", 4, 1, 40}, {"SquareSize", 0, 1, 40}}},
        {{96},
         {{"Alpha", 12, 0, 100},
          {"Left", 28, 0, 100},
          {"Top", 32, 0, 100},
          {"Right", 36, 0, 100},
          {"Bottom", 40, 0, 100}}},
        {{97, 98, 99, 100, 101, 102, 103, 104, 105, 106, 107, 108},
         {{"Alpha", 24, 0, 100},
          {"Line Width", 16, 1, 100},
          {"Start X", 0, 0, 100, Real},
          {"Start Y", 4, 0, 100, Real},
          {"End X", 8, 0, 100, Real},
          {"End Y", 12, 0, 100, Real}}},
    };
    return all;
}

double InRange(const EffectRow& row, double value)
{
    if (row.minimum == row.maximum) return value;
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
    for (const auto& [ids, rows] : AllRows())
        if (std::ranges::count(ids, id) > 0) return rows;
    return {};
}

EffectParams UsableEffectParams(int id, const EffectParams& params)
{
    EffectParams usable = ReadEffectParams(id, params.block);
    usable.picturePath = params.picturePath;
    for (const EffectRow& row : EffectRows(id))
        if (row.minimum != row.maximum) row.SetValue(usable, row.Value(usable));
    return usable;
}
