/*
 * Applies the frame effects to small generated pictures and compares the resulting pixels with
 * known values or with the unchanged picture. Most tests go through After, which starts from the
 * default settings of an effect, overrides some of them by offset and applies the effect with a
 * library shared by the tests. Other tests run over all effect ids and check that what the library
 * and the setting rows declare agrees with what happens to the pixels. A new effect is thus
 * covered by these loops at once and may need an entry in their lists of exceptions.
 */
#include <gtest/gtest.h>

#include <climits>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/effects/frames/effectsettings.h"
#include "tests/editor/effects/testpictures.h"

namespace {

using Settings = std::vector<std::pair<int, int>>; // offsets and values

// Built once at the first use and then shared, so it must stay constant. The default image is pure
// red, which makes it easy to recognise in a result. The red part of the eight patterns runs from
// 0 to 210 in steps of 30, so choosing another pattern changes the picture.
const EffectLibrary& Library()
{
    static const EffectLibrary library = [] {
        EffectLibrary made;
        made.defaultImage = std::make_shared<PixelImage>(PixelImage::Filled(3, 2, pureRed));
        for (int i = 0; i < 8; ++i)
            made.patterns.push_back(
                {{}, std::make_shared<PixelImage>(PixelImage::Filled(5, 3, Rgb(i * 30, 255, 255)))});
        return made;
    }();
    return library;
}

// Takes the frame by value and returns it changed, so a caller that still needs its picture passes
// a copy. The default rectangle is larger than the small test pictures but not than the wide ones
// of the blur test, which passes its own bounds.
PixelImage After(int id, PixelImage frame, const Settings& settings = {}, PixelRect rect = {0, 0, 999, 999},
                 int64_t positionMs = 0)
{
    EffectParams params = DefaultEffectParams(id);
    // Offsets count bytes in the settings block, so the second four-byte setting is at 4 and the
    // third at 8.
    for (const auto& [offset, value] : settings) params.Set(offset, value);
    Library().ApplyEffect(id, params, frame, rect, positionMs);
    return frame;
}

} // namespace

TEST(FrameEffects, EachSizeOfABlurIsStrongerInAnyPicture)
{
    for (const int width : {1920, 3840}) {
        // A hard edge in the middle of the picture: the width of the grey zone around it after the
        // blur measures the strength.
        const PixelImage edge =
            Painted(width, 8, [&](int x, int) { return x < width / 2 ? opaqueBlack : opaqueWhite; });
        double last = 0;
        for (int size = 1; size <= 32; ++size) {
            const PixelImage blurred = After(EffectId::Blur, edge.Copy(), {{0, size}}, edge.Bounds());
            // Counts the pixels of one row whose green lies between 29 and 227, which means
            // clearly neither black nor white.
            int changed = 0;
            for (int x = 0; x < width; ++x) changed += std::abs(Green(blurred.At(x, 4)) - 128) < 100;
            // Given in thousandths of the width, so that one expectation fits both widths. Size 32
            // should give 32 * 2.35 = 75.2, which is about 144 pixels of 1920 or 289 of 3840.
            const double share = 1000.0 * changed / width;
            // Each step in size must widen the zone by more than a thousandth of the width, so no
            // two sizes may look the same.
            EXPECT_GT(share, last + 1) << size;
            EXPECT_NEAR(share, size * 2.35, 2) << size;
            last = share;
        }
    }
}

