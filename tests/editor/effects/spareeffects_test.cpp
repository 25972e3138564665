// Tests effects and image operations that no program uses.
#include <gtest/gtest.h>

#include <set>

#include "editor/effects/pixels/filters/blureffects.h"
#include "spare/editor/effects/colorreduction.h"
#include "spare/editor/effects/effectprogress.h"
#include "spare/editor/effects/effectvariants.h"
#include "spare/editor/effects/imageoperationhost.h"
#include "spare/editor/effects/motionsteps.h"
#include "spare/editor/effects/movingspots.h"
#include "spare/editor/effects/pictureitemvariants.h"
#include "spare/editor/effects/picturesequence.h"
#include "tests/editor/effects/testpictures.h"

namespace {

// Base for most operation numbers below: row + 60 is operation 32855. Numbers under the base are
// written in full.
constexpr int row = 32795;

// Runs one operation on a fresh host. The callback comes after the image is moved in and before
// the operation, so it can change any setting, and settings it leaves alone keep the host's
// defaults. The image is taken by value and moved through, so callers that need theirs again pass
// a copy.
PixelImage Result(int operation, PixelImage image, const std::function<void(ImageOperationHost&)>& set = {})
{
    ImageOperationHost host;
    host.image = std::move(image);
    if (set) set(host);
    host.RunOperation(operation);
    return std::move(host.image);
}

// Reads the middle of a uniform picture. Its neighbours within four pixels have the same colour,
// so edges don't influence operations with a small neighbourhood.
Pixel ColorAfter(int operation, Pixel color, const std::function<void(ImageOperationHost&)>& set = {})
{
    return Result(operation, PixelImage::Filled(9, 9, color), set).At(4, 4);
}

// Pixels that differ only in alpha count as different colours.
std::set<Pixel> Colors(const PixelImage& image)
{
    std::set<Pixel> colors;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) colors.insert(image.At(x, y));
    return colors;
}

// Needs a non-empty image, because the sum is divided by both dimensions.
double Brightness(const PixelImage& image)
{
    double sum = 0;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) sum += GrayLevel(image.At(x, y));
    return sum / image.Width() / image.Height();
}

} // namespace

