// Frame effects that change colours and move nothing.
#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

template<class Function>
void MapArea(const EffectCall& call, const Function& function)
{
    PixelImage area = call.Area();
    MapPixels(area, function);
}

void Wash(const EffectCall& call)
{
    const auto level = [&](int offset) { return call.Byte(offset) * 255 / 100; };
    call.frame.Fill(call.rect, Argb(call.Byte(0) * 128 / 100, level(1), level(2), level(3)));
    MapArea(call, LightEffect(call.Byte(4), 0));
}

void GrayGrain(const EffectCall& call)
{
    PixelImage area = call.Area();
    AddRandomNoise(area, 80, call.positionMs);
    GrayScale(area);
}

void Checkerboard(const EffectCall& call)
{
    CheckerFillEffect{FromColorRef(call.params.Get(0)), FromColorRef(call.params.Get(4)), call[8],
                      AlphaOfPercent(call.Byte(12))}
        .Apply(call.frame);
}

void Threshold(const EffectCall& call)
{
    MapArea(call, [](Pixel pixel) {
        return Red(pixel) * Green(pixel) * Blue(pixel) > 0x1FFFFF ? opaqueWhite : opaqueBlack;
    });
}

void ReplaceColor(const EffectCall& call)
{
    MapArea(call.rect.IsEmpty() ? call.OnWholeFrame() : call,
            [from = call.params.Get<Pixel>(0), to = call.params.Get<Pixel>(4)](Pixel pixel) {
                return pixel == from ? to : pixel;
            });
}

void DarkestLayer(const EffectCall& call)
{
    PixelImage half = call.frame.Part(
        PixelRect::At(call.rect.left, call.rect.top, call.rect.Width() / 2, call.rect.Height()));
    Pixel darkest = opaqueWhite;
    for (int y = 0; y < half.Height(); ++y)
        for (int x = 0; x < half.Width(); ++x) darkest = std::min(darkest, half.At(x, y));
    half.Fill(half.Bounds(), WithAlpha(darkest, 128));
}

void DarkestChannel(const EffectCall& call)
{
    MapArea(call, [](Pixel pixel) { return Gray(pixel, std::min({Red(pixel), Green(pixel), Blue(pixel)})); });
}

void Balance(const EffectCall& call, int red, int green, int blue)
{
    ColourBalanceEffect{true, ColourBalanceEffect::Highlights, red, green, blue}.Apply(call.frame);
}

void Lift(const EffectCall& call, int red, int greenAndBlue)
{
    LookupTableEffect([=](int channel, int level) {
        return level + (channel == 0 ? red : greenAndBlue);
    }).Apply(call.frame);
}

void OldFilm(const EffectCall& call)
{
    Lift(call, 42, 29);
    RandomNumbers random(call.Second());
    constexpr Pixel scratch = Argb(200, 220, 205, 205);
    for (int count = random.Between(0, 5); count > 0; --count) {
        const int x = random.Between(0, call.frame.Width()), gap = random.Between(0, call.frame.Height());
        call.frame.Fill({x, 0, x + 1, gap}, scratch);
        call.frame.Fill({x, gap > 0 ? gap + 30 : 0, x + 1, call.frame.Height()}, scratch);
    }
}

const PixelImage* PatternOf(const EffectCall& call, size_t index)
{
    return index < call.library.patterns.size() ? call.library.patterns[index].picture.get() : nullptr;
}

void Texture(const EffectCall& call)
{
    const PixelImage* pattern = PatternOf(call, call[8]);
    if (!pattern) return;
    PixelImage relief = PixelImage::Filled(call.frame.Width(), call.frame.Height(), 0xFF808080); // is flat
    DrawScaled(relief, relief.Bounds(), *pattern);
    TextureEffect{relief, 100}.Apply(call.frame);
}

// What is opaque in a pattern lets the frame shine through.
template<int index>
void OverlayPatternImage(const EffectCall& call)
{
    const PixelImage* pattern = PatternOf(call, index);
    if (!pattern) return;
    PixelImage layer = pattern->Copy(true);
    MapPixels(layer, [](Pixel pixel) { return Alpha(pixel) >= 254 ? WithAlpha(pixel, 103) : pixel; });
    DrawScaled(call.frame, call.frame.Bounds(), layer);
}

} // namespace

EffectRoutines ColorRoutines()
{
    using Call = const EffectCall&;
    return {
        {1, Wash},
        {2, GrayGrain},
        {4, Checkerboard},
        {7, [](Call call) { call.frame.Fill(call.rect, Argb(51, 220, 220, 220)); }},
        {14,
         [](Call call) { MapPixels(call.frame, [](Pixel pixel) { return Gray(pixel, GrayLevel(pixel)); }); }},
        {16, Threshold},
        {22, Texture},
        {23, ReplaceColor},
        {27, [](Call call) { MapArea(call, InvertEffect()); }},
        {28,
         [](Call call) {
             PixelImage area = call.Area();
             HistogramEqualize(area);
         }},
        {29,
         [](Call call) {
             PixelImage area = call.Area();
             Colorize(area, call[0], 12, 0.5);
         }},
        {30, DarkestLayer},
        {31, DarkestChannel},
        {33, OverlayPatternImage<7>},
        {39, [](Call call) { Balance(call, -call[0], 0, 0); }},
        {40, [](Call call) { Balance(call, call[0], 0, 0); }},
        {41, [](Call call) { Balance(call, 100, 0, 0); }},
        {42, [](Call call) { Balance(call, 80, 80, 80); }},
        {43, [](Call call) { Balance(call, 0, -80, 0); }},
        {56, [](Call call) { MapArea(call, LightEffect(call[0], call[4])); }},
        {57, [](Call call) { call.frame.Fill(call.rect, Argb(128, 187, 167, 167)); }},
        {58, OldFilm},
        {59, [](Call call) { Lift(call, 7, 50); }},
        {60, [](Call call) { Lift(call, 7, 100); }},
        {61, OverlayPatternImage<2>},
        {62, OverlayPatternImage<3>},
        {63, OverlayPatternImage<4>},
        {64, OverlayPatternImage<5>},
        {66, [](Call call) { LightEffect(call[0], call[4]).Apply(call.frame); }},
        {68, [](Call call) { AddRandomNoise(call.frame, call[0], call.Second()); }},
        {72, OverlayPatternImage<6>},
    };
}