TEST(FrameEffects, GiveTheKnownColours)
{
    // Pairs of similar cases pin down limits. For black and white, 128 in all channels becomes
    // white, but lowering red to 127 gives black. Replacing a colour compares the alpha too, so
    // black with alpha 254 stays. The negative keeps alpha 9 and turns 1 into 255 - 1 = 254.
    const struct
    {
        int id;
        Pixel before, after;
        Settings settings;
    } cases[]{
        {EffectId::WashedOut, opaqueBlack, Rgb(208, 195, 188)},
        {EffectId::Checkerboard, opaqueBlack, Rgb(47, 54, 49)},
        {EffectId::Haze, opaqueBlack, Rgb(44, 44, 44)},
        {EffectId::Gray, Rgb(200, 100, 50), Rgb(124, 124, 124)},
        {EffectId::BlackAndWhite, Rgb(128, 128, 128), opaqueWhite},
        {EffectId::BlackAndWhite, Rgb(127, 128, 128), opaqueBlack},
        {EffectId::Texture, Rgb(100, 100, 100), Rgb(84, 84, 84)},
        {EffectId::Texture, Rgb(100, 100, 100), Rgb(57, 57, 57), {{8, 7}}},
        {EffectId::ReplaceColor, opaqueBlack, opaqueWhite},
        {EffectId::ReplaceColor, Argb(254, 0, 0, 0), Argb(254, 0, 0, 0)},
        {EffectId::Negative, Argb(9, 1, 2, 3), Argb(9, 254, 253, 252)},
        {EffectId::Tint, Rgb(100, 100, 100), Rgb(97, 103, 99)},
        {EffectId::DarkGray, Rgb(90, 40, 200), Rgb(40, 40, 40)},
        {EffectId::Outlines, Rgb(90, 40, 200), opaqueWhite},
        {EffectId::Vignette, opaqueBlack, Rgb(85, 103, 103)},
        {EffectId::Relief, Rgb(90, 40, 200), Rgb(128, 128, 128)},
        {EffectId::Relief, Rgb(90, 40, 200), opaqueWhite, {{0, 100}}},
        {EffectId::Red, Rgb(100, 100, 100), Rgb(146, 54, 54)},
        {EffectId::Darken, Rgb(90, 40, 200), Rgb(40, 0, 150)},
        {EffectId::Faded, opaqueBlack, Rgb(94, 84, 84)},
        {EffectId::Mint, Rgb(250, 210, 100), Rgb(255, 255, 150)},
        {EffectId::Ice, Rgb(0, 155, 156), Rgb(7, 255, 255)},
        {EffectId::ScanLines, opaqueBlack, Rgb(24, 103, 103)},
        {EffectId::WhiteOut, Rgb(0, 50, 60), Rgb(200, 250, 255)},
        {EffectId::Rain, opaqueBlack, Rgb(73, 103, 103)},
    };
    for (const auto& [id, before, after, settings] : cases) {
        // The picture has a single colour and the centre is read, so effects that look at
        // neighbours find no edge there. That is why the relief gives a plain grey.
        const Pixel result = After(id, PixelImage::Filled(9, 9, before), settings).At(4, 4);
        EXPECT_EQ(result, after) << "effect " << id << std::hex << ": " << result;
    }
}

