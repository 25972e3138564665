/*
 * Applies each filter to tiny pictures and compares the result with colours calculated by hand or
 * by a slow, direct formula. Uniform pictures test what happens to a colour, numbered ones where a
 * pixel came from, and speckled ones whether two ways of drawing agree. Scaling, foreign pixel
 * memory, the coverage of figures and the water surface follow. The effects work in place, so the
 * two After helpers return the changed picture or its middle pixel for use within one expression.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/distortioneffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "spare/editor/effects/effectvariants.h"
#include "spare/editor/effects/waterripple.h"
#include "editor/effects/pixels/scaling.h"
#include "tests/editor/effects/testpictures.h"

namespace {

using std::numbers::pi;

// Takes the picture over and changes it. A caller that still needs the source passes a Copy().
template<class Effect>
PixelImage After(const Effect& effect, PixelImage image)
{
    effect.Apply(image);
    return image;
}

// The middle of a uniform 5 by 5 picture has two equal neighbours on each side, so filters that
// treat the edge differently don't disturb the result.
template<class Effect>
Pixel After(const Effect& effect, Pixel color)
{
    return After(effect, PixelImage::Filled(5, 5, color)).At(2, 2);
}

constexpr Pixel Level(int level)
{
    return Rgb(level, level, level);
}

} // namespace

TEST(PixelEffects, GiveTheKnownColours)
{
    const PixelImage light = PixelImage::Filled(2, 2, opaqueWhite);
    // Brightness 300 acts as 100, and 200 + 100 stops at 255. Contrast 50 stretches the distance
    // from 128 by 1.5: 100 gives 128 - 42 = 86, and 20 stops at 0. Without saturation, the mean of
    // the largest and smallest channel remains: (200 + 40) / 2 = 120. In the blend of two half
    // transparent colours, the lower one keeps 127 / 255 of its weight. The alpha is 128 + 63 =
    // 191, and the channels are weighted by their share in it. Nothing over nothing is clear
    // white, which avoids a division by 0.
    const std::pair<Pixel, Pixel> cases[]{
        {After(BrightnessContrastEffect(0, 0), Rgb(0, 77, 255)), Rgb(0, 77, 255)},
        {After(BrightnessContrastEffect(300, 0), Rgb(0, 200, 100)), Rgb(100, 255, 200)},
        {After(BrightnessContrastEffect(0, -100), Rgb(0, 77, 255)), Level(128)},
        {After(BrightnessContrastEffect(0, 50), Rgb(100, 129, 20)), Rgb(86, 130, 0)},
        {After(InvertEffect(), Argb(90, 0, 10, 255)), Argb(90, 255, 245, 0)},
        {After(HueSaturationEffect{0, -100}, Rgb(200, 100, 40)), Level(120)},
        {After(HueSaturationEffect{100, 0}, pureRed), Rgb(0, 255, 252)},
        {After(HueSaturationEffect{-67, 0}, pureRed), pureBlue},
        // Red increases by 100 * (1.075 - 16 / 171). If the lightness is preserved, green and blue decrease.
        {After(ColourBalanceEffect{false, ColourBalanceEffect::Highlights, 100, 0, 0}, Level(100)),
         Rgb(198, 100, 100)},
        {After(ColourBalanceEffect{true, ColourBalanceEffect::Highlights, 100, 0, 0}, Level(100)),
         Rgb(146, 54, 54)},
        {After(ColourBalanceEffect{false, ColourBalanceEffect::Midtones, 0, -30, 0}, Level(127)),
         Rgb(127, 107, 127)},
        {After(ColourBalanceEffect{false, ColourBalanceEffect::Shadows, 0, 0, 100}, Level(16)),
         Rgb(16, 16, 73)},
        {After(CheckerFillEffect{pureRed, pureBlue, 0, 255}, opaqueBlack), pureRed},
        {After(CheckerFillEffect{pureRed, pureBlue, 2, 102}, opaqueBlack), Rgb(102, 0, 0)},
        {After(TextureEffect{light, 100}, Rgb(100, 20, 255)), Rgb(51, 0, 206)},
        {After(GaussianBlurEffect{32}, Rgb(1, 128, 254)), Rgb(1, 128, 254)},
        {Alpha(After(GaussianBlurEffect{3}, Argb(0, 9, 9, 9))), 0},
        {After(SoftGlowEffect{4, 10, 0}, Level(100)), Level(167)},
        {Alpha(After(SoftGlowEffect{4, 10, 0}, Argb(77, 9, 9, 9))), 77},
        {After(PencilSketchEffect{5, 0}, Level(100)), Level(253)},
        {After(PencilSketchEffect{5, 0}, Level(255)), Level(255)},
        {After(SobelEdgeFilter{false}, Rgb(9, 100, 200)), opaqueWhite},
        {After(SobelEdgeFilter{true}, Rgb(9, 100, 200)), Rgb(4, 50, 100)},
        {AlphaBlendOver(0, Argb(128, 1, 2, 3)), Argb(128, 1, 2, 3)},
        {AlphaBlendOver(Argb(128, 0, 0, 200), Argb(128, 200, 0, 0)), Argb(191, 133, 0, 66)},
        {AlphaBlendOver(0, 0), clearWhite},
    };
    for (const auto& pair : cases)
        EXPECT_EQ(pair.first, pair.second) << "case " << &pair - cases << std::hex << ": " << pair.first;
}

TEST(PixelEffects, BlurUsesACutGaussian)
{
    // The taps are twice the half width plus the middle. Radius 0 acts like 1, and the width stops
    // at 10 to each side, so radius 200 is no wider than 8.
    for (const auto& [radius, taps] :
         {std::pair{0, 3}, {1, 3}, {2, 7}, {3, 11}, {4, 13}, {5, 17}, {8, 21}, {200, 21}})
        EXPECT_EQ(2 * GaussianBlurEffect{radius}.HalfWidth() + 1, taps) << radius;

    // With only 9 rows, the 11 taps reach over the upper or lower edge at each pixel, so the
    // repetition of edge pixels is tested as well.
    const PixelImage source = Speckled(23, 9);
    const PixelImage expected = Painted(23, 9, [&](int x, int y) {
        return EachChannel(opaqueBlack, [&](auto channel) {
            double sum = 0, total = 0;
            // Runs over the full square of 11 by 11 weights, the half width of 5 belonging to
            // radius 3.
            for (int i = 0; i < 11 * 11; ++i) {
                const int dx = i % 11 - 5, dy = i / 11 - 5;
                // The standard deviation is 1.5, half of the radius.
                const double weight = std::exp(-(dx * dx + dy * dy) / (2 * 1.5 * 1.5));
                sum += weight * channel(Nearest(source, x + dx, y + dy));
                total += weight;
            }
            // Dividing by the sum of the weights makes up for the part of the curve that was cut
            // off.
            return RoundToByte(sum / total);
        });
    });
    EXPECT_EQ(Differences(After(GaussianBlurEffect{3}, source.Copy()), expected, 1).count, 0);
}

TEST(PixelEffects, MovePixelsToTheKnownPlaces)
{
    const auto at = [](const auto& effect, int x, int y) { return After(effect, Numbered(40, 40)).At(x, y); };
    // The first wave has a length of 4 and a height of 2. Row 0 fetches from 2 columns to the
    // right, row 1 stays, and row 2 fetches from the left: 1 - 2 = -1 wraps round to column 39.
    // With the flag set, the wave starts at 0 instead of its crest, and 37 + 5 = 42 wraps to 2.
    // The column wave doesn't wrap: where it has no source, the pixel is black.
    const std::pair<Pixel, Pixel> cases[]{
        {at(WaveEffect{4, 2, false}, 10, 0), Born(12, 0)},
        {at(WaveEffect{4, 2, false}, 10, 1), Born(10, 1)},
        {at(WaveEffect{4, 2, false}, 1, 2), Born(39, 2)},
        {at(WaveEffect{8, 5, true}, 37, 2), Born(2, 2)},
        {at(WaveEffect{8, 5, true}, 0, 8), Born(0, 8)},
        {at(RippleEffect{10, 3, 0}, 20, 20), Born(20, 20)},
        {at(RippleEffect{10, 3, 0}, 25, 20), Born(28, 23)},
        {at(RippleEffect{10, 3, pi / 2}, 20, 20), Born(23, 23)},
        {at(ColumnWaveEffect{0, 20}, 7, 39), Born(7, 39)},
        {at(ColumnWaveEffect{20, 20}, 0, 10), Born(0, 16)},
        {at(ColumnWaveEffect{20, 20}, 20, 10), Born(20, 10)},
        {at(ColumnWaveEffect{20, 20}, 20, 5), opaqueBlack},
        {at(RadialBlurEffect{100, 0, 0}, 20, 20), Born(20, 20)},
        {at(RadialBlurEffect{1024, 0, 0}, 0, 20), Born(7, 20)},
        {at(RadialBlurEffect{1024, -1, 0}, 0, 20), Born(0, 20)},
    };
    for (const auto& pair : cases)
        EXPECT_EQ(pair.first, pair.second) << "case " << &pair - cases << std::hex << ": " << pair.first;

    const PixelImage jittered = After(RowJitterEffect{6, 1}, Numbered(40, 40));
    const PixelImage scattered = After(ScatterEffect{6, 1}, Numbered(40, 40));
    // Columns 10 and 30 of a row still come from places 20 columns apart, so the row has moved as
    // a whole.
    for (int y = 0; y < 40; ++y) EXPECT_EQ(jittered.At(30, y), jittered.At(10, y) + Argb(0, 20, 0, 0));
    // In a numbered picture, the difference of two colours is the distance moved. The second check
    // shows that the reach is really used and not just an upper bound.
    for (const auto& [moved, reach] : {std::pair{&jittered, 5}, {&scattered, 3}}) {
        EXPECT_EQ(Differences(*moved, Numbered(40, 40), reach).count, 0);
        EXPECT_GT(Differences(*moved, Numbered(40, 40), reach - 1).count, 0);
    }
}

// The effect uses tables to be fast. This test calculates the same without them.
TEST(PixelEffects, TangentWaveBendsAlongItsAngle)
{
    const PixelImage source = Numbered(61, 40);
    const double sine = std::sin(pi / 6), cosine = std::cos(pi / 6);
    const PixelImage expected = Painted(61, 40, [&](int x, int y) {
        int red = 0, green = 0;
        // Each result is the mean of three samples a third of a pixel apart.
        for (const double third : {0.0, 1 / 3.0, 2 / 3.0}) {
            const double dx = x - 30.5 + third * (cosine + sine), dy = y - 20 - third * (cosine - sine);
            // Turns the position into the axes of the wave. The tangent bends both axes there, and
            // the lookup below turns the position back.
            double u = dx * cosine + dy * sine, v = dy * cosine - dx * sine;
            u += std::tan(u * pi / 17) * -0.9;
            v += std::tan(v * pi / 17) * -0.9;
            const Pixel pixel = Nearest(source, Truncated(30.5 + u * cosine - v * sine),
                                        Truncated(20 + u * sine + v * cosine));
            red += Red(pixel);
            green += Green(pixel);
        }
        return Rgb(red / 3, green / 3, 0);
    });
    // Near its poles the tangent is so steep that the smallest rounding difference picks another
    // source pixel.
    EXPECT_LE(Differences(After(TangentWaveEffect{17, -3, 30}, source.Copy()), expected).count, 3);
}

TEST(PixelEffects, FindEdgesAndSpreadLevels)
{
    const auto step = [](int dark, int light) {
        return Painted(8, 5, [=](int x, int) { return Level(x < 4 ? dark : light); });
    };
    // The step lies between columns 3 and 4, so both become dark. The outermost rows stay white.
    EXPECT_EQ(FindColor(After(SobelEdgeFilter{}, step(0, 255)), opaqueBlack).bounds, (PixelRect{3, 1, 5, 4}));
    // The weights 1, 2 and 1 add up to four times the step: 255 - 4 * 10 = 215.
    EXPECT_EQ(After(SobelEdgeFilter{}, step(100, 110)).At(3, 2), Level(215));

    PixelImage image = step(100, 110);
    HistogramEqualize(image);
    // The two levels that occur are spread to the ends of the range.
    EXPECT_EQ(Differences(image, step(0, 255)).count, 0);

    image = PixelImage::Filled(50, 50, Level(100));
    AddRandomNoise(image, 80, 1);
    // Noise of 80 changes a channel by at most 40 in either direction.
    EXPECT_EQ(FindColor(image, Level(100), 40).count, 2500);
    // Each channel has a chance of one half to stay within 20, and the three are independent,
    // which gives an eighth of the pixels.
    EXPECT_NEAR(FindColor(image, Level(100), 20).count, 2500 / 8, 120);

    FloatPoint points[]{{5, 0}, {2, 1}};
    PlacePointsAtAngle({0, 0, 10, 10}, points, 0);
    // Angle 0 points to the right, so both points land in the middle of the right side.
    EXPECT_EQ(points[0], (FloatPoint{10, 5}));
    EXPECT_EQ(points[1], (FloatPoint{10, 5}));
}

TEST(PixelScaling, KeepsEdgesSharpAndColoursTrue)
{
    const PixelImage stripes = Painted(64, 8, [](int x, int) { return Level(x % 2 * 255); });
    // With bilinear filtering, the values would be 64 and 191.
    EXPECT_LE(Red(Scaled(stripes, 128, 16).At(40, 8)), 45);
    // Each target pixel covers two black and two white columns, which is 127.5. The two outer
    // columns on each side are left out, and 12 by 2 pixels remain.
    EXPECT_EQ(FindColor(Scaled(stripes, 16, 2).Part({2, 0, 14, 2}), Level(128), 1).count, 24);
    // A uniform colour stays exact only if the weights add up to one at each size, even for a
    // single pixel.
    for (const auto& [width, height] : {std::pair{1, 1}, {3, 700}, {1001, 2}})
        EXPECT_EQ(
            FindColor(Scaled(PixelImage::Filled(333, 7, Rgb(1, 77, 255)), width, height), Rgb(1, 77, 255))
                .count,
            width * height);

    // The colour of a transparent pixel must not influence its neighbours.
    const PixelImage half = Painted(
        4, 4, [](int x, int) { return x < 2 ? pureRed : WithAlpha(pureGreen, 0); }, true);
    // The middle column lies half on the red and half on the transparent side, so the alpha is
    // halved but the colour must remain pure red.
    const Pixel edge = Scaled(half, 9, 9).At(4, 4);
    EXPECT_LE(Difference(edge, WithAlpha(pureRed, 128)), 1) << std::hex << edge;
}

TEST(PixelScaling, DrawsAVisiblePartLikeTheWholePicture)
{
    const PixelImage picture = Speckled(37, 21);
    for (const PixelRect place : {PixelRect{-50, -9, 70, 44}, {20, 20, 57, 41}, {-3, 25, 9, 32}}) {
        // The wide target has 100 more pixels on each side and so shows each place uncut. The part
        // of it at 100, 100 must equal the small target.
        PixelImage target = PixelImage::Filled(41, 30, 0), wide = PixelImage::Filled(241, 230, 0);
        DrawScaled(target, place, picture, 200);
        DrawScaled(wide, place.Moved(100, 100), picture, 200);
        EXPECT_EQ(Differences(target, wide.Part(target.Bounds().Moved(100, 100))).count, 0);
        // Both targets start out transparent, so an alpha of 200 marks exactly the drawn pixels.
        EXPECT_EQ(FindPixels(target, [&](int x, int y) { return Alpha(target.At(x, y)) == 200; }).bounds,
                  place.Common(target.Bounds()));
    }
    const PixelImage square = Speckled(20, 20);
    EXPECT_EQ(Differences(Rotated(square, 90), square.TurnedClockwise()).count, 0);
    EXPECT_EQ(Alpha(Rotated(square, 45).At(0, 0)), 0);
}

TEST(PixelImage, UsesForeignRowsInEitherOrderAndRefusesBadSizes)
{
    Pixel memory[]{1, 2, 0, 3, 4, 0};
    // The rows are 3 pixels, or 12 bytes, apart, with one pixel of padding. The negative distance
    // makes 3, 4 the first row and 1, 2 the second.
    PixelImage upsideDown(memory + 3, 2, 2, -12);
    // Without an alpha channel, a copied pixel counts as opaque.
    EXPECT_EQ(upsideDown.Copy().Row(0)[1], opaqueBlack | 4);
    // The part is limited to the picture and shares its memory, so only the pixel at 1, 1 is
    // cleared, which is memory[1].
    upsideDown.Part({1, 1, 9, 9}).Clear(7);
    EXPECT_EQ(memory[1], 7u);
    // A size of zero, or one too large for memory, gives an invalid picture that the caller must
    // check.
    EXPECT_FALSE(PixelImage(0, 10).IsValid() || PixelImage(100000, 100000).IsValid());
}

TEST(PixelCoverage, IsTheAreaOfTheFigure)
{
    const auto area = [](const Coverage& coverage) {
        double sum = 0;
        // Full coverage is 255, so the sum counts whole and partial pixels as an area.
        for (int i = 0; i < 100 * 100; ++i) sum += coverage.At(i % 100, i / 100) / 255.0;
        return sum;
    };
    const PixelRect clip{0, 0, 100, 100};
    const Figures nested{RectangleFigure({10, 10, 40, 40}), RectangleFigure({20, 20, 10, 10})};
    EXPECT_NEAR(area(Coverage::Filled({EllipseFigure({10.3f, 20.6f, 80, 40})}, clip)), pi * 800, 10);
    // Only a quarter of this circle with radius 40 is inside the clip: pi * 1600 / 4.
    EXPECT_NEAR(area(Coverage::Filled({EllipseFigure({-40, 60, 80, 80})}, clip)), pi * 400, 6);
    // By default the inner rectangle is a hole: 1600 - 100. With the winding rule it is filled.
    EXPECT_NEAR(area(Coverage::Filled(nested, clip)), 1500, 0.1);
    EXPECT_NEAR(area(Coverage::Filled(nested, clip, Coverage::Winding)), 1600, 0.1);
    EXPECT_NEAR(area(Coverage::Outlined({EllipseFigure({20, 20, 60, 60})}, 4, clip)), pi * 60 * 4, 8);
    // The line is 6 wide, so its edges lie 3 * sqrt(2) beside the diagonal when measured along a
    // side. The two uncovered triangles together form a square with the side 100 - 3 * sqrt(2).
    EXPECT_NEAR(area(Coverage::Outlined({Figure{{-50, -50}, {150, 150}}}, 6, clip)),
                10000 - std::pow(100 - 3 * std::sqrt(2), 2), 25);
    // The rectangle starts in the middle of pixel 1, and a half of 255 is rounded up to 128.
    EXPECT_EQ(Coverage::Filled({RectangleFigure({1.5f, 0, 5, 5})}, clip).At(1, 2), 128);
}

TEST(PixelWater, DropsSpreadAndFade)
{
    WaterRipple water(21, 20);
    const PixelImage picture = Numbered(21, 20);
    PixelImage shown = PixelImage::Filled(21, 20, pureBlue);
    water.Render(picture, shown);
    // The outermost pixels aren't drawn and keep the blue.
    EXPECT_EQ(Differences(shown, picture).count, 21 * 20 - 19 * 18);

    water.AddDrop(10, 10, 3, 512, 0);
    const Found raised = FindPixels(picture, [&](int x, int y) { return water.HeightAt(x, y, 0) == 512; });
    // The squared distance must be below 3 * 3 = 9. Pixel 2, 2 with 8 is still inside and 3, 0 is
    // not, which leaves a square of 5 by 5.
    EXPECT_EQ(raised.count, 25);
    water.Draw(picture, shown);
    EXPECT_EQ(water.HeightAt(10, 10, 1), 0) << "drawing alone doesn't move the waves";
    water.Render(picture, shown);
    // The eight neighbours add up to 4096. A quarter of it, less the old height 0, is 1024, and
    // the damping takes a 32nd.
    EXPECT_EQ(water.HeightAt(10, 10, 1), 1024 - 32);
    // Only one neighbour of this pixel was raised: 512 / 4 = 128, less 4.
    EXPECT_EQ(water.HeightAt(13, 13, 1), 128 - 4);

    water.Clear();
    water.SetBox(10, 10, 100, 32, 0);
    water.Propagate(1);
    // The same rule with 32 everywhere gives 256 / 4 = 64, less 2. The next value, 47, is the mean
    // of 62 and 32.
    EXPECT_EQ(water.HeightAt(5, 5, 1), 62);
    water.Smooth(1);
    EXPECT_EQ(water.HeightAt(5, 5, 1), 47);
    water.PropagateWide(1);
    EXPECT_EQ(water.HeightAt(5, 5, 1), 17);
    water.AddCone(1, 1, 4, 640, 0);
    water.AddSineDrop(15, 15, 2, 800, 0);
    water.AddSineDrop(5, 15, 3, -524'288, 0);
    // The cone and the sine drops are added to the 32 that SetBox left in page 0.
    EXPECT_EQ(water.HeightAt(1, 1, 0), 72);
    EXPECT_EQ(water.HeightAt(15, 15, 0), 32 + 100);
    EXPECT_EQ(water.HeightAt(15, 14, 0), 32 + 99);
    // The depth is the negative divisor, so the cosine of 0 and of 341 remains.
    EXPECT_EQ(water.HeightAt(5, 15, 0), 32 - 65536);
    EXPECT_EQ(water.HeightAt(5, 14, 0), 32 - 65535);
}