TEST(ImageOperations, GiveTheKnownColours)
{
    const Pixel color = Rgb(100, 150, 200);
    // The expected values can be worked out for red = 100. Operation 32777 gives 255 - 100 = 155.
    // Row + 16 spreads values around 128 by 1.1, 128 - 30.8 = 97, and row + 105 narrows them by
    // 0.9. Row + 99 is logarithmic, 255 * ln 101 / ln 256 = 212, and row + 100 is the square root,
    // 255 * sqrt(100 / 255) = 160. Row + 204 moves values away from the grey 140 by 1.25, 140 - 50
    // = 90. Row + 999 stands for a number without an operation, which must change nothing.
    const struct
    {
        int operation;
        Pixel expected;
    } cases[]{
        {32777, Rgb(155, 105, 55)},
        {32778, Rgb(140, 140, 140)},
        {row + 14, Rgb(110, 160, 210)},
        {row + 15, Rgb(90, 140, 190)},
        {row + 16, Rgb(97, 152, 207)},
        {row + 105, Rgb(103, 148, 193)},
        {row + 17, Rgb(127, 127, 127)},
        {row + 18, color},
        {row + 21, opaqueWhite},
        {row + 22, color},
        {row + 69, color},
        {row + 119, opaqueBlack},
        {row + 99, Rgb(212, 231, 244)},
        {row + 100, Rgb(160, 196, 226)},
        {row + 101, color},
        {row + 137, color},
        {row + 139, color},
        {row + 204, Rgb(90, 152, 215)},
        {row + 4, opaqueWhite},
        {32773, color},
        {row + 999, color},
    };
    // A difference of one is allowed for rounding.
    for (const auto& [operation, expected] : cases)
        EXPECT_LE(Difference(ColorAfter(operation, color), expected), 1) << operation;

    // The same settings serve both modes. Shifting clamps each channel by itself: 100 - 101 gives
    // 0, 150 stays, 200 + 100 gives 255. Solarizing inverts only what lies above the level of 120,
    // so 100 stays, 150 becomes 105 and 200 becomes 55.
    const auto mode = [&](ImageOperationHost::ColorMode mode) {
        return ColorAfter(row + 13, color, [&](ImageOperationHost& host) {
            host.color = {.mode = mode, .level = 120, .linked = false, .red = -101, .blue = 100};
        });
    };
    EXPECT_EQ(mode(ImageOperationHost::ShiftColors), Rgb(0, 150, 255));
    EXPECT_EQ(mode(ImageOperationHost::Solarize), Rgb(100, 105, 55));
    EXPECT_EQ(ColorAfter(row + 68, color,
                         [](ImageOperationHost& host) {
                             // A gamma of 2 lifts red to 255 * sqrt(100 / 255) = 160 and 1 keeps
                             // green. A gamma of 0, which has no reciprocal, must leave blue as it
                             // is.
                             host.gamma = {2, 1, 0};
                         }),
              Rgb(160, 150, 200));
    // The same operation left the bluish colour in the table alone; here only the dominant red is
    // lowered.
    EXPECT_EQ(ColorAfter(row + 139, Rgb(250, 40, 40)), Rgb(82, 40, 40));
    const PixelImage dark =
        Painted(10, 10, [](int x, int) { return x < 5 ? Rgb(0, 0, 200) : Rgb(0, 100, 0); });
    // Green 100 has a grey value of about 58, blue 200 only about 22. Stretching by 255 / 58 takes
    // green past 255, where it is clamped. Had the highest channel, 200, set the scale, green
    // would end at 127.
    EXPECT_EQ(Result(row + 96, dark.Copy()).At(9, 0), Rgb(0, 255, 0)) << "the brightest grey value";
}

TEST(ImageOperations, PutPixelsInTheKnownPlaces)
{
    const PixelImage image = Numbered(30, 20);
    EXPECT_EQ(Result(32774, image.Copy()).At(0, 0), Born(29, 0));
    EXPECT_EQ(Result(32775, image.Copy()).At(0, 0), Born(0, 19));
    // The host's points must turn along with the picture. Pixel (3, 5) ends at (14, 3) clockwise
    // and at (5, 26) the other way, and the colour under the moved point proves that both used the
    // same turn.
    for (const bool clockwise : {false, true}) {
        ImageOperationHost host;
        host.image = image.Copy();
        host.points = {{3, 5}};
        host.RunOperation(row + (clockwise ? 61 : 60));
        EXPECT_EQ(host.image.Bounds(), (PixelRect{0, 0, 20, 30}));
        EXPECT_EQ(host.image.At(int(host.points[0].x), int(host.points[0].y)), Born(3, 5)) << clockwise;
    }
    // Ten extra columns are split evenly, five on each side, so the picture starts at x = 5.
    // Without vertical centring its top row stays at the top and the lower ten rows are cut off.
    const PixelImage canvas = Result(row + 198, image.Copy(), [](ImageOperationHost& host) {
        host.canvas = {.width = 40, .height = 10, .centerY = false, .background = pureBlue};
    });
    EXPECT_EQ(canvas.At(4, 0), pureBlue);
    EXPECT_EQ(canvas.At(5, 0), Born(0, 0));
    const PixelImage cut = Result(row + 198, image.Copy(), [](ImageOperationHost& host) {
        // Margins are left, top, right and bottom; negative ones cut. The width is 30 - 2 + 1 = 29
        // and the height 20 + 3 = 23, so source pixel (2, 0) moves to (0, 3).
        host.canvas.margins = {-2, 3, 1, 0};
    });
    EXPECT_EQ(cut.Bounds(), (PixelRect{0, 0, 29, 23}));
    EXPECT_EQ(cut.At(0, 3), Born(2, 0));
    for (const auto& [part, expected] : {std::pair{214, 255}, {215, 180}}) {
        const Pixel blue = ColorAfter(row + part, Rgb(100, 100, 130));
        EXPECT_GE(Blue(blue), expected) << part;
        EXPECT_LT(Red(blue), 100) << part;
    }
    const PixelImage moved = Result(row + 153, image.Copy(), [](ImageOperationHost& host) {
        host.kernel.weights.assign(25, 0);
        // The 25 weights form rows of five, so index 4 is the last column of the first row.
        host.kernel.weights[4] = 1; // takes the pixel two columns to the right and two rows above
    });
    EXPECT_EQ(moved.At(10, 10), Born(12, 8));
}

