// Frame effects that blur, trace edges and distort.
#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/distortioneffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

void Sketch(const EffectCall& call)
{
    PencilSketchEffect{call[0], call[4]}.Apply(call.frame);
}

void Glow(const EffectCall& call)
{
    SoftGlowEffect{call[0], call[4], call[8]}.Apply(call.frame);
}

// Only its rectangle, so that a password can be blurred and the rest be read.
void Blur(const EffectCall& call)
{
    PixelImage area = call.Area();
    GaussianBlurEffect{call[0]}.Apply(area);
}

void Outlines(const EffectCall& call)
{
    PixelImage area = call.Area();
    Filter(area, {-1, -1, -1, -1, 8, -1, -1, -1, -1}, -1, 255);
}

void Relief(const EffectCall& call)
{
    RemapPixels(call.frame, [floor = AlphaOfPercent(call[0])](const PixelImage& copy, int x, int y) {
        const Pixel pixel = copy.Row(y)[x];
        if (x == 0 || y == 0) return pixel;
        return EachChannel(pixel, [&](auto channel) {
            return std::clamp(std::abs(channel(pixel) - channel(copy.Row(y - 1)[x - 1]) + 128), floor, 255);
        });
    });
}

void BulgeArea(const EffectCall& call)
{
    PixelImage area = call.Area();
    Bulge(area, 0, call[4]);
}

void SwirlIntoArea(const EffectCall& call)
{
    PixelImage swirled = call.frame.Copy();
    Swirl(swirled, 0, 100);
    DrawScaled(call.frame, call.rect, swirled);
}

// The offsets are percent of the way from the centre to the edge.
void RadialBlur(const EffectCall& call)
{
    RadialBlurEffect{PercentOf(call.frame.Width(), call[0]), call[4] / 100.0, call[8] / 100.0}.Apply(
        call.frame);
}

void Wave(const EffectCall& call)
{
    WaveEffect{call[0], call[4], call[8] != 0}.Apply(call.frame);
}

void SkewArea(const EffectCall& call)
{
    PixelImage area = call.Area();
    Skew(area, call[0] / 100.0, call[4] / 100.0, call[8], call[12], call[16] != 0);
}

} // namespace

EffectRoutines FilterRoutines()
{
    using Call = const EffectCall&;
    return {
        {10, Sketch},
        {11, Glow},
        {12, Glow},
        {13,
         [](Call call) {
             RowJitterEffect{call[0], call.positionMs}.Apply(call.frame);
         }},
        {32, Outlines},
        {34, Blur},
        {37, Relief},
        {38, [](Call call) { SobelEdgeFilter{true}.Apply(call.frame); }},
        {49, [](Call call) { WrapPolar(call.frame, 0, 100); }},
        {50, BulgeArea},
        {51, BulgeArea},
        {52, SwirlIntoArea},
        {54, RadialBlur},
        {55,
         [](Call call) {
             ColumnWaveEffect{call[0], call[4]}.Apply(call.frame);
         }},
        {69,
         [](Call call) {
             ScatterEffect{call[0], call.positionMs}.Apply(call.frame);
         }},
        {74, Wave},
        {75,
         [](Call call) {
             RippleEffect{call[0], call[4], 0}.Apply(call.frame);
         }},
        {76, [](Call call) { FisheyeRemap(call.frame, 100); }},
        {78, Sketch},
        {79, [](Call call) { SobelEdgeFilter{false}.Apply(call.frame); }},
        {83, SkewArea},
        {89, [](Call call) { Swirl(call.frame, call[0], call[4]); }},
        {90, Wave},
        {91,
         [](Call call) {
             RippleEffect{call[0], call[4], call[8] / 100.0}.Apply(call.frame);
         }},
        {92, [](Call call) { SphereRemap(call.frame, call[4] == 0); }},
        {93, [](Call call) { WrapPolar(call.frame, call[0], call[4]); }},
        {94,
         [](Call call) {
             TangentWaveEffect{call[0], call[4], call[8]}.Apply(call.frame);
         }},
    };
}