TEST(FrameEffects, PutPixelsInTheKnownPlaces)
{
    constexpr Pixel magenta = Rgb(255, 0, 255);
    // Born(x, y) is the pixel that Numbered puts at this place, so an expectation names where the
    // pixel came from. A vertical flip of 100 rows shows row 99 in row 0. The zoom into 100, 20 to
    // 150, 70 takes column 101 from 100 + 101 * 50 / 200 = 125 and row 51 from 20 + 51 * 50 / 100
    // = 45, both rounded down.
    const struct
    {
        int id, x, y;
        Pixel expected;
        Settings settings;
        // Cases that name no rectangle use the whole picture.
        PixelRect rect{0, 0, 200, 100};
    } cases[]{
        {EffectId::Zoom, 77, 33, Born(77, 33)},
        {EffectId::Zoom, 101, 51, Born(125, 45), {}, {100, 20, 150, 70}},
        {EffectId::BevelledGrid, 25, 6, opaqueBlack},
        {EffectId::BevelledGrid, 26, 6, opaqueWhite},
        {EffectId::BevelledGrid, 199, 6, Born(199, 6)},
        {EffectId::FilmStrip, 5, 2, opaqueBlack},
        {EffectId::Window, 100, 20, opaqueBlack},
        {EffectId::Window, 100, 50, Born(100, 50)},
        {EffectId::VideoWall, 10, 8, Born(84, 53)},
        {EffectId::Tiles, 60, 37, Born(42, 50)},
        {EffectId::FlipVertical, 3, 0, Born(3, 99)},
        {EffectId::FlipHorizontal, 3, 0, Born(196, 0)},
        {EffectId::UpsideDown, 3, 0, Born(196, 99)},
        {EffectId::MirrorRight, 199, 5, Born(80, 5)},
        {EffectId::MirrorRight, 0, 5, Born(119, 5), {{0, 0}}},
        {EffectId::MirrorRight, 199, 5, Born(0, 5), {{4, 51}}},
        {EffectId::MirrorBottom, 5, 99, Born(5, 40)},
        {EffectId::MirrorBottom, 5, 0, Born(5, 59), {{0, 1}}},
        {EffectId::Fisheye, 100, 50, Born(100, 50)},
        {EffectId::Fisheye, 140, 50, Born(109, 50)},
        {EffectId::Fisheye, 140, 90, Born(140, 90)},
        {EffectId::Flip, 3, 0, Born(3, 99)},
        {EffectId::Flip, 3, 0, Born(196, 0), {{0, 1}}},
        {EffectId::QuarterTurn, 99, 150, Born(150, 0)},
        {EffectId::Tilt, 10, 10, opaqueBlack},
        {EffectId::Skew, 50, 20, Born(52, 15)},
        {EffectId::Squeeze, 59, 50, opaqueBlack},
        {EffectId::Squeeze, 130, 65, Born(100, 50)},
        {EffectId::Rotate, 100, 10, Born(60, 49), {{0, 90}}},
        {EffectId::Magnify, 1, 1, Born(50, 25)},
        {EffectId::Mirror, 5, 99, Born(5, 40), {{0, 3}}},
        {EffectId::Sphere, 150, 50, Born(125, 50)},
        {EffectId::Sphere, 199, 99, Born(0, 0)},
        {EffectId::Badge, 20, 10, pureRed},
        {EffectId::Badge, 60, 10, Born(60, 10)},
        {EffectId::Line, 80, 12, magenta},
        {EffectId::Rectangle, 17, 7, magenta},
        {EffectId::Rectangle, 16, 7, Born(16, 7)},
        {EffectId::PictureInBox, 42, 22, Born(112, 62)},
        {EffectId::PictureInBox, 100, 50, magenta},
        {EffectId::Ellipse, 40, 20, magenta},
        {EffectId::Peephole, 40, 20, Born(40, 20)},
        {EffectId::Peephole, 21, 11, magenta},
        {EffectId::Pie, 50, 20, magenta},
        {EffectId::Ring, 42, 21, Born(42, 21)},
        {EffectId::Ring, 55, 20, magenta},
        {EffectId::Border, 5, 50, magenta},
        {EffectId::Border, 15, 50, opaqueBlack},
    };
    for (const auto& [id, x, y, expected, settings, rect] : cases) {
        const Pixel result = After(id, Numbered(200, 100), settings, rect).At(x, y);
        // Three effects may miss the expected pixel by a difference of 1, while the others have to
        // match exactly.
        EXPECT_LE(Difference(result, expected),
                  id == EffectId::VideoWall || id == EffectId::Tiles || id == EffectId::PictureInBox ? 1 : 0)
            << "effect " << id << " at " << x << ", " << y << std::hex << ": " << result;
    }
}

TEST(FrameEffects, ChangeTheFrameOrOnlyTheirRectangle)
{
    const PixelRect rect{20, 10, 150, 90};
    // These ids have no effect on offer. They must be reported as such and leave the frame
    // unchanged.
    const std::vector<int> unused{3, 9, 15, 24, 25, 26, 53, 67, 77, 95, 102, 103};
    // These effects must keep to the rectangle. The others may change pixels outside it, so an
    // effect missing from this list is not checked for that.
    const std::vector<int> confined{
        EffectId::WashedOut,     EffectId::GrayGrain,  EffectId::Haze,         EffectId::Sparkle,
        EffectId::BlackAndWhite, EffectId::Reflection, EffectId::ReplaceColor, EffectId::Negative,
        EffectId::Equalize,      EffectId::Tint,       EffectId::HalfShade,    EffectId::DarkGray,
        EffectId::Outlines,      EffectId::Blur,       EffectId::Bulge,        EffectId::Lens,
        EffectId::Twirl,         EffectId::Darken,     EffectId::Faded,        EffectId::Skew};
    PixelImage frame = Speckled(200, 100);
    frame.Row(50)[50] = 0;
    for (int id = 0; id < effectCount; ++id) {
        EXPECT_EQ(EffectLibrary::IsOffered(id), std::ranges::count(unused, id) == 0) << id;
        const Found changed = Differences(After(id, frame.Copy(), {}, rect), frame);
        EXPECT_EQ(changed.count > 0, EffectLibrary::IsOffered(id) && id != EffectId::PictureParticles) << id;
        if (std::ranges::count(confined, id) == 0) continue;
        // If cutting the changed area to the rectangle leaves it as it was, nothing outside the
        // rectangle has changed.
        EXPECT_EQ(changed.bounds.Common(rect), changed.bounds) << id;
    }
}

