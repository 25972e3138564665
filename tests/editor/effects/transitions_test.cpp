/*
 * Checks RenderTransition at fixed steps and TransitionEffect as a whole preview. The tests of
 * RenderTransition start with a blue frame and draw a picture without any blue, whose pixels carry
 * their own coordinates, so a pixel tells whether it is still covered and which part of the
 * picture it shows. The first test compares known patterns, the next two check rules for whole
 * ranges of codes, and the last runs a preview to its end.
 */
#include <gtest/gtest.h>

#include "editor/effects/transitions/transitioneffect.h"
#include "tests/editor/effects/testpictures.h"

namespace {

// The picture is as large as the frame and smaller than 256 in both directions, so Born gives
// every pixel a different colour.
PixelImage At(int code, int step)
{
    PixelImage frame = PixelImage::Filled(200, 100, pureBlue);
    RenderTransition(frame, frame.Bounds(), Numbered(200, 100), code, step, 100);
    return frame;
}

// Returns a character for each of nine places, row by row: '#' if the place shows its part of the picture,
// '~' if it shows another part, and '.' if it doesn't show the picture.
std::string Revealed(const PixelImage& frame)
{
    std::string places;
    for (const int y : {12, 46, 90})
        for (const int x : {14, 96, 176})
            places += frame.At(x, y) == pureBlue ? '.' : frame.At(x, y) == Born(x, y) ? '#' : '~';
    return places;
}

} // namespace

TEST(Transitions, RevealTheirOwnPlaces)
{
    // Each string is read in rows of three. Code 3 at step 30 shows only the third place of each
    // row, as 60 of 200 columns are revealed from the right: 176 is visible, 96 is not. In the
    // last three cases nothing is drawn: 0 and 45 are not codes of transitions, and step 100 of
    // 100 leaves the frame alone.
    const struct
    {
        int code, step;
        const char* places;
    } cases[]{
        {1, 30, "......###"},  {2, 30, "###......"},  {3, 30, "..#..#..#"},  {4, 30, "#..#..#.."},
        {5, 25, ".##.##.##"},  {6, 50, "...###..."},  {8, 25, "..#......"},  {9, 25, "........#"},
        {10, 25, "#........"}, {11, 25, "......#.."}, {8, 75, "######.##"},  {12, 40, "#.~#.~#.~"},
        {13, 40, "###...~~~"}, {14, 30, ".#..#..#."}, {15, 30, "...###..."}, {16, 20, ".#..#...."},
        {16, 70, ".##.##.##"}, {17, 20, "#..#....."}, {18, 30, ".#..#..##"}, {19, 30, "#..#.#..."},
        {20, 15, "..#...#.#"}, {21, 20, "#........"}, {22, 30, "~........"}, {23, 30, "......~.."},
        {24, 30, "..~......"}, {25, 30, "........~"}, {26, 30, "....~...."}, {27, 30, "....#...."},
        {28, 30, "####.####"}, {29, 30, ".#.###.#."}, {30, 30, "#.#...#.#"}, {31, 60, ".#.###.#."},
        {32, 30, "#.#...#.#"}, {32, 70, "####.####"}, {33, 30, "....#...."}, {34, 85, "####.####"},
        {35, 30, "......~~~"}, {36, 30, "~~~......"}, {37, 30, "..~..~..~"}, {38, 30, "~..~..~.."},
        {39, 30, "........#"}, {40, 30, "..~......"}, {41, 30, "......~.."}, {42, 30, "~........"},
        {0, 50, "........."},  {45, 50, "........."}, {1, 100, "........."},
    };
    for (const auto& [code, step, places] : cases)
        EXPECT_EQ(Revealed(At(code, step)), places) << code << " at " << step;
    // The picture slides in from below: after 30 of 100 steps its top row is at y = 100 - 30 = 70.
    EXPECT_EQ(At(35, 30).At(9, 70), Born(9, 0));
    // Only the last 60 columns and 30 rows have entered, so the corner shows x = 200 - 60 and y =
    // 100 - 30.
    EXPECT_EQ(At(42, 30).At(0, 0), Born(140, 70));
    EXPECT_EQ(At(12, 40).At(160, 0), Born(40, 0));
    // A fifth of Born(100, 50) gives 20 and 10, and four fifths of the blue 255 give 204.
    for (const int fade : {43, 44}) EXPECT_EQ(At(fade, 20).At(100, 50), Rgb(20, 10, 204));
    EXPECT_EQ(FindColor(At(7, 25), pureBlue).count, 15000);
}

