// Tests drawing code that no program uses, with files, GDI and windows.
#include <gtest/gtest.h>

#include "common/drawing/imagefiles.h"
#include "editor/effects/pixels/bitmaps.h"
#include "spare/editor/effects/framecanvas.h"
#include "spare/editor/effects/libraryfiles.h"
#include "spare/editor/effects/palettedimage.h"
#include "spare/editor/effects/svgpathdata.h"
#include "spare/editor/effects/svgshapes.h"
#include "spare/editor/effects/windowtransition.h"
#include "framework/file.h"
#include "framework/wnd.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/testeditor.h"
#include "tests/support/folder.h"

namespace {

// Googletest builds a new fixture object for every TEST_F, so each check starts with a fresh
// editor and folder object and passes nothing on through members. The editor is constructed before
// the folder and destroyed after it.
struct SpareDrawing : testing::Test
{
    // Writes PNG data whatever the extension in the name, and returns the path even if saving
    // fails, since EXPECT_TRUE only records the failure.
    CString Save(const PixelImage& image, const char* name) const
    {
        const CString path = folder.path + "\\" + name;
        EXPECT_TRUE(SaveImageAs(*ToBitmap(image), "image/png", path));
        return path;
    }

    const TestEditor editor;
    const TestFolder folder;
};

} // namespace

TEST_F(SpareDrawing, PalettedImagesHaveATransparentColour)
{
    PalettedImage image(5, 3);
    // A width of zero yields a null bitmap, so callers must check before dereferencing.
    EXPECT_EQ(PalettedImage(0, 3).ToBitmap(), nullptr);
    // Only row 1 gets index 7. Row 2 keeps index 0, whose palette entry is opaque black by
    // default, so the two rows tell a chosen colour from an untouched one.
    std::fill_n(image.Row(1), 5, uint8_t(7));
    image.palette[7] = pureRed;
    EXPECT_EQ(image.ToPixels().At(4, 1), pureRed);
    EXPECT_EQ(image.ToPixels().At(4, 2), opaqueBlack);
    // The argument is the palette index that becomes transparent. Index 0 loses its alpha while
    // index 7 stays red; without an argument the bitmap has no alpha at all.
    const PixelImage shown = FromBitmap(*image.ToBitmap(0));
    EXPECT_EQ(shown.At(4, 1), pureRed);
    EXPECT_EQ(Alpha(shown.At(4, 2)), 0);
    EXPECT_FALSE(FromBitmap(*image.ToBitmap()).HasAlpha());
}

TEST_F(SpareDrawing, EffectsChangeDeviceContexts)
{
    FrameCanvas canvas(20, 10);
    canvas.Image().Clear(pureRed);
    // The callback clears its whole image, yet only the given rectangle of the canvas may turn
    // blue.
    ChangeDc(canvas.Dc(), {5, 5, 10, 10}, [](PixelImage& image) { image.Clear(pureBlue); });
    EXPECT_EQ(FindColor(canvas.Image(), pureBlue).bounds, (PixelRect{5, 5, 10, 10}));
}