TEST(FrameEffects, RandomnessDependsOnThePosition)
{
    for (const int id : {EffectId::Sparkle, EffectId::OldFilm, EffectId::Noise, EffectId::Bubbles,
                         EffectId::Stardust, EffectId::Rings}) {
        // The same frame and settings are used for both times, so a difference can only come from
        // the position.
        const auto at = [id](int ms) { return After(id, Numbered(200, 100), {}, {0, 0, 200, 100}, ms); };
        // The pattern holds for a whole second: 3000 and 3999 ms look the same, and 4000 ms starts
        // the next one.
        EXPECT_EQ(Differences(at(3000), at(3999)).count, 0) << id;
        EXPECT_GT(Differences(at(3000), at(4000)).count, 0) << id;
    }
}

TEST(FrameEffects, SparklesSpreadOnlyOverEdges)
{
    const auto sparkles = [](const PixelImage& frame) {
        return Differences(After(EffectId::Sparkle, frame.Copy(), {{0, 100}}, {0, 0, 300, 300}), frame).count;
    };
    // A frame of one colour has no edges and may get at most 100 changed pixels. In the other
    // frame, each pixel differs from its direct neighbours, so there are edges everywhere.
    EXPECT_LE(sparkles(PixelImage::Filled(300, 300, pureBlue)), 100);
    EXPECT_GT(sparkles(Painted(300, 300, [](int x, int y) { return (x + y) % 2 ? pureBlue : pureRed; })),
              100);
}

// Each frame is a part of a larger image, whose other pixels must not change. The sanitizers detect other
// invalid accesses.
TEST(FrameEffects, SurviveAnySettingsRectanglesAndFrames)
{
    // Includes an empty rectangle, one that reaches beyond the frame, one with its right and
    // bottom edges before the left and top ones, and one whose width overflows an int.
    const PixelRect rects[]{
        {}, {0, 0, 1, 1}, {-9, -9, 99, 99}, {5, 3, 2, 1}, {INT_MIN, 1, INT_MAX, 3}, {1, 0, 9, 7}};
    const int numbers[]{0, -1, 1, 3, 100, INT_MAX, INT_MIN, 0x7FC00000, 0x7F800000, 0x42C80000};
    RandomNumbers random(14);
    // The range goes one id beyond each end on purpose, as unknown ids must do no harm either.
    for (int id = -1; id <= effectCount; ++id)
        for (int round = 0; round < 30; ++round) {
            EffectParams params = DefaultEffectParams(id);
            // Rounds 0 to 5 keep the default settings. Later rounds overwrite the block in steps
            // of four bytes, mostly with the numbers above. A block can be shorter than one step,
            // such as the single byte of the quarter turn, and Set has to cope with that.
            for (size_t at = 0; at < params.block.size() && round > 5; at += 4)
                params.Set(at, random.Below(4) ? numbers[random.Below(std::size(numbers))] : random.Next());
            // Rounds 6, 13, 20 and 27 also give the block a wrong size, and bytes that are added
            // get the value 255.
            if (round % 7 == 6) params.block.resize(random.Below(40), 255);
            // Five widths and four heights meet in all 20 combinations within the rounds. The
            // largest part, 33 by 12 at 2, 2, ends at 35, 14 and so leaves a margin on each side
            // of the 40 by 16 image.
            const PixelRect place = PixelRect::At(2, 2, std::array{1, 2, 17, 1, 33}[round % 5],
                                                  std::array{1, 2, 9, 12}[round % 4]);
            const PixelImage before = Speckled(40, 16, round % 3 == 0);
            // In odd rounds the frame shares the pixels of the larger image, so a write outside
            // the part shows up there. In even rounds it is a separate copy. The last round uses a
            // library without a default image and patterns, and the first two rounds have negative
            // positions.
            PixelImage around = before.Copy(),
                       frame = round % 2 ? around.Part(place) : around.Part(place).Copy();
            (round == 29 ? EffectLibrary() : Library())
                .ApplyEffect(id, params, frame, rects[round % 6], round * 777 - 900);
            const PixelRect changed = Differences(around, before).bounds;
            ASSERT_TRUE(frame.IsValid() && changed.Common(place) == changed) << id << ", round " << round;
        }
}