TEST(ImageOperations, CanvasTakesTheTransparentColour)
{
    ImageOperationHost host;
    host.image = PixelImage::Filled(4, 4, WithAlpha(pureBlue, 100));
    host.transparentColor = Rgb(250, 3, 1);
    host.reduction = {.bits = 4, .ownPalette = false};
    host.canvas = {.width = 6, .height = 4, .centerX = false, .usesTransparentColor = true};
    // The reduction must run before the canvas grows, because the new area takes the transparent
    // colour as matched to the reduced palette: (250, 3, 1) becomes pure red. The alpha of 100
    // survives both operations.
    host.RunOperation(row);
    host.RunOperation(row + 198);
    EXPECT_EQ(host.image.At(5, 0), pureRed) << "the nearest colour of the palette";
    EXPECT_EQ(host.image.At(0, 0), WithAlpha(pureBlue, 100));
    // Columns 0 to 3 match the first pixel and are trimmed, which leaves the two red columns added
    // by the canvas.
    host.RunOperation(row + 240);
    EXPECT_EQ(host.image.Width(), 2) << "without the edges that look like the first pixel";

    // The source is opaque, so with 32 bits it is the operation that adds the alpha channel.
    for (const int bits : {24, 32})
        EXPECT_EQ(Result(row + 1, PixelImage::Filled(2, 2, pureRed),
                         [&](ImageOperationHost& host) { host.raisedBits = bits; })
                      .HasAlpha(),
                  bits == 32);
}

TEST(ImageOperations, TurnWithAChoiceOfFilterAndSurroundings)
{
    const PixelImage image = Numbered(30, 20);
    const auto turned = [&](Rotation rotation) {
        return Result(32779, image.Copy(), [&](ImageOperationHost& host) { host.rotation = rotation; });
    };
    // Covers the filters up to Hermite by number; a value placed after it wouldn't be tried.
    for (int interpolation = 0; interpolation <= int(Interpolation::Hermite); ++interpolation) {
        const PixelImage whole =
            turned({.degrees = 90, .keepSize = false, .interpolation = Interpolation(interpolation)});
        EXPECT_EQ(whole.Bounds(), (PixelRect{0, 0, 20, 30}));
        // The turn is clockwise: source pixel (10, 5) of a picture 20 high lands at (19 - 5, 10) =
        // (14, 10).
        EXPECT_LE(Difference(whole.At(14, 10), Born(10, 5)), 1) << interpolation;
    }
    const struct
    {
        Rotation::BeyondEdge beyondEdge;
        Pixel expected; // of a pixel that is five pixels above the picture
    } cases[]{
        {Rotation::CornerColor, Born(0, 0)}, {Rotation::ClearBlack, 0},
        {Rotation::Background, pureBlue},    {Rotation::Wrapped, Born(20, 15)},
        {Rotation::Repeated, Born(20, 0)},   {Rotation::Mirrored, Born(20, 4)},
        {Rotation::Clear, clearWhite},
    };
    for (const auto& [beyondEdge, expected] : cases) {
        const PixelImage kept = turned({.degrees = 90,
                                        .interpolation = Interpolation::Nearest,
                                        .beyondEdge = beyondEdge,
                                        .background = pureBlue});
        EXPECT_EQ(kept.Bounds(), image.Bounds());
        // Turning back around the centre takes (29, 15) to (20, -5). Wrapping adds the height and
        // gives row 15, repeating stays on row 0, and mirroring counts -1 as row 0 and so reaches
        // row 4.
        EXPECT_EQ(kept.At(29, 15), expected) << beyondEdge;
    }
}