TEST_F(SpareDrawing, LibrariesComeFromPlainLists)
{
    const CString masks = folder.path + "\\masks.txt";
    Save(PixelImage::Filled(4, 4, pureRed), "round.dat");
    // The remark and the blank line yield no entries, which leaves three. The first column is the
    // name used for lookup, and "round" finds round.dat although the list gives no extension. An
    // entry without a file stays in the library with a null picture.
    ASSERT_TRUE(ReplaceWholeFile(masks, "none\tNone\r\n// a remark\r\nround\tRound\r\nlost\tLost\r\n"));
    const MaskLibrary library = LoadMaskFile(masks);
    ASSERT_EQ(library.entries.size(), 3u);
    ASSERT_TRUE(library.Picture("round"));
    EXPECT_EQ(library.Picture("round")->At(1, 1), pureRed);
    EXPECT_EQ(library.Picture("lost"), nullptr);
    // Here the lookup name is in the second column, the reverse of the mask list.
    ASSERT_TRUE(ReplaceWholeFile(masks, "None\tnone\t-\r\nGlide\tglide\t1,0,2;0,0;1,1\t0,1,1,0,100\r\n"));
    EXPECT_TRUE(LoadMotionFile(masks).Find("glide"));

    // Colours are decimal COLORREF values with red in the lowest byte, so 255 reads as pure red.
    // The 3 that opens the second group becomes the shadow offset.
    ASSERT_TRUE(ReplaceWholeFile(masks, "None\tnone\r\nGold\tgold\t255,255,65280;3,0,128,0;2,0,0,-1,-2\r\n"));
    const CaptionStyleLibrary styles = LoadCaptionStyleFile(masks);
    ASSERT_EQ(styles.entries.size(), 2u);
    EXPECT_EQ(styles.entries[1].fillTop, pureRed);
    EXPECT_EQ(styles.entries[1].shadowOffset, 3);

    ASSERT_TRUE(ReplaceWholeFile(masks, "// patterns\r\nRound\tround\r\nLost\tlost\r\n"));
    // Pictures are looked up in the folder passed separately. A pattern whose picture is absent
    // keeps its place with an empty picture, so positions still match the list.
    const std::vector<EffectPattern> patterns = LoadPatternList(masks, folder.path);
    ASSERT_EQ(patterns.size(), 2u);
    ASSERT_TRUE(patterns[0].picture);
    EXPECT_EQ(patterns[0].picture->At(1, 1), pureRed);
    EXPECT_FALSE(patterns[1].picture);
}

TEST_F(SpareDrawing, ShapesComeFromSvgFiles)
{
    const CString path = folder.path + "\\shape.svg";
    ASSERT_TRUE(ReplaceWholeFile(path,
                                 "<?xml version=\"1.0\"?><svg xmlns=\"http://www.w3.org/2000/svg\"><g>"
                                 "<rect width=\"9\" height=\"9\"/><path d=\"M0,0H10V10H0Z\"/></g></svg>"));
    // The rect element is skipped and the path inside the group is found, hence one entry.
    const CStringArray paths = LoadSvgShapeFile(path);
    ASSERT_EQ(paths.size(), 1u);
    PixelImage image = PixelImage::Filled(60, 40, opaqueWhite);
    // The target is given as position and size, while the bounds are edges: 10 + 30 = 40 and 10 +
    // 20 = 30. The square path is stretched to fill it, giving 30 * 20 = 600 pixels.
    DrawSvgElements(image, {10, 10, 30, 20}, paths, {.noBorder = 1, .fillColor = ToColorRef(pureRed)});
    EXPECT_EQ(FindColor(image, pureRed).bounds, (PixelRect{10, 10, 40, 30}));
    EXPECT_EQ(FindColor(image, pureRed).count, 600);
    EXPECT_TRUE(LoadSvgShapeFile(folder.path + "\\missing.svg").empty());
}

TEST(SvgPaths, BecomeLinesAndCurves)
{
    for (const auto& [data, expected] : std::initializer_list<std::pair<const char*, const char*>>{
             {"M1-2l10-5.5.5.5z", "M 1 -2;L 11 -7.5;L 11.5 -7;Z"},
             {"m1,1 2,0v3h1", "M 1 1;L 3 1;L 3 4;L 4 4"},
             {"M0 0Q3 3 6 0t6 0", "M 0 0;C 2 2 4 2 6 0;C 8 -2 10 -2 12 0"},
             {"M0 0C1 2 3 4 6 6s2 2 3 0", "M 0 0;C 1 2 3 4 6 6;C 9 8 8 8 9 6"},
             {"M0 0a0 5 0 014 4", "M 0 0;L 4 4"},
             {"M0 0L5 5L7 x", "M 0 0;L 5 5"}})
        EXPECT_EQ(TranslateSvgPath(data), expected) << data;

    // The first circle consists of two halves, the second one of a quarter and the rest.
    for (const char* data :
         {"M0 50a50 50 0 1 1 100 0a50 50 0 1 1-100 0z", "M50 0A50 50 0 01100 50A50 50 0 1150 0"}) {
        PixelImage image = PixelImage::Filled(100, 100, opaqueWhite);
        DrawSvgElements(image, {0, 0, 100, 100}, {TranslateSvgPath(data)},
                        {.noBorder = 1, .fillColor = ToColorRef(pureRed)});
        // A circle of radius 50 covers about 7854 pixels; the tolerance leaves room for its edge.
        // The point (10, 10) is about 57 from the centre, so it must stay white.
        EXPECT_NEAR(FindColor(image, pureRed).count, 7854, 250) << data;
        EXPECT_EQ(image.At(10, 10), opaqueWhite);
    }
}