TEST(FrameEffects, EachRowChangesOnlyItsOwnSetting)
{
    for (int id = 0; id < effectCount; ++id) {
        const EffectParams defaults = DefaultEffectParams(id);
        // Cleaning up settings must not alter the defaults of an effect.
        EXPECT_EQ(UsableEffectParams(id, defaults), defaults) << id;
        for (const EffectRow& row : EffectRows(id)) {
            if (row.kind == EffectRow::Font || row.kind == EffectRow::ImageFile) continue;
            EffectParams params = defaults;
            // Rows with a range get their maximum. The others get a number with three different
            // bytes, so that a lost or mixed up byte is noticed when it is read back.
            const int value = row.minimum < row.maximum ? row.maximum : 0x123456;
            row.SetValue(params, value);
            // The changed row is recognised by its address, so EffectRows has to return the same
            // stored rows on each call. With new copies, the changed row would be compared with
            // its default.
            for (const EffectRow& other : EffectRows(id))
                EXPECT_EQ(other.Value(params), &other == &row ? value : other.Value(defaults))
                    << id << row.caption;
        }
    }
    EffectParams params = DefaultEffectParams(EffectId::ReplaceColor);
    // Rows take a colour with red in the lowest byte, as in a Windows COLORREF, and must convert
    // it to the order used by the pixels.
    EffectRows(EffectId::ReplaceColor)[0].SetValue(params, 0x0000FF);
    EXPECT_EQ(params.As<ReplaceColorSettings>().from, pureRed);
}

// An enabled row must have an effect on the picture.
TEST(FrameEffects, OnlyRowsWithAnEffectAreEnabled)
{
    // Three different sources are tried, because a setting may have no visible effect on one of
    // them. A black picture, for example, hides changes that only scale the brightness.
    const PixelImage sources[]{Speckled(200, 150), Numbered(200, 150),
                               PixelImage::Filled(200, 150, opaqueBlack)};
    // Tells whether the value of the row matters: it applies the effect with three values and
    // stops at the first result that differs from that of the first value.
    const auto changes = [&](int id, const EffectRow& row) {
        const bool isNumber = row.minimum < row.maximum;
        const int middle = (row.minimum + row.maximum) / 2;
        for (const PixelImage& source : sources) {
            std::vector<PixelImage> results;
            // A middle value is included because both ends of a range can look alike, as a full
            // turn does. For a pattern the last value is 7, the highest index in the library, and
            // for the remaining rows it is white.
            for (const int value : {isNumber ? row.minimum : 0, isNumber ? middle : 0xFF,
                                    isNumber                         ? row.maximum
                                    : row.kind == EffectRow::Pattern ? 7
                                                                     : 0xFFFFFF}) {
                EffectParams params = DefaultEffectParams(id);
                row.SetValue(params, value);
                results.push_back(source.Copy());
                Library().ApplyEffect(id, params, results.back(), {20, 15, 180, 135}, 3456);
                if (Differences(results[0], results.back()).count > 0) return true;
            }
        }
        return false;
    };
    for (int id = 0; id < effectCount; ++id) {
        // Without a picture it draws nothing.
        if (!EffectLibrary::IsOffered(id) || id == EffectId::PictureParticles) continue;
        for (const EffectRow& row : EffectRows(id)) {
            if (row.kind == EffectRow::Font) continue;
            if (id == EffectId::Zoom && row.IsFor(&ZoomSettings::rate))
                continue; // the page sets this value from the rectangle
            // This works in both directions: a row marked as read must change a picture, and one
            // that is not marked must change none.
            EXPECT_EQ(row.isRead, changes(id, row)) << id << " " << row.caption;
        }
    }
}

