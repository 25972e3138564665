// Frame effects that change colours without moving pixels.
#include "editor/effects/frames/effecttype.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// The result isn't copied back: Area must give an image that shares the frame's pixels. The other
// effects that change an area in place rely on this too.
template<class Function>
void MapArea(const EffectCall& call, const Function& function)
{
    PixelImage area = call.Area();
    MapPixels(area, function);
}

void Wash(const EffectCall& call, const WashSettings& settings)
{
    const auto level = [](int percent) { return percent * 255 / 100; };
    // The wash is at most half opaque: level 100 gives alpha 128. The channels are percentages,
    // rounded down, so 90 becomes 229. LightEffect runs afterwards and changes the washed pixels.
    call.frame.Fill(call.rect, Argb(settings.level * 128 / 100, level(settings.red), level(settings.green),
                                    level(settings.blue)));
    MapArea(call, LightEffect(settings.brightness, 0));
}

// The noise is added before the area turns gray, so that it loses its colour as well.
void GrayGrain(const EffectCall& call)
{
    PixelImage area = call.Area();
    AddRandomNoise(area, 80, call.positionMs);
    GrayScale(area);
}

// Covers the whole frame. The colours are COLORREFs with red in the lowest byte, so 0x7C8976 means
// red 0x76, green 0x89 and blue 0x7C and has to be converted.
void Checkerboard(const EffectCall& call, const CheckerboardSettings& settings)
{
    CheckerFillEffect{FromColorRef(settings.first), FromColorRef(settings.second), settings.squareSize,
                      AlphaOfPercent(settings.opacity)}
        .Apply(call.frame);
}

void Threshold(const EffectCall& call)
{
    MapArea(call, [](Pixel pixel) {
        // The limit lies just below 128 * 128 * 128: gray 128 gives 2097152 and turns white, gray
        // 127 gives 2048383 and turns black. A channel of 0 makes the product 0, so pure red turns
        // black.
        return Red(pixel) * Green(pixel) * Blue(pixel) > 0x1FFFFF ? opaqueWhite : opaqueBlack;
    });
}

// An empty rectangle means the whole frame here. Only an exact match is replaced, alpha included.
void ReplaceColor(const EffectCall& call, const ReplaceColorSettings& settings)
{
    MapArea(call.rect.IsEmpty() ? call.OnWholeFrame() : call,
            [&](Pixel pixel) { return pixel == settings.from ? settings.to : pixel; });
}

// Covers the left half of the rectangle with its own lowest pixel value, half transparent. The
// search has to end before the fill, which changes the same pixels.
void DarkestLayer(const EffectCall& call)
{
    PixelImage half = call.frame.Part(
        PixelRect::At(call.rect.left, call.rect.top, call.rect.Width() / 2, call.rect.Height()));
    Pixel darkest = opaqueWhite;
    // std::min compares packed pixels as numbers, so higher bytes decide first: 0xFF10FFFF counts
    // as darker than 0xFF200000.
    for (int y = 0; y < half.Height(); ++y)
        for (int x = 0; x < half.Width(); ++x) darkest = std::min(darkest, half.At(x, y));
    half.Fill(half.Bounds(), WithAlpha(darkest, 128));
}

void DarkestChannel(const EffectCall& call)
{
    MapArea(call, [](Pixel pixel) { return Gray(pixel, std::min({Red(pixel), Green(pixel), Blue(pixel)})); });
}

template<int red, int green, int blue>
void Balance(const EffectCall& call)
{
    ColourBalanceEffect{true, ColourBalanceEffect::Highlights, red, green, blue}.Apply(call.frame);
}

// The sign lets two effects share one kind of setting: level 60 gives -60 for Cool and 60 for
// Warm.
template<int sign>
void BalanceRed(const EffectCall& call, const LevelSettings& settings)
{
    ColourBalanceEffect{true, ColourBalanceEffect::Highlights, sign * settings.level, 0, 0}.Apply(call.frame);
}

