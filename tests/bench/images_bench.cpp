// Compares the operations that an export needs for every frame with a plain copy of its bytes.
#include <gtest/gtest.h>

#include <cstring>
#include <functional>

#include "spare/common/opacity.h"
#include "tests/bench/timing.h"

namespace {

// Returns the time of the fastest of several runs, so that other programs don't influence it.
double Milliseconds(const std::function<void()>& work)
{
    double best = 1e9;
    for (int run = 0; run < 10; ++run) best = std::min(best, 1000 * SecondsOf(work));
    return best;
}

} // namespace

TEST(ImagesBench, EveryFrameOfAnExport)
{
    auto frame = std::make_unique<Gdiplus::Bitmap>(1920, 1080);
    Gdiplus::Graphics(frame.get()).Clear(Gdiplus::Color(10, 20, 30));
    BitmapPixels pixels;
    ASSERT_TRUE(CopyBitmapPixels(*frame, PixelFormat32bppARGB, pixels));
    const std::vector<std::byte> source = pixels.bytes;
    const double plain =
        Milliseconds([&] { std::memcpy(pixels.bytes.data(), source.data(), source.size()); });

    const struct
    {
        const char* name;
        double limit;
        std::function<void()> work;
    } cases[] = {
        {"pixels for the encoder", 12, [&] { CopyBitmapPixels(*frame, PixelFormat24bppRGB, pixels); }},
        {"is it black", 4, [&] { ImageEqualsBuffer(*frame, source); }},
        {"translucent", 12, [&] { frame = MakeTranslucentCopy(std::move(frame), 1); }},
    };
    for (const auto& [name, limit, work] : cases) {
        const double ratio = Milliseconds(work) / plain;
        printf("%s: %.1f times a copy\n", name, ratio);
        EXPECT_LE(ratio, limit) << name;
    }
}
