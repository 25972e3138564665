/*
 * Checks dimming, fading, transparent colours and banded gradients by reading single pixels.
 * Sample has one colour everywhere, so one pixel is enough to show how strongly it was changed.
 * The canvases begin white, so their bounds show which area was touched.
 */
#include "spare/common/blending.h"

#include <gtest/gtest.h>

#include "spare/common/palettegradient.h"
#include "tests/common/canvas.h"

namespace {

constexpr COLORREF color = RGB(200, 100, 50);

CBitmap Sample()
{
    Canvas canvas(20, 10);
    canvas.FillSolidRect(CRect(0, 0, 20, 10), color);
    return canvas.TakeBitmap();
}

} // namespace

TEST(Blending, DimmedPicture)
{
    const CBitmap bitmap = Sample();
    const Canvas canvas(40, 40);
    DrawBitmapDimmed(canvas, bitmap, 128);
    // 128 is about half of the full strength: 200 becomes 100, and 100 becomes 50. The white
    // canvas doesn't shine through, otherwise the values would rise.
    EXPECT_NEAR(GetRValue(canvas.At(3, 3)), 100, 1);
    EXPECT_NEAR(GetGValue(canvas.At(3, 3)), 50, 1);
    EXPECT_EQ(canvas.Bounds(), CRect(0, 0, 20, 10));
    // A strength above the maximum leaves the colours as they are.
    DrawBitmapDimmed(canvas, bitmap, 260);
    EXPECT_EQ(canvas.At(3, 3), color);
}

TEST(Blending, FadesEndAtTheRightPosition)
{
    const CBitmap bitmap = Sample();
    const Canvas canvas(40, 40);
    FadeBitmap(canvas, bitmap, true, 0, 10);
    EXPECT_EQ(canvas.At(3, 3), color);
    FadeBitmap(canvas, bitmap, false, 0, 0); // a step of 0 is treated as 1
    EXPECT_EQ(canvas.At(3, 3), RGB(0, 0, 0));
    FadeBitmapAlpha(canvas, bitmap, true, 0, 51);
    EXPECT_EQ(canvas.At(3, 3), color);
}

TEST(Blending, KeyColorIsTransparent)
{
    const Canvas source(40, 40), target(40, 40);
    source.FillSolidRect(CRect(0, 0, 40, 40), color);
    source.FillSolidRect(CRect(10, 10, 20, 20), RGB(1, 2, 3));
    // The source is moved by 5 pixels without scaling, so the square at 10 to 20 arrives at 15 to
    // 25. The rest has the key colour and leaves the target white.
    ASSERT_TRUE(BlitWithColorKey(target, CRect(5, 5, 25, 25), source, CRect(0, 0, 20, 20), color));
    EXPECT_EQ(target.Bounds(), CRect(15, 15, 25, 25));
    EXPECT_EQ(target.At(20, 20), RGB(1, 2, 3));
}

TEST(PaletteGradient, Bands)
{
    constexpr int all = RedChannel | GreenChannel | BlueChannel;
    const CRect rect(10, 0, 60, 100);
    // These are band * 255 / 4, rounded: 63.75 gives 64, and 191.25 gives 191. The last band
    // therefore doesn't reach 255.
    const int levels[] = {0, 64, 128, 191};
    for (const bool realized : {false, true}) {
        const Canvas down(80, 100);
        (realized ? FillPaletteGradientRealized : FillPaletteGradient)(down, rect, 4, 0, all);
        for (int band = 0; band < 4; ++band) {
            const COLORREF expected = RGB(levels[band], levels[band], levels[band]);
            // Each band is 25 rows high. Rows 2 and 22 of a band must have the same colour.
            EXPECT_EQ(down.At(30, band * 25 + 2), expected) << band;
            EXPECT_EQ(down.At(30, band * 25 + 22), expected) << band;
        }
    }
    const Canvas across(80, 100);
    FillPaletteGradient(across, rect, 2, 3, RedChannel);
    // Here the bands are side by side, from 10 to 35 and from 35 to 60.
    EXPECT_EQ(across.At(20, 50), RGB(255, 0, 255));
    EXPECT_EQ(across.At(50, 50), RGB(127, 128, 255));
    // With 0 bands, the call only has to return.
    FillPaletteGradient(across, rect, 0, 0, all);

    PALETTEENTRY last{};
    // The result 1 means that entry 235 exists, so the palette has at least 236 entries.
    EXPECT_EQ(GetPaletteEntries(CreateGradientPalette(GreenChannel), 235, 1, &last), 1u);
    EXPECT_EQ(RGB(last.peRed, last.peGreen, last.peBlue), RGB(0, 254, 0));
}
