// Frame effects that blur, trace edges and distort the picture.
#include "editor/effects/frames/effecttype.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/distortioneffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

void Sketch(const EffectCall& call, const SketchSettings& settings)
{
    PencilSketchEffect{settings.penSize, settings.contrast}.Apply(call.frame);
}

void Glow(const EffectCall& call, const GlowSettings& settings)
{
    SoftGlowEffect{settings.radius, settings.brightness, settings.contrast}.Apply(call.frame);
}

void Jitter(const EffectCall& call, const LevelSettings& settings)
{
    RowJitterEffect{settings.level, call.positionMs}.Apply(call.frame);
}

void Scatter(const EffectCall& call, const LevelSettings& settings)
{
    ScatterEffect{settings.level, call.positionMs}.Apply(call.frame);
}

template<bool blends>
void Edges(const EffectCall& call)
{
    SobelEdgeFilter{blends}.Apply(call.frame);
}

// Blurs only the rectangle, for example to hide a password. The deviation is a share of the picture, because
// letters have more pixels in a larger one. At the largest level, letters of a tenth of the picture's height
// can't be read.
void Blur(const EffectCall& call, const LevelSettings& size)
{
    constexpr double largestLevel = 32, largestShare = 1 / 32.0;
    PixelImage area = call.Area();
    WideBlurEffect{call.pictureSide * largestShare * size.level / largestLevel}.Apply(area);
}

void Outlines(const EffectCall& call)
{
    PixelImage area = call.Area();
    Filter(area, {-1, -1, -1, -1, 8, -1, -1, -1, -1}, -1, 255);
}

void Relief(const EffectCall& call, const LevelSettings& settings)
{
    RemapPixels(call.frame, [floor = AlphaOfPercent(settings.level)](const PixelImage& copy, int x, int y) {
        const Pixel pixel = copy.Row(y)[x];
        if (x == 0 || y == 0) return pixel;
        return EachChannel(pixel, [&](auto channel) {
            return std::clamp(std::abs(channel(pixel) - channel(copy.Row(y - 1)[x - 1]) + 128), floor, 255);
        });
    });
}

void BulgeArea(const EffectCall& call, const CircleSettings& settings)
{
    PixelImage area = call.Area();
    Bulge(area, 0, settings.strength);
}

void SwirlFrame(const EffectCall& call, const CircleSettings& settings)
{
    Swirl(call.frame, settings.radius, settings.strength);
}

void WrapFrame(const EffectCall& call, const CircleSettings& settings)
{
    WrapPolar(call.frame, settings.radius, settings.strength);
}

void SwirlIntoArea(const EffectCall& call)
{
    PixelImage swirled = call.frame.Copy();
    Swirl(swirled, 0, 100);
    DrawScaled(call.frame, call.rect, swirled);
}

// Offsets are percentages of the distance from the centre to the edge.
void RadialBlur(const EffectCall& call, const RadialBlurSettings& settings)
{
    RadialBlurEffect{PercentOf(call.frame.Width(), settings.length), settings.offsetX / 100.0,
                     settings.offsetY / 100.0}
        .Apply(call.frame);
}

void Flag(const EffectCall& call, const FlagSettings& settings)
{
    ColumnWaveEffect{settings.depth, settings.waves}.Apply(call.frame);
}

void Wave(const EffectCall& call, const WaveSettings& settings)
{
    WaveEffect{settings.wavelength, settings.amplitude, settings.phase != 0}.Apply(call.frame);
}

void Ripple(const EffectCall& call, const WaveSettings& settings)
{
    RippleEffect{settings.wavelength, settings.amplitude, 0}.Apply(call.frame);
}

void WaterRings(const EffectCall& call, const WaveSettings& settings)
{
    RippleEffect{settings.wavelength, settings.amplitude, settings.phase / 100.0}.Apply(call.frame);
}

void GlassTiles(const EffectCall& call, const GlassTileSettings& settings)
{
    TangentWaveEffect{settings.size, settings.curvature, settings.degrees}.Apply(call.frame);
}

void Sphere(const EffectCall& call, const SphereSettings& settings)
{
    SphereRemap(call.frame, settings.coarse == 0);
}

void SkewArea(const EffectCall& call, const SkewSettings& settings)
{
    PixelImage area = call.Area();
    Skew(area, settings.slopeX / 100.0, settings.slopeY / 100.0, settings.pivotX, settings.pivotY,
         settings.smooth != 0);
}

} // namespace