TEST(Transitions, NeverHideWhatTheyHaveRevealed)
{
    // Codes 43 and 44 are left out because they blend all pixels instead of revealing some.
    for (int code = 1; code <= 42; ++code) {
        PixelImage last = At(code, 0);
        EXPECT_EQ(FindColor(last, pureBlue).count, 20000) << code;
        for (const int step : {24, 25, 26, 50, 51, 76, 99}) {
            PixelImage now = At(code, step);
            const auto takenBack = [&](int x, int y) {
                return Blue(last.At(x, y)) == 0 && now.At(x, y) == pureBlue;
            };
            EXPECT_EQ(FindPixels(now, takenBack).count, 0) << code << " at " << step;
            last = std::move(now);
        }
        // One step before the end, at most 620 of 20000 pixels may still be blue, and none for
        // codes 5 and 6.
        EXPECT_LE(FindColor(last, pureBlue).count, code == 5 || code == 6 ? 0 : 620) << code;
    }
}

// The rectangles are a single pixel, a part of the frame, one that reaches beyond its left and
// lower edges, and one whose right and bottom lie before its left and top.
TEST(Transitions, StayInsideAnyRectangle)
{
    for (int code = 1; code <= transitionCount; ++code)
        for (const PixelRect rect : {PixelRect{5, 4, 6, 5}, {3, 2, 98, 43}, {-20, 30, 31, 90}, {9, 9, 2, 2}})
            for (const int step : {1, 50, 99}) {
                PixelImage frame = PixelImage::Filled(101, 47, pureBlue);
                RenderTransition(frame, rect, Numbered(13, 7), code, step, 100);
                // An empty picture must not draw: a change outside the rectangle would enlarge the
                // bounds compared below.
                RenderTransition(frame, frame.Bounds(), {}, code, step, 100);
                const PixelRect changed = Differences(frame, PixelImage::Filled(101, 47, pureBlue)).bounds;
                EXPECT_EQ(changed.Common(rect), changed) << code;
            }
}

TEST(Transitions, APreviewEndsWithTheWholePicture)
{
    PixelImage frame = PixelImage::Filled(40, 20, pureBlue);
    TransitionEffect preview;
    preview.SetTarget(frame, std::make_shared<PixelImage>(PixelImage::Filled(8, 8, pureRed)), frame.Bounds());
    // Without an effect there is nothing to play yet.
    EXPECT_FALSE(preview.Step());
    const std::pair<TransitionPictureMode, PixelRect> modes[]{
        {TransitionPictureMode::Center, {16, 6, 24, 14}},
        {TransitionPictureMode::Fit, {10, 0, 30, 20}},
        {TransitionPictureMode::Stretch, frame.Bounds()},
        {TransitionPictureMode::Tile, frame.Bounds()}};
    for (const auto& [mode, place] : modes) {
        preview.SetEffect({mode, 43, 10});
        int steps = 0, ticks = 0;
        while (steps < 20 && preview.Step()) ++steps;
        // The previous mode left this pixel red, so the 204 of blue also shows that a new effect
        // starts from the blue frame again.
        EXPECT_EQ(frame.At(20, 10), Rgb(51, 0, 204)); // each step starts with the original frame
        while (preview.Step()) ++steps;
        while (preview.HoldTick()) ++ticks;
        EXPECT_EQ(std::pair(steps, ticks), std::pair(100, 30));
        EXPECT_EQ(FindColor(frame, pureRed).bounds, place);
    }
}
