/*
 * Draws pictures, callouts and texts into small frames of one known colour and checks single
 * pixels, or the bounds of what changed, against numbers that can be worked out by hand. Numbered
 * pictures give each pixel a colour that tells its source column and row, so a wrong turn, flip or
 * offset shows at once. Masks and motions come from small libraries built here, not from data
 * files. Parsing of motions and paths, and the conversion to stored records and back, are checked
 * directly. The last test feeds arbitrary records to all three drawing functions and watches the
 * memory around the frame.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "editor/effects/overlays/captionstylelibrary.h"
#include "editor/effects/overlays/pathdata.h"
#include "editor/effects/overlays/pictureitem.h"
#include "editor/effects/overlays/shapepath.h"
#include "tests/editor/effects/testpictures.h"

namespace {

// 60 by 40 pixels, the size of the default picture, so nothing is scaled and picture pixel x, y
// lands at 20 + x, 30 + y. The centre is 50, 50, which is also the centre of the frame.
constexpr PixelRect place{20, 30, 80, 70};

// The mask "half" is dark in its left half.
MaskLibrary Masks()
{
    // The two colours are chosen at the limit: grey 199 hides and red 200 shows. The average of
    // the red pixel is far below 199, so a mask judged by average brightness would hide both
    // halves.
    const auto half = std::make_shared<PixelImage>(
        Painted(60, 40, [](int x, int) { return x < 30 ? Rgb(199, 199, 199) : Rgb(200, 0, 0); }));
    // "none" has an image on purpose, to show that this key switches masking off regardless.
    // "lost" is an entry without an image.
    return {{{{"None", "none"}, half}, {{"Half", "half"}, half}, {{"Lost", "lost"}}}};
}

PixelImage Drawn(const PictureStyle& style, const PixelImage& picture = Numbered(60, 40),
                 const MovedOverlay& moved = {place}, float scale = 1)
{
    PixelImage frame = PixelImage::Filled(100, 100, pureBlue);
    DrawPictureItem(frame, moved, picture, style, Masks(), scale);
    return frame;
}

PixelRect Covered(const PixelImage& frame)
{
    // A drawn pixel that is pure blue itself would count as untouched, so the tests use other
    // colours for what they draw.
    return FindPixels(frame, [&](int x, int y) { return frame.At(x, y) != pureBlue; }).bounds;
}

// Of these lines, None, Glide, Steps, Gap and Cut become entries. The remark, Short, which has no
// path, and Gone are dropped. Callers depend on this count and on None being first.
MotionPresetLibrary Motions()
{
    MotionPresetLibrary library;
    library.Load({"// a remark", "None\tnone\t1,0,2;0,0;1,1", "Short\tshort",
                  "Gone\tgone\t1,0,1;0,0 // a remark",
                  " Glide \tglide\t1,0,2;0.25,0.5;0.75,0.5\t0,1,1,0,100;1,2,2,90,0",
                  "Steps\tsteps\t1,0,5;0,0;0.1,0;0.5,-1.5;0.7,0;1,1",
                  "Gap\tgap\t1,0.2,1;0.5,0.5  1,0.6,1;0,0;9,9", "Cut\tcut\t1,0,2;-1;\t0,2;"},
                 "C:\\Motion");
    return library;
}

} // namespace

TEST(Overlays, PicturesTurnFlipAndFade)
{
    EXPECT_EQ(Differences(Drawn({}).Part(place), Numbered(60, 40)).count, 0);
    // Pixel 20, 30 is the corner of the place, and a horizontal flip fetches it from the last
    // column, 59.
    EXPECT_EQ(Drawn({.flipHorizontal = 1}).At(20, 30), Born(59, 0));
    // A half turn equals both flips together, so the three settings cancel each other.
    EXPECT_EQ(
        Differences(Drawn({.quarterTurns = 2, .flipHorizontal = 1, .flipVertical = 1}), Drawn({})).count, 0);
    // The turn keeps the centre 50, 50 and swaps the sides: 50 - 20 = 30 to 70 across and 50 - 30
    // = 20 to 80 down.
    EXPECT_EQ(Covered(Drawn({.quarterTurns = 1})), (PixelRect{30, 20, 70, 80}));
    // The turn is clockwise, so the top left corner of the picture arrives at the top right.
    EXPECT_EQ(Drawn({.quarterTurns = 1}).At(69, 20), Born(0, 0));
    EXPECT_EQ(Differences(Drawn({.quarterTurns = 3}), Drawn({}, Numbered(60, 40), {place, -90})).count, 0);
    // An opacity of 51 out of 255 is a fifth: red becomes 51 and blue keeps 204.
    EXPECT_EQ(Drawn({}, PixelImage::Filled(9, 9, pureRed), {place, 0, 51}).At(50, 50), Rgb(51, 0, 204));
}

TEST(Overlays, MasksAndColourKeysMakePartsTransparent)
{
    EXPECT_EQ(Covered(Drawn({.mask = {"half"}})), (PixelRect{50, 30, 80, 70}));
    // The rectangle of the mask is in percent of the picture. Its top at 50 percent is row 30 + 20
    // = 50, and nothing above it stays visible.
    EXPECT_EQ(Covered(Drawn({.mask = {"half", {0, 50, 100, 100}}})), (PixelRect{50, 50, 80, 70}));
    for (const char* name : {"none", "lost", "unknown"}) EXPECT_EQ(Covered(Drawn({.mask = {name}})), place);

    const PixelImage ramp = Painted(60, 40, [](int x, int) { return Rgb(70 + x, 200, 5); });
    const PixelImage keyed = Drawn({.keyColor = ToColorRef(Rgb(100, 205, 0)), .keyLevel = 10}, ramp);
    // Green and blue are 5 away from the key, within the level of 10, so red decides. Columns 19
    // to 40 vanish, which are the red values 89 to 110: the range reaches one step further down
    // than up.
    EXPECT_EQ(FindColor(keyed.Part(place), pureBlue).bounds, (PixelRect{89 - 70, 0, 111 - 70, 40}));
}

TEST(Overlays, BordersAndShadowsFollowTheShapeAndTheScale)
{
    const OutlineStyle green{
        .distance = 4, .color = ToColorRef(pureGreen), .secondColor = ToColorRef(pureGreen)};
    EXPECT_EQ(Covered(Drawn({.border = green})), place.Shrunk(-4));
    EXPECT_EQ(Drawn({.border = green}).At(16, 50), pureGreen);
    // The border lies wholly outside the picture, so the first picture column is still uncovered.
    EXPECT_EQ(Drawn({.border = green}).At(20, 50), Born(0, 20));
    EXPECT_EQ(Covered(Drawn({.border = green}, Numbered(60, 40), {place}, 0.5f)), place.Shrunk(-2));
    // The border follows the visible half, which starts at column 50, and not the rectangle of the
    // picture: 50 - 4 = 46.
    EXPECT_EQ(Covered(Drawn({.mask = {"half"}, .border = green})), (PixelRect{46, 26, 84, 74}));

    const PixelImage graded =
        Drawn({.border = {.distance = 4, .color = ToColorRef(pureRed), .direction = 1}});
    // Rows 27 and 72 lie in the upper and the lower strip of the border. Direction 1 runs from the
    // first colour at the top to the second at the bottom.
    EXPECT_GT(Red(graded.At(50, 27)), 230);
    EXPECT_LT(Red(graded.At(50, 72)), 25);

    const OutlineStyle shadow{.distance = 6, .transparency = 50, .direction = 8};
    EXPECT_EQ(Covered(Drawn({.shadow = shadow})), (PixelRect{20, 30, 86, 76}));
    // Pixel 83, 73 is outside the picture but inside the shadow. Half transparent black halves the
    // blue of the frame to 128.
    EXPECT_EQ(Drawn({.shadow = shadow}).At(83, 73), Rgb(0, 0, 128));
    // The shadow still falls to the lower right after the turn. If it turned along with the
    // picture, it would fall to the lower left.
    EXPECT_EQ(Covered(Drawn({.shadow = shadow, .quarterTurns = 1})), (PixelRect{30, 20, 76, 86}));
    EXPECT_GT(Covered(Drawn({.shadow = {.distance = 6, .blur = 4, .direction = 8}})).right, 88);
}

// A film can be larger than the project.
TEST(Overlays, ASoftShadowIsAsSoftInALargerFilm)
{
    // Distance and blur are given for scale 1. The test draws the same scene at 1 and 4 times the
    // size and compares the middle of each 4 by 4 block with the single pixel.
    const PictureStyle style{.shadow = {.distance = 6, .blur = 10, .direction = 8}};
    const auto drawn = [&](int scale) {
        PixelImage frame = PixelImage::Filled(100 * scale, 100 * scale, opaqueWhite);
        const PixelRect rect{20 * scale, 30 * scale, 80 * scale, 70 * scale};
        DrawPictureItem(frame, {rect}, PixelImage::Filled(60, 40, opaqueWhite), style, {}, float(scale));
        // The white picture vanishes on the white frame, so only the shadow is found.
        const PixelRect shadow =
            FindPixels(frame, [&](int x, int y) { return frame.At(x, y) != opaqueWhite; }).bounds;
        // The announced reach must contain each pixel that the shadow changes, blur included.
        EXPECT_EQ(shadow.Common(ReachOfPictureItem(rect, style, float(scale))), shadow);
        return Painted(100, 100,
                       [&](int x, int y) { return frame.At(x * scale + scale / 2, y * scale + scale / 2); });
    };
    EXPECT_EQ(Differences(drawn(4), drawn(1), 16).count, 0);
}

// As wide as two screens side by side. Each column has its own colour, which any scaling would mix.
TEST(Overlays, VeryWidePicturesStaySharp)
{
    constexpr int width = 5120, height = 20;
    const auto columns = std::make_shared<PixelImage>(
        Painted(width, height, [](int x, int) { return x % 2 ? opaqueWhite : opaqueBlack; }));
    const auto drawn = [&](const PictureStyle& style) {
        PixelImage frame = PixelImage::Filled(width, height, pureBlue);
        DrawPictureItem(frame, {frame.Bounds()}, *columns, style, {}, 1);
        return frame;
    };
    EXPECT_EQ(Differences(drawn({.flipVertical = 1}), *columns).count, 0);
    // The half turn alone would swap black and white, because column 0 goes to 5119. The flip
    // brings the columns back.
    EXPECT_EQ(Differences(drawn({.quarterTurns = 2, .flipHorizontal = 1}), *columns).count, 0);
    PixelImage frame = PixelImage::Filled(width, height, pureBlue);
    DrawCallout(frame, FloatRect::Of(frame.Bounds()), "", {}, {.picture = columns});
    EXPECT_EQ(Differences(frame, *columns).count, 0);
}

TEST(Overlays, MotionsAreReadAndFollowed)
{
    const MotionPresetLibrary library = Motions();
    ASSERT_EQ(library.entries.size(), 5u);
    // None stays in the list as its first entry but has no path, and Find doesn't return it.
    EXPECT_TRUE(library.entries[0].items.empty() && !library.Find("none"));
    EXPECT_EQ(library.Find("glide")->title, "Glide");
    EXPECT_EQ(library.Find("glide")->thumbnail, "C:\\Motion\\glide.dat");

    const PixelRect frame{0, 0, 640, 360};
    const auto at = [&](const char* key, float time) {
        // The last argument is the item's own position, which the path uses where a coordinate
        // says so.
        return EvaluateMotionPath(time, library.Find(key)->items, frame, {7, 8});
    };
    EXPECT_EQ(at("glide", 0.25f), (FloatPoint{240, 180}));
    EXPECT_EQ(at("glide", 0.75f), (FloatPoint{480, 180}));
    // The x of 0.5 gives 320, while the y of -1.5 stands for the own position, 8.
    EXPECT_EQ(at("steps", 0.5f), (FloatPoint{320, 8}));
    // The first path starts at 0.2, so there is no position before it.
    EXPECT_EQ(at("gap", 0.1f), std::nullopt);
    EXPECT_EQ(at("gap", 0.7f), (FloatPoint{0, 0}));
    // The -1 takes the own x, 7, and the missing y counts as 0.
    EXPECT_EQ(at("cut", 0), (FloatPoint{7, 0}));
    // At the end time itself the key frames give no state any more. ApplyMotion keeps the last one
    // on its own, as the width of 120, twice 60, shows below.
    EXPECT_FALSE(InterpolateKeyframes(1, library.Find("glide")->keys));

    const MovedOverlay half = ApplyMotion({library.Find("glide"), 0.5f}, place, frame);
    // Halfway, the scale is 1.5, so 60 by 40 becomes 90 by 60. The path has reached its end at
    // 0.75 * 640 = 480, 180, which is the centre of the result.
    EXPECT_EQ(half.rect, PixelRect::At(435, 150, 90, 60));
    // The angle is half of 90, and the 50 percent of 255 are cut to 127.
    EXPECT_EQ(std::pair(half.angle, half.opacity), std::pair(45, 127));
    // After its end, the motion keeps the last state.
    EXPECT_EQ(ApplyMotion({library.Find("glide"), 7}, place, frame).rect.Width(), 120);
    EXPECT_EQ(ApplyMotion({}, place, frame).rect, place);
}

TEST(Overlays, PathDataIsStretchedOverTheRectangle)
{
    const Figure diagonal{{10, 10}, {210, 60}};
    // The extent of a path includes the origin. In the third case x runs from 0 to 20, so 10 lands
    // at 10 + 200 / 2 = 110. Both pairs after the "l" count from the point before the command, not
    // from each other. Each M with lines after it begins a part that is stretched by itself, so
    // two diagonals of different length become equal. A flat path keeps the upper edge instead of
    // dividing by its height of 0. One unusable command empties the whole result.
    const std::pair<const char*, std::vector<Figures>> cases[]{
        {"M0 0; L100 0; L100 100", {{{{10, 10}, {210, 10}, {210, 60}}}}},
        {"M0 0; H50; V20", {{{{10, 10}, {210, 10}, {210, 60}}}}},
        {"M10 10; l5 10 10 0", {{{{110, 35}, {160, 60}, {210, 35}, {110, 35}}}}},
        {"M0 0; h4; v4 Z", {{{{10, 10}, {210, 10}, {210, 60}, {10, 10}}}}},
        {"M0 0; L10 10; M0 0; L20 20", {Figures{diagonal}, Figures{diagonal}}},
        {"M0 0; A5 5", {Figures{RectangleFigure({10, 10, 200, 50})}}},
        {"M0 0; L9 0", {{{{10, 10}, {210, 10}}}}},
        {"M0 0; L; C1 1; Q7 7; L3 3", {}},
        {"  ", {}},
    };
    for (const auto& [path, parts] : cases) EXPECT_EQ(ShapeParts(path, {10, 10, 200, 50}), parts) << path;
    // A curve has 24 steps, so point 12 is its middle: y = (3 * 8 + 3 * 8) / 8 = 6.
    EXPECT_EQ(ShapeParts("M0 0; C0 8 8 8 8 0", {0, 0, 8, 8})[0][0][12], (FloatPoint{4, 6}));
    // S draws a curve through its points, and the first 24 steps end at 4, 8.
    EXPECT_EQ(ShapeParts("M0 0; S4 8 8 0", {0, 0, 8, 8})[0][0][24], (FloatPoint{4, 8}));
    // The first top is 0 and not 3 because the origin counts. The M without a line adds no part.
    EXPECT_EQ(MeasurePathBounds("M-2 3; L10 8; M5 5; M0 0; l4 6"),
              (std::vector<FloatRect>{{-2, 0, 12, 8}, {0, 0, 4, 6}}));
}

TEST(Overlays, CalloutsAreFilledOutlinedAndTurned)
{
    const auto drawn = [](CalloutTextStyle style, const char* path = "M0 0; A1 1",
                          const CalloutContent& content = {}) {
        style.fillColor = ToColorRef(pureRed);
        style.borderColor = ToColorRef(pureGreen);
        PixelImage frame = PixelImage::Filled(100, 100, pureBlue);
        DrawCallout(frame, FloatRect::Of(place), path, style, content);
        return frame;
    };
    // The border is centred on the edge, so a width of 4 reaches 2 pixels outwards.
    EXPECT_EQ(FindColor(drawn({.borderWidth = 4}), pureGreen).bounds, place.Shrunk(-2));
    EXPECT_EQ(FindColor(drawn({.borderWidth = 4}), pureRed).bounds, place); // covers half of the border
    // Without a fill, blue remains outside 64 by 44 pixels and inside 56 by 36: 10000 - 2816 +
    // 2016 = 9200.
    EXPECT_EQ(FindColor(drawn({.borderWidth = 4, .noFill = 1}), pureBlue).count,
              100 * 100 - place.Shrunk(-2).Width() * place.Shrunk(-2).Height() +
                  place.Shrunk(2).Width() * place.Shrunk(2).Height());
    // The parts of a shape lie above each other, and don't cut holes.
    EXPECT_EQ(drawn({}, "M0 0; A9 9; M0 0; A9 9").At(50, 50), pureRed);
    EXPECT_EQ(drawn({.noFill = 1}).At(50, 50), pureBlue);
    EXPECT_EQ(Covered(drawn({.noBorder = 1, .rotation = 90})), (PixelRect{30, 20, 70, 80}));
    EXPECT_EQ(drawn({.transparency = 80}).At(50, 50), Rgb(51, 0, 204));
    const struct
    {
        int type, redX, redY, blackX, blackY;
    } gradients[]{{0, 20, 50, 79, 50}, {1, 50, 30, 50, 69}, {2, 50, 50, 21, 31}, {3, 21, 31, 50, 50}};
    for (const auto& [type, redX, redY, blackX, blackY] : gradients) {
        const PixelImage frame = drawn({.noBorder = 1, .gradientType = type, .fillKind = 2});
        // The samples are next to the ends of the gradient, not exactly on them, hence the
        // tolerance of 8.
        EXPECT_LE(Difference(frame.At(redX, redY), pureRed), 8) << type;
        EXPECT_LE(Difference(frame.At(blackX, blackY), opaqueBlack), 8) << type;
    }

    const CalloutContent picture{.picture = std::make_shared<PixelImage>(Numbered(60, 40))};
    const PixelImage inTriangle = drawn({.flipVertical = 1}, "M0 0; L1 0 0 1", picture);
    // Pixel 25, 35 is 5, 5 within the place. The vertical flip fetches it from row 39 - 5 = 34.
    EXPECT_EQ(inTriangle.At(25, 35), Born(5, 34));
    EXPECT_EQ(inTriangle.At(75, 65), pureBlue);
    // An empty path leaves the picture uncut, just as DrawPictureItem draws it.
    EXPECT_EQ(Differences(drawn({}, "", picture), Drawn({})).count, 0);
}

TEST(Overlays, TheTextOfACalloutDoesntCoverItsTip)
{
    // Without border and fill only the letters differ from white, so the bounds are those of the
    // text.
    const auto written = [](const char* path) {
        PixelImage frame = PixelImage::Filled(400, 200, opaqueWhite);
        const CalloutContent content{.text = "Ay", .font = {{.height = -20}, "Arial"}};
        DrawCallout(frame, {0, 0, 400, 200}, path, {.noBorder = 1, .noFill = 1}, content);
        return FindPixels(frame, [&](int x, int y) { return frame.At(x, y) != opaqueWhite; }).bounds;
    };
    // In a frame 200 high, the body below the upper tip begins at row 60, and the body above the
    // lower tip ends at row 140.
    const PixelRect inBox = written("M0 0; L100 0 100 100 0 100"),
                    tipAbove = written("M0 30; L40 30 50 0 60 30 100 30 100 100 0 100"),
                    tipBelow = written("M0 0; L100 0 100 70 60 70 50 100 40 70 0 70");
    EXPECT_GT(tipAbove.top, inBox.top + 10);
    EXPECT_LE(tipBelow.top, inBox.top);
    EXPECT_GT(tipAbove.top, tipBelow.top + 20);
}

TEST(Overlays, RecordsSurviveStoring)
{
    // Most values differ, so that two fields exchanged during the conversion would be noticed.
    const PictureStyle picture{
        "spin", {"star", {10, 20, 90, 70}}, 0x123456, 33, {1, 2, 3, 0, 4, 0, 5}, {6, 7, 8, 0, 9, 10, 2}, 3, 1,
        0};
    EXPECT_EQ(FromStored(ToStored(picture)), picture);
    EXPECT_EQ(FromStored(StoredPictureStyle{}), PictureStyle{});
    // The stored field counts degrees although its name speaks of turns, and -90 wraps round to
    // 270, which is 3 turns.
    EXPECT_EQ(FromStored(StoredPictureStyle{.quarterTurns = -90}).quarterTurns, 3);

    const CaptionStyle caption{
        "", {{.height = -30, .italic = 1}, "微软雅黑"}, {1, 2, 3, 4}, 5, 6, 7, 8, -1, 9, 4, "pop", "gold"};
    EXPECT_EQ(FromStored(ToStored(caption)), caption);
    const CalloutTextStyle callout{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    EXPECT_EQ(FromStored(ToStored(callout)), callout);
    // Pins the field to byte 53 of the stored record. Moving it would make existing records
    // unreadable.
    EXPECT_EQ(144 + offsetof(StoredCalloutTextStyle, transparency), 197u);
}

// Project files may contain any values. The sanitizers detect invalid accesses.
TEST(Overlays, SurviveAnyStoredStyle)
{
    RandomNumbers random(15);
    // Overwrites the whole record word by word, so its size must be a multiple of four. The
    // choices mix zeros, small numbers that pass as valid settings, arbitrary bits and two fixed
    // patterns.
    const auto anything = [&]<class Stored>(Stored stored) {
        int32_t words[sizeof stored / 4];
        for (int32_t& word : words)
            word = std::array{0, random.Below(12), int(random.Next() * 2u), 0x42480000,
                              0x7FC00000}[random.Below(5)];
        std::memcpy(static_cast<void*>(&stored), words, sizeof stored);
        return FromStored(stored);
    };
    const MotionPresetLibrary motions = Motions();
    CaptionStyleLibrary looks;
    looks.Load({"None", "Cut\tcut\t255,1;9999999999999"}, "");
    for (int round = 0; round < 150; ++round) {
        const PixelImage before = Speckled(40, 30);
        PixelImage around = before.Copy();
        const PixelRect inner = PixelRect::At(3, 3, random.Between(1, 33), random.Between(1, 23));
        // The frame is a window into a larger picture with a margin on all sides. A write beyond
        // the frame lands in that margin and is found at the end of the round.
        PixelImage frame = around.Part(inner);
        // The rectangle may be empty, or lie partly or wholly outside the frame.
        const PixelRect rect = PixelRect::At(random.Between(-20, 30), random.Between(-20, 30),
                                             random.Below(50), random.Below(50));
        const MotionState motion{&motions.entries[round % 5], random.Below(120) / 100.f};

        PictureStyle picture = anything(StoredPictureStyle{});
        // Random bytes would hardly ever name an existing mask, so the names are set by hand here
        // and for the caption look below.
        picture.mask.name = round % 2 ? "half" : "";
        DrawPictureItem(frame, ApplyMotion(motion, rect, frame.Bounds()),
                        Speckled(1 + round % 9, 3, round % 2), picture, Masks(), 0.2f);
        CaptionStyle caption = anything(StoredCaptionStyle{});
        caption.text = "Ag";
        caption.styleName = round % 3 ? "" : "cut";
        looks.DrawStyledText(frame, caption, motion);
        DrawCallout(frame, round % 2 ? FloatRect::Of(rect) : caption.displayRect,
                    "M5 0; C1e9 1 -7 2 3 nan; s1 1 1; A9 9z", anything(StoredCalloutTextStyle{}),
                    {"Ag", caption.font, 0, Masks().entries[1].picture});
        const PixelRect changed = Differences(around, before).bounds;
        ASSERT_EQ(changed.Common(inner), changed) << round;
    }
}