TEST_F(SpareDrawing, OutlinesKeepToTheirAnchors)
{
    const FloatRect from{0, 0, 100, 50}, to{0, 0, 200, 50};
    // An anchored side keeps its distance: 10 from the left stays 10, and 10 from the right
    // becomes 200 - 10 = 190. With both sides anchored the point scales, so 50 of 100 becomes 100
    // of 200.
    EXPECT_EQ(MapPathPointAnchored({10, 10}, from, to, AnchorLeft), (FloatPoint{10, 10}));
    EXPECT_EQ(MapPathPointAnchored({90, 10}, from, to, AnchorRight), (FloatPoint{190, 10}));
    EXPECT_EQ(MapPathPointAnchored({50, 10}, from, to, AnchorLeft | AnchorRight), (FloatPoint{100, 10}));
    EXPECT_EQ(MapPathPointAnchored({50, 10}, from, to), (FloatPoint{50, 10})) << "the left edges are one";

    PixelImage image = PixelImage::Filled(60, 60, opaqueWhite);
    const CalloutTextStyle style{.borderWidth = 2, .borderColor = ToColorRef(pureRed)};
    // All four anchors stretch the path to 20..50. The line is 2 wide and centred on the path, so
    // it reaches one pixel further, 19..51, and the inside isn't filled.
    DrawPathOutline(image, "M0 0; L20 0 20 20 0 20", {0, 0, 20, 20}, {20, 20, 30, 30}, style,
                    AnchorLeft | AnchorRight | AnchorTop | AnchorBottom);
    EXPECT_EQ(FindColor(image, pureRed).bounds, (PixelRect{19, 19, 51, 51}));
    EXPECT_EQ(image.At(35, 35), opaqueWhite);
}

TEST_F(SpareDrawing, TransitionsRunInWindows)
{
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 200, 150}});
    // Reads back what is really on the window, whose client area is 100 by 50 because a plain
    // popup has no frame. The copy outlives the local canvas.
    const auto shown = [&] {
        PixelImage image;
        FrameCanvas canvas(100, 50);
        const HDC dc = GetDC(window);
        BitBlt(canvas.Dc(), 0, 0, 100, 50, dc, 0, 0, SRCCOPY);
        ReleaseDC(window, dc);
        return canvas.Image().Copy();
    };
    WindowTransition transition;
    EXPECT_FALSE(transition.Start(window, {TransitionPictureMode::Stretch, 1})) << "no picture";
    EXPECT_FALSE(transition.StepWindow());
    EXPECT_FALSE(transition.LoadPictureFile(folder.path + "\\missing.png"));
    ASSERT_TRUE(transition.LoadPictureFile(Save(PixelImage::Filled(8, 8, pureRed), "red.png")));
    // A margin of 30 on both sides needs 60 rows, but the window has 50.
    EXPECT_FALSE(transition.Start(window, {TransitionPictureMode::Stretch, 1}, 30)) << "no room";
    for (const int code : {1, WindowTransition::AnyCode}) {
        const HDC dc = GetDC(window);
        // Whitening removes the red of the previous round, which would otherwise count as
        // progress.
        PatBlt(dc, 0, 0, 100, 50, WHITENESS);
        ReleaseDC(window, dc);
        ASSERT_TRUE(transition.Start(window, {TransitionPictureMode::Stretch, code}, 5));
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(transition.StepWindow());
        const PixelRect half = FindColor(shown(), pureRed).bounds;
        // Ten steps make a whole run. With the margin of 5 the picture area is 90 by 40, and code
        // 1 has covered its lower 20 rows after five steps. For AnyCode the halfway shape isn't
        // checked, only the finished picture.
        EXPECT_TRUE(code != 1 || half == (PixelRect{5, 25, 95, 45}));
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(transition.StepWindow());
        EXPECT_FALSE(transition.StepWindow());
        EXPECT_EQ(FindColor(shown(), pureRed).bounds, (PixelRect{5, 5, 95, 45}));
        EXPECT_TRUE(transition.HoldTick());
    }
}