TEST(FrameEffects, SettingsSurviveStoring)
{
    for (int id = 0; id < effectCount; ++id) {
        EffectParams params = DefaultEffectParams(id);
        // Flipping one bit makes the block differ from the defaults. Otherwise a reader that
        // always returned the defaults would pass.
        if (!params.block.empty()) params.block.back() ^= 1;
        // The path contains a character outside ASCII, so storing must keep more than plain
        // letters. It is set only for effects with a row for an image file.
        for (const EffectRow& row : EffectRows(id))
            if (row.kind == EffectRow::ImageFile) params.picturePath = "C:\\雪.png";
        EXPECT_EQ(ReadEffectParams(id, StoreEffectParams(params)), params) << id;
    }
    // A stored block of the wrong size, here 11 bytes, must be discarded as a whole in favour of
    // the defaults.
    EXPECT_EQ(ReadEffectParams(EffectId::BevelledGrid, std::vector<uint8_t>(11, 9)),
              DefaultEffectParams(EffectId::BevelledGrid));
    EXPECT_EQ(DefaultEffectParams(EffectId::QuarterTurn).block, std::vector<uint8_t>{1});
    EXPECT_EQ(DefaultEffectParams(EffectId::Rectangle).As<ShapeSettings>().fillColor, 0xFF00FFu);
}

// The pages offer a rectangle only for effects that use it.
TEST(FrameEffects, DeclareWhetherTheyUseTheirRectangle)
{
    for (int id = 0; id < effectCount; ++id) {
        if (id == EffectId::PictureParticles) continue; // without a picture file it draws nothing
        // Everything but the rectangle is equal in both calls, including the position, so random
        // effects draw the same and cannot cause a false difference.
        const auto after = [&](PixelRect rect) {
            PixelImage frame = Speckled(160, 120);
            frame.Row(0)[0] = opaqueBlack; // the effect that replaces a colour looks for this one
            return After(id, std::move(frame), {}, rect, 1300);
        };
        const bool differs = Differences(after({0, 0, 160, 120}), after({50, 30, 110, 80})).count > 0;
        // An effect that ignores its rectangle must not claim to use it, and the reverse.
        EXPECT_EQ(EffectLibrary::UsesRect(id), differs) << id;
    }
}

// Otherwise the compositor would apply them before a blur, and they would move hidden content out of its
// area.
TEST(FrameEffects, DeclareWhetherTheyMovePixels)
{
    // An effect like a blur may change this number of neighbouring pixels.
    const PixelRect patch{60, 40, 80, 60}, reach = patch.Shrunk(-11);
    // The two pictures differ only in the patch. Where they still differ after the same effect is
    // therefore how far the pixels of the patch have an influence.
    PixelImage plain = Speckled(160, 120), patched = plain.Copy();
    patched.Fill(patch, pureRed);
    for (int id = 0; id < effectCount; ++id) {
        // What hides something may need a larger reach here, like the blur, but never this trait.
        EXPECT_FALSE(EffectLibrary::MovesPixels(id) && EffectLibrary::Covers(id)) << id;
        // The last two effects depend on all pixels of the picture.
        if (EffectLibrary::MovesPixels(id) || id == EffectId::Equalize || id == EffectId::HalfShade) continue;
        const Settings settings = id == EffectId::Blur ? Settings{{0, 16}} : Settings(); // has a larger reach
        const Found changed =
            Differences(After(id, plain.Copy(), settings), After(id, patched.Copy(), settings));
        // A difference beyond the reach means that the effect carries pixels away and has to
        // declare this.
        EXPECT_EQ(changed.bounds.Common(reach), changed.bounds) << id;
    }
}