std::vector<EffectType> FilterEffects()
{
    const std::vector<EffectRow> bulgeRows{{"Level", &CircleSettings::strength, 100, 400}};
    const std::vector<EffectRow> circleRows{{"Strength", &CircleSettings::strength, 1, 360},
                                            {"Max Radius", &CircleSettings::radius, 0, 40}};
    const std::vector<EffectRow> rippleRows{{"Amplitude", &WaveSettings::amplitude, 1, 40},
                                            {"Wavelength", &WaveSettings::wavelength, 1, 40}};
    std::vector<EffectRow> waveRows = rippleRows;
    waveRows.emplace_back("Phase", &WaveSettings::phase, EffectRow::YesNo, 1);
    return {
        {EffectId::PencilSketch,
         0,
         Sketch,
         SketchSettings{.penSize = 5, .contrast = 5},
         {{"Pen Size", &SketchSettings::penSize, 1, 200}, {"Range", &SketchSettings::contrast, -100, 100}}},
        {EffectId::SoftGlow,
         0,
         Glow,
         GlowSettings{.radius = 10, .brightness = 10, .contrast = 10},
         {{"Softness", &GlowSettings::radius, 1, 200},
          {"Brightness", &GlowSettings::brightness, -100, 100},
          {"Contrast", &GlowSettings::contrast, -100, 100}}},
        {EffectId::BrightGlow,
         0,
         Glow,
         GlowSettings{.radius = 10, .brightness = 20, .contrast = 50},
         {{"Softness", &GlowSettings::radius, 1, 200},
          {"Brightness", &GlowSettings::brightness, 0, 100},
          {"Contrast", &GlowSettings::contrast, 0, 100}}},
        {EffectId::Jitter,
         MovesPixels,
         Jitter,
         LevelSettings{10},
         {{"Level", &LevelSettings::level, 1, 100}}},
        {EffectId::Outlines, UsesRect, Outlines},
        {EffectId::Blur,
         UsesRect | Covers,
         Blur,
         LevelSettings{32},
         {{"Size", &LevelSettings::level, 1, 32}}},
        {EffectId::Relief, 0, Relief, LevelSettings{50}, {{"Percent", &LevelSettings::level, 1, 100}}},
        {EffectId::NeonEdges, 0, Edges<true>},
        {EffectId::LittlePlanet, MovesPixels, [](const EffectCall& call) { WrapPolar(call.frame, 0, 100); }},
        {EffectId::Bulge, UsesRect | MovesPixels, BulgeArea, CircleSettings{.strength = 200}, bulgeRows},
        {EffectId::Lens, UsesRect | MovesPixels, BulgeArea, CircleSettings{.strength = 200}, bulgeRows},
        {EffectId::Twirl, UsesRect | MovesPixels, SwirlIntoArea},
        {EffectId::RadialBlur,
         MovesPixels,
         RadialBlur,
         RadialBlurSettings{.length = 10},
         {{"Length", &RadialBlurSettings::length, 1, 100},
          {"Offset X", &RadialBlurSettings::offsetX, -200, 200},
          {"Offset Y", &RadialBlurSettings::offsetY, -200, 200}}},
        {EffectId::Flag,
         MovesPixels,
         Flag,
         FlagSettings{.depth = 20, .waves = 20},
         {{"Frequency", &FlagSettings::waves, 1, 40}, {"Swing", &FlagSettings::depth, 1, 40}}},
        {EffectId::FrostedGlass,
         MovesPixels,
         Scatter,
         LevelSettings{10},
         {{"Percent", &LevelSettings::level, 3, 64}}},
        {EffectId::Wave, MovesPixels, Wave, WaveSettings{.wavelength = 30, .amplitude = 10, .phase = 1},
         waveRows},
        {EffectId::Ripple, MovesPixels, Ripple, WaveSettings{.wavelength = 10, .amplitude = 20, .phase = 1},
         rippleRows},
        {EffectId::Fisheye, MovesPixels, [](const EffectCall& call) { FisheyeRemap(call.frame, 100); }},
        {EffectId::FineSketch,
         0,
         Sketch,
         SketchSettings{.penSize = 2, .contrast = -10},
         {{"Pen Size", &SketchSettings::penSize, 1, 100},
          {"Roughness", &SketchSettings::contrast, -10, 100}}},
        {EffectId::InkDrawing, 0, Edges<false>},
        {EffectId::Skew,
         UsesRect | MovesPixels,
         SkewArea,
         SkewSettings{.slopeX = 10, .slopeY = -10, .smooth = 1},
         {{"Pivot X", &SkewSettings::pivotX, 0, 100},
          {"Pivot Y", &SkewSettings::pivotY, 0, 100},
          {"Slope X", &SkewSettings::slopeX, 0, 100},
          {"Slope Y", &SkewSettings::slopeY, -10, 100}}},
        {EffectId::Swirl, MovesPixels, SwirlFrame, CircleSettings{.strength = 200}, circleRows},
        {EffectId::HeatWave, MovesPixels, Wave, WaveSettings{.wavelength = 20, .amplitude = 20, .phase = 1},
         waveRows},
        {EffectId::WaterRings, MovesPixels, WaterRings,
         WaveSettings{.wavelength = 20, .amplitude = 20, .phase = 1}, waveRows},
        {EffectId::Sphere,
         MovesPixels,
         Sphere,
         SphereSettings{},
         {EffectRow("Percent", &SphereSettings::share, 0, 100).Unread()}},
        {EffectId::Polar, MovesPixels, WrapFrame, CircleSettings{.strength = 100}, circleRows},
        {EffectId::GlassTiles,
         MovesPixels,
         GlassTiles,
         GlassTileSettings{.size = 20, .curvature = 20, .degrees = 45},
         {{"Angle", &GlassTileSettings::degrees, 1, 45},
          {"Curvature", &GlassTileSettings::curvature, 1, 20},
          {"Square Size", &GlassTileSettings::size, 1, 40}}},
    };
}