// Channel 0 gets the first amount, the others the second. With 42 and 29, level 100 becomes 142 in
// channel 0 and 129 elsewhere.
template<int red, int greenAndBlue>
void Lift(const EffectCall& call)
{
    LookupTableEffect([=](int channel, int level) {
        return level + (channel == 0 ? red : greenAndBlue);
    }).Apply(call.frame);
}

void OldFilm(const EffectCall& call)
{
    Lift<42, 29>(call);
    // The second is the seed, so frames within the same second get the same scratches. Another
    // order or number of draws would change them.
    RandomNumbers random(call.Second());
    constexpr Pixel scratch = Argb(200, 220, 205, 205);
    for (int count = random.Between(0, 5); count > 0; --count) {
        const int x = random.Between(0, call.frame.Width()), gap = random.Between(0, call.frame.Height());
        call.frame.Fill({x, 0, x + 1, gap}, scratch);
        // A scratch is one pixel wide with a break of 30 rows. In a frame of 480 rows, gap 200
        // fills rows 0 to 199 and 230 to 479, and gap 0 fills the whole column.
        call.frame.Fill({x, gap > 0 ? gap + 30 : 0, x + 1, call.frame.Height()}, scratch);
    }
}

// Returns null for an index beyond the library or an entry without a picture; the callers then
// leave the frame as it is. The library keeps ownership.
const PixelImage* PatternOf(const EffectCall& call, size_t index)
{
    return index < call.library.patterns.size() ? call.library.patterns[index].picture.get() : nullptr;
}

void Texture(const EffectCall& call, const PatternSettings& settings)
{
    const PixelImage* pattern = PatternOf(call, settings.pattern);
    if (!pattern) return;
    PixelImage relief = PixelImage::Filled(call.frame.Width(), call.frame.Height(), 0xFF808080); // flat
    DrawScaled(relief, relief.Bounds(), *pattern);
    TextureEffect{relief, 100}.Apply(call.frame);
}

// Blends the frame with a pattern. Opaque parts of the pattern show the frame.
template<int index>
void OverlayPatternImage(const EffectCall& call, const PatternSettings&)
{
    const PixelImage* pattern = PatternOf(call, index);
    if (!pattern) return;
    // Works on a copy, because the library's picture must stay unchanged for later calls.
    PixelImage layer = pattern->Copy(true);
    // Alpha 254 and 255 become 103, about 40 percent; anything lower stays as it is.
    MapPixels(layer, [](Pixel pixel) { return Alpha(pixel) >= 254 ? WithAlpha(pixel, 103) : pixel; });
    DrawScaled(call.frame, call.frame.Bounds(), layer);
}

void GrayOfLuminance(const EffectCall& call)
{
    MapPixels(call.frame, [](Pixel pixel) { return Gray(pixel, GrayLevel(pixel)); });
}

void Equalize(const EffectCall& call)
{
    PixelImage area = call.Area();
    HistogramEqualize(area);
}

void Tint(const EffectCall& call, const LevelSettings& hue)
{
    PixelImage area = call.Area();
    Colorize(area, hue.level, 12, 0.5);
}

// The alpha in the colour sets the strength: 51 of 255 covers 20 percent, 128 about half.
template<Pixel color>
void Veil(const EffectCall& call)
{
    call.frame.Fill(call.rect, color);
}

void LightenArea(const EffectCall& call, const LightSettings& settings)
{
    MapArea(call, LightEffect(settings.brightness, settings.contrast));
}

void LightenFrame(const EffectCall& call, const LightSettings& settings)
{
    LightEffect(settings.brightness, settings.contrast).Apply(call.frame);
}

void Noise(const EffectCall& call, const LevelSettings& settings)
{
    AddRandomNoise(call.frame, settings.level, call.Second());
}

} // namespace