TEST(ImageOperations, ResizeInEachMode)
{
    const auto resized = [](const PixelImage& image, int width, int height, int mode) {
        return Result(32794, image.Copy(), [=](ImageOperationHost& host) {
            host.size = {.width = width, .height = height, .mode = mode};
        });
    };
    const PixelImage image = Numbered(30, 20);
    const PixelImage stripes = Painted(40, 40, [](int x, int) { return x % 2 ? opaqueWhite : opaqueBlack; });
    for (int mode = 0; mode < 8; ++mode) {
        const PixelImage large = resized(image, 60, 40, mode);
        EXPECT_EQ(large.Bounds(), (PixelRect{0, 0, 60, 40}));
        EXPECT_LE(Difference(large.At(30, 20), Born(15, 10)), 1) << mode;
        const PixelImage small = resized(stripes, 10, 10, mode);
        // Each target pixel covers four columns of alternating black and white. Mode 0 takes a
        // single, even column and gets black, while the other modes average to about 127.
        EXPECT_NEAR(GrayLevel(small.At(5, 5)), mode ? 127 : 0, 2) << mode;
    }
}

TEST(ImageOperations, MovePixelsByUpToTwo)
{
    // Every pixel stores its own position in red and green, so subtracting the place where it is
    // found gives the distance it moved. The border is left out because moves there may be cut
    // short.
    const PixelImage places = Painted(60, 60, [](int x, int y) { return Rgb(x, y, 0); });
    const PixelImage moved = Result(row + 106, places.Copy());
    std::set<int> across, down;
    for (int y = 5; y < 55; ++y)
        for (int x = 5; x < 55; ++x) {
            across.insert(Red(moved.At(x, y)) - x);
            down.insert(Green(moved.At(x, y)) - y);
        }
    EXPECT_EQ(across, (std::set{-2, -1, 0, 1, 2}));
    EXPECT_EQ(down, across);
}

TEST(ImageOperations, AllKeepTheImageUsable)
{
    // The range also includes numbers without an operation. An empty image must stay empty, even
    // though the canvas and the new size ask for 5 by 5.
    for (int operation = 32770; operation < 33040; ++operation)
        for (const auto& [width, height] : {std::pair{1, 1}, {70, 3}, {0, 0}}) {
            const PixelImage image = Result(operation, Speckled(width, height), [](ImageOperationHost& host) {
                host.canvas.width = host.canvas.height = host.size.width = host.size.height = 5;
            });
            EXPECT_EQ(image.IsValid(), width > 0) << operation;
        }
}

TEST(ColorReduction, ReplacesSimilarColoursByOne)
{
    const PixelImage ramp = Painted(128, 32, [](int x, int) { return Rgb(2 * x, 2 * x, 2 * x); });
    const auto reduced = [&](int bits, int colors, bool own) {
        return Result(row, ramp.Copy(), [=](ImageOperationHost& host) {
            host.reduction = {.bits = bits, .ownPalette = own, .colors = colors};
        });
    };
    // The colour limit applies below what the bits allow: four colours although 4 bits have room
    // for sixteen.
    EXPECT_EQ(Colors(reduced(4, 4, true)).size(), 4u);
    EXPECT_EQ(Colors(reduced(8, 20, true)).size(), 20u);
    // The fixed palette offers just four greys, so the ramp collapses to those. One bit gives
    // black and white even if an own palette is requested.
    EXPECT_EQ(Colors(reduced(4, 16, false)),
              (std::set{opaqueBlack, opaqueWhite, Rgb(128, 128, 128), Rgb(192, 192, 192)}));
    EXPECT_EQ(UsualPalette(4).size(), 16u);
    EXPECT_EQ(Colors(reduced(1, 16, true)), (std::set{opaqueBlack, opaqueWhite}));
    // If the palette doesn't contain a grey, its average brightness must still be right.
    const PixelImage gray = PixelImage::Filled(64, 64, Rgb(90, 90, 90));
    using enum Diffusion;
    // An average of 90 means that about 35 percent of the pixels are white. None is held to this
    // too, so it can't be a plain threshold, which would turn the whole picture black or white.
    for (const Diffusion dithering : {None, FloydSteinberg, Burkes, Stucki}) {
        const PixelImage pattern =
            Result(row + 3, gray.Copy(), [=](ImageOperationHost& host) { host.dithering = dithering; });
        EXPECT_EQ(Colors(pattern), (std::set{opaqueBlack, opaqueWhite}));
        EXPECT_NEAR(Brightness(pattern), 90, 8) << int(dithering);
    }
}

