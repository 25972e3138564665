#include "spare/common/opacity.h"

#include <gtest/gtest.h>

namespace {

constexpr Gdiplus::ARGB opaque = 0xFF64C8FA, translucent = 0xC80A141E;

// Returns an opaque pixel and a translucent one.
ImagePtr Sample()
{
    auto image = std::make_unique<Gdiplus::Bitmap>(2, 1);
    image->SetPixel(0, 0, opaque);
    image->SetPixel(1, 0, translucent);
    return image;
}

Gdiplus::ARGB At(Gdiplus::Bitmap& image, int x)
{
    Gdiplus::Color color;
    image.GetPixel(x, 0, &color);
    return color.GetValue();
}

} // namespace

TEST(Opacity, OnlyOpaquePixelsChange)
{
    const struct
    {
        int percent;
        unsigned alpha;
    } cases[] = {{0, 255}, {50, 127}, {100, 0}, {160, 103}};
    for (const auto& [percent, alpha] : cases) {
        const ImagePtr image = Sample();
        SetImageOpacity(*image, percent);
        EXPECT_EQ(At(*image, 0), alpha << 24 | (opaque & 0xFFFFFF)) << percent;
        EXPECT_EQ(At(*image, 1), translucent) << percent;
    }
}

TEST(Opacity, TranslucentCopyKeepsColorsAndShares)
{
    const struct
    {
        int percent;
        unsigned opaqueAlpha, translucentAlpha;
    } cases[] = {{-5, 255, 200}, {0, 255, 200}, {40, 153, 120}, {100, 0, 0}, {127, 0, 0}};
    for (const auto& [percent, first, second] : cases) {
        const ImagePtr image = MakeTranslucentCopy(Sample(), percent);
        EXPECT_EQ(At(*image, 0), first << 24 | (opaque & 0xFFFFFF)) << percent;
        EXPECT_EQ(At(*image, 1), second << 24 | (translucent & 0xFFFFFF)) << percent;
    }
    // Pictures without an alpha channel get one.
    auto plain = std::make_unique<Gdiplus::Bitmap>(2, 1, PixelFormat24bppRGB);
    plain->SetPixel(0, 0, opaque);
    EXPECT_EQ(At(*MakeTranslucentCopy(std::move(plain), 40), 0), 0x9964C8FAu);
    EXPECT_FALSE(MakeTranslucentCopy(nullptr, 40));
}

TEST(Opacity, BrightnessStaysWithinLimits)
{
    ImagePtr image = Sample();
    AdjustImageBrightness(*image, 160);
    EXPECT_EQ(At(*image, 0), 0xFFFFFFFFu);
    EXPECT_EQ(At(*image, 1), 0xC8AAB4BEu);
    image = Sample();
    AdjustImageBrightness(*image, -50, 60, 180);
    EXPECT_EQ(At(*image, 0), 0xFF3C96B4u);

    // Also works for pictures without an alpha channel.
    Gdiplus::Bitmap plain(2, 1, PixelFormat24bppRGB);
    AdjustImageBrightness(plain, 5);
    EXPECT_EQ(At(plain, 1), 0xFF050505u);
}