// An entry holds the id, the flags, the function, its initial settings and the rows for editing
// them. UsesRect belongs to the functions that work from the call's rectangle, and the settings
// must have the type that the function takes. The overlay numbers are positions in
// library.patterns, so reordering the patterns would change these effects.
std::vector<EffectType> ColorEffects()
{
    using enum EffectRow::Kind;
    // Only Texture reads the pattern number in these settings; the overlays take theirs from the
    // template argument.
    constexpr PatternSettings noPattern{};
    return {
        {EffectId::WashedOut,
         UsesRect,
         Wash,
         WashSettings{.level = 100, .red = 100, .green = 90, .blue = 85, .brightness = 80, .unused = {255}},
         {{"Level", &WashSettings::level, 0, 100},
          {"Red", &WashSettings::red, 0, 100},
          {"Green", &WashSettings::green, 0, 100},
          {"Blue", &WashSettings::blue, 0, 100},
          {"Brightness", &WashSettings::brightness, 0, 100}}},
        {EffectId::GrayGrain, UsesRect, GrayGrain},
        {EffectId::Checkerboard,
         0,
         Checkerboard,
         CheckerboardSettings{.first = 0x7C8976, .second = 0xFFFFFF, .squareSize = 16, .opacity = 40},
         {{"Square Size", &CheckerboardSettings::squareSize, 2, 200}}},
        {EffectId::Haze, UsesRect, Veil<Argb(51, 220, 220, 220)>},
        {EffectId::Gray, 0, GrayOfLuminance},
        {EffectId::BlackAndWhite, UsesRect, Threshold},
        {EffectId::Texture, 0, Texture, noPattern, {{"Pattern", &PatternSettings::pattern, Pattern}}},
        {EffectId::ReplaceColor,
         UsesRect,
         ReplaceColor,
         ReplaceColorSettings{.from = opaqueBlack, .to = opaqueWhite},
         {{"From", &ReplaceColorSettings::from, ArgbColor}, {"To", &ReplaceColorSettings::to, ArgbColor}}},
        {EffectId::Negative, UsesRect, [](const EffectCall& call) { MapArea(call, InvertEffect()); }},
        {EffectId::Equalize, UsesRect, Equalize},
        {EffectId::Tint, UsesRect, Tint, LevelSettings{100}, {{"Hue", &LevelSettings::level, 0, 100}}},
        {EffectId::HalfShade, UsesRect, DarkestLayer},
        {EffectId::DarkGray, UsesRect, DarkestChannel},
        {EffectId::Vignette, 0, OverlayPatternImage<7>, noPattern},
        {EffectId::Cool, 0, BalanceRed<-1>, LevelSettings{60}, {{"Level", &LevelSettings::level, -100, 100}}},
        {EffectId::Warm, 0, BalanceRed<1>, LevelSettings{60}, {{"Level", &LevelSettings::level, 0, 100}}},
        {EffectId::Red, 0, Balance<100, 0, 0>},
        {EffectId::Balance, 0, Balance<80, 80, 80>},
        {EffectId::Magenta, 0, Balance<0, -80, 0>},
        {EffectId::Darken,
         UsesRect,
         LightenArea,
         LightSettings{.brightness = -50},
         {{"Level", &LightSettings::brightness, -100, 0}}},
        {EffectId::Faded, UsesRect, Veil<Argb(128, 187, 167, 167)>},
        {EffectId::OldFilm, 0, OldFilm},
        {EffectId::Mint, 0, Lift<7, 50>},
        {EffectId::Ice, 0, Lift<7, 100>},
        {EffectId::ScanLines, 0, OverlayPatternImage<2>, noPattern},
        {EffectId::Dots, 0, OverlayPatternImage<3>, noPattern},
        {EffectId::Sunbeams, 0, OverlayPatternImage<4>, noPattern},
        {EffectId::Bokeh, 0, OverlayPatternImage<5>, noPattern},
        {EffectId::WhiteOut, 0, LightenFrame, LightSettings{.brightness = 200}},
        {EffectId::Noise, 0, Noise, LevelSettings{80}, {{"Percent", &LevelSettings::level, 1, 100}}},
        {EffectId::Rain, 0, OverlayPatternImage<6>, noPattern},
    };
}