TEST(EffectProgress, FollowsAndStopsAnEffect)
{
    // Records each report and returns false, which asks the effect to stop, from the given
    // percentage on.
    struct Watcher : EffectProgress
    {
        explicit Watcher(int last) : last(last) {}
        bool OnProgress(int percent) override
        {
            seen.push_back(percent);
            return percent < last;
        }
        std::vector<int> seen;
        int last;
    };
    PixelImage image = Speckled(600, 400);
    const PixelImage before = image.Copy();
    Watcher impatient(50);
    // A stopped effect must leave the image untouched, not half inverted. The last report lying
    // between 50 and 99 shows that reports come often enough and end after the refusal.
    EXPECT_FALSE(ApplyEffect(image, InvertEffect(), impatient));
    EXPECT_EQ(Differences(image, before).count, 0);
    EXPECT_GE(impatient.seen.back(), 50);
    EXPECT_LT(impatient.seen.back(), 100);
    // No percentage reaches 101, so this one lets the effect finish.
    Watcher patient(101);
    EXPECT_TRUE(ApplyEffect(image, InvertEffect(), patient));
    // The complement flips alpha as well, so the opaque bits are set again.
    EXPECT_EQ(image.At(5, 5), ~before.At(5, 5) | opaqueBlack);
    EXPECT_TRUE(std::ranges::is_sorted(patient.seen));
    EXPECT_EQ(patient.seen.back(), 100);
}

TEST(EffectVariants, DrawPatternsFadeEdgesAndSpreadLevels)
{
    PixelImage image = PixelImage::Filled(4, 4, WithAlpha(pureBlue, 100));
    // The single texture pixel repeats over the whole image, and the picture's own alpha of 100 is
    // kept.
    OverlayTexture(image, PixelImage::Filled(1, 1, pureRed), 255, true);
    EXPECT_EQ(image.At(1, 1), WithAlpha(pureRed, 100));

    PixelImage square = PixelImage::Filled(40, 40, pureRed);
    BlurOntoNothing(square, 4);
    EXPECT_EQ(square.At(20, 20), pureRed);
    // At the edge roughly half of the blur window lies outside, so alpha falls to a little over
    // half. The colour must stay pure red, with no black mixed in from outside.
    EXPECT_NEAR(Alpha(square.At(20, 0)), 128 + 20, 12);
    EXPECT_EQ(WithAlpha(square.At(20, 0), 255), pureRed);

    PixelImage half = Painted(
        40, 4, [](int x, int) { return x < 20 ? pureRed : WithAlpha(pureBlue, 0); }, true);
    // Only alpha is spread. The transparent pixels keep their blue and become partly visible.
    BlurAlpha(half, 4);
    EXPECT_EQ(WithAlpha(half.At(21, 1), 255), pureBlue);
    EXPECT_GT(Alpha(half.At(21, 1)), 20);

    std::array<LevelCounts, 3> counts{};
    // Half of the counted red values are at or below 10, so level 10 maps to 127. Green and blue
    // have no counts and must pass unchanged, without a division by zero.
    counts[0][10] = counts[0][20] = 5;
    const LookupTableEffect table = EqualizingTable(counts);
    EXPECT_EQ(table(Rgb(10, 77, 0)), Rgb(127, 77, 0));
    EXPECT_EQ(EqualizingTable(counts, 2)(Rgb(10, 0, 0)), opaqueBlack);
    // The result is the length of (3, -4) with the sign of y. The origin has no direction and must
    // come back as itself.
    EXPECT_FLOAT_EQ(OutToCircle({3, -4}).y, -5);
    EXPECT_EQ(OutToCircle({}), FloatPoint());
}

TEST(PictureItemVariants, TintStyleAndMask)
{
    const PictureStyle tinted{.keyColor = ToColorRef(Rgb(255, 0, 0)), .keyLevel = 50};
    PixelImage frame = PixelImage::Filled(40, 40, opaqueBlack);
    DrawPictureItemTinted(frame, {{0, 0, 40, 40}}, PixelImage::Filled(9, 9, opaqueWhite), tinted);
    EXPECT_LE(Difference(frame.At(20, 20), Rgb(127, 63, 63)), 1);

    PixelImage picture = Numbered(30, 20);
    // Together the turn and the flip swap the axes: pixel (x, y) lands at (y, x), so (29, 0) is
    // found at (0, 29).
    ApplyPictureStyle(picture, {.quarterTurns = 1, .flipHorizontal = 1});
    EXPECT_EQ(picture.Bounds(), (PixelRect{0, 0, 20, 30}));
    EXPECT_EQ(picture.At(0, 0), Born(0, 0));
    EXPECT_EQ(picture.At(0, 29), Born(29, 0));

    PixelImage framed = PixelImage::Filled(30, 20, pureBlue);
    // The border is added around the picture, which keeps all its 600 pixels. Four rows or columns
    // along each side make 400 red pixels; corners may add more.
    ApplyPictureStyle(framed, {.border = {.distance = 4, .color = 0x0000FF, .secondColor = 0x0000FF}});
    EXPECT_EQ(FindColor(framed, pureBlue).count, 30 * 20);
    EXPECT_GE(FindColor(framed, pureRed).count, 4 * 2 * (30 + 20));

    const PixelImage mask =
        Painted(10, 30, [](int x, int) { return x < 5 ? Rgb(199, 199, 199) : Rgb(200, 0, 0); });
    // The result has the size common to both, 10 by 20. A red of 200 reaches the threshold's high
    // byte 0xC8 although green and blue are zero; 199 doesn't, and 0xC9 is already too much.
    const PixelImage composed = ComposeMaskOverBlack(Numbered(30, 20), mask, 0xC8C8C8);
    EXPECT_EQ(composed.Bounds(), (PixelRect{0, 0, 10, 20}));
    EXPECT_EQ(composed.At(4, 3), opaqueBlack);
    EXPECT_EQ(composed.At(5, 3), Born(5, 3));
    EXPECT_EQ(ComposeMaskOverBlack(Numbered(30, 20), mask, 0xC9C8C8).At(5, 3), opaqueBlack) << "red is high";

    const auto window = std::make_shared<PixelImage>(
        Painted(64, 36, [](int x, int) { return x < 32 ? opaqueWhite : Rgb(254, 255, 255); }));
    // The first entry has no picture, so drawing with it must leave the target untouched.
    const MaskLibrary masks{{{{"None", "none"}}, {{"Window", "window"}, window}}};
    PixelImage target = PixelImage::Filled(64, 36, pureBlue);
    DrawMask(target, target.Bounds(), Numbered(64, 36), {"none"}, masks);
    EXPECT_EQ(FindColor(target, pureBlue).count, 64 * 36);
    // The area is in percent, so the mask covers x 32 to 64 and y 18 to 36. Its pure white half,
    // up to x = 48, lets the picture through. The other half is painted in its own colour,
    // although that is only one level from white. Outside the mask the picture shows, as at (60,
    // 10).
    DrawMask(target, target.Bounds(), Numbered(64, 36), {"window", {50, 50, 100, 100}}, masks);
    EXPECT_EQ(target.At(40, 20), Born(40, 20));
    EXPECT_EQ(target.At(60, 20), Rgb(254, 255, 255));
    EXPECT_EQ(target.At(60, 10), Born(60, 10));
}

TEST(MovingSpots, TurnBackAndGrow)
{
    Bubble bubble{.box = PixelRect::At(80, 10, 10, 10), .velocityX = 4, .velocityY = -3};
    PixelRect reached = bubble.box;
    // A hundred steps of 4 pixels cross the free width of 90 several times. The bubble must stay
    // wholly inside and still turn back within one step of each wall.
    for (int i = 0; i < 100; ++i) {
        MoveBubble(bubble, {0, 0, 100, 50});
        EXPECT_EQ(bubble.box.Common({0, 0, 100, 50}), bubble.box);
        reached = reached.Joined(bubble.box);
    }
    EXPECT_LT(reached.left, 5);
    EXPECT_GT(reached.right, 95);

    std::vector<Ring> rings{{.x = 5, .y = 0, .endY = 8, .width = 1, .height = 1, .widthLimit = 5}};
    // After three calls the ring has passed its endY and is still narrower than its limit of 5.
    // The fourth call removes it from the vector, so positions in the vector don't last across
    // calls.
    for (int i = 0; i < 3; ++i) AdvanceRings(rings, 2);
    ASSERT_EQ(rings.size(), 1u);
    EXPECT_EQ(std::tie(rings[0].x, rings[0].y, rings[0].width, rings[0].height),
              std::make_tuple(11, 12, 3, 2));
    AdvanceRings(rings, 2);
    EXPECT_TRUE(rings.empty());
}

TEST(MotionSteps, GoFromPointToPoint)
{
    MotionPreset preset;
    preset.items = {{1, 0, {{0, 0}, {0.5f, 0}}}, {1, 0.5f, {{0, 0.5f}}}};
    preset.keys = {{.time = 0}, {.time = 1, .horizontalScale = 0.5f}};
    // The steps hold a pointer to the preset, which must therefore outlive them.
    MotionSteps steps{&preset, 0.5f};
    // Each call moves the shared state on, so the order of the expectations matters. A fresh red
    // frame shows where the picture was drawn.
    const auto step = [&](const PixelRect& area = {0, 0, 40, 20}) {
        PixelImage frame = PixelImage::Filled(40, 20, pureRed);
        StepMotionState(frame, area, steps);
        return FindColor(frame, pureRed).bounds;
    };
    EXPECT_EQ(step(), (PixelRect{0, 0, 40, 20}));
    // The second point lies half the width to the right, 0.5 * 40 = 20, and the part beyond the
    // frame is cut off.
    EXPECT_EQ(step(), (PixelRect{20, 0, 40, 20}));
    // The second item moves the picture down by 0.5 * 20 = 10, and the last key halves its width
    // to 20.
    EXPECT_EQ(step(), (PixelRect{0, 10, 20, 20}));
    EXPECT_EQ(step(), (PixelRect{0, 0, 40, 20})) << "the path has ended";
    steps = {&preset, 0.5f, 0, 0, 1};
    EXPECT_EQ(step({10, 0, 20, 20}), (PixelRect{7, 0, 40, 20}))
        << "half of the area's width to the right, with a soft edge";
}

TEST(PictureSequences, ShowOnePictureAfterAnother)
{
    const auto red = std::make_shared<PixelImage>(PixelImage::Filled(3, 3, pureRed));
    PictureSequence sequence{{.left = 5, .top = 6, .right = 15, .bottom = 26, .count = 3},
                             {red, nullptr, red, red}};
    // The rectangle is 10 by 20, so a drawn picture covers 200 pixels. A null picture uses up its
    // turn without drawing, and the count of 3 ends the sequence before the fourth picture.
    for (const int covered : {200, 0, 200, 0, 0}) {
        PixelImage frame = PixelImage::Filled(40, 40, pureBlue);
        sequence.DrawNext(frame);
        EXPECT_EQ(FindColor(frame, pureRed).count, covered);
    }
}
