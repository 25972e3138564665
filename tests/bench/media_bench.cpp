// Reading and writing of films against FFmpeg's own tool, on the same files in the same run.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "media/mediareader.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

double SecondsOf(const std::function<void()>& work)
{
    LARGE_INTEGER frequency, begun, ended;
    QueryPerformanceFrequency(&frequency);
    QueryPerformanceCounter(&begun);
    work();
    QueryPerformanceCounter(&ended);
    return double(ended.QuadPart - begun.QuadPart) / double(frequency.QuadPart);
}

struct Times
{
    double ours = 1e9, tool = 1e9;
};

// The best of several runs in turn, so that what else the machine does harms neither.
Times Compare(const std::function<void()>& ours, const std::function<void()>& tool)
{
    Times best;
    for (int run = 0; run < 4; ++run) {
        best.tool = std::min(best.tool, SecondsOf(tool));
        best.ours = std::min(best.ours, SecondsOf(ours));
    }
    return best;
}

} // namespace

TEST(MediaBench, PicturesAsBitmaps)
{
    constexpr int count = 600;
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString film = folder.path + "\\film.mp4";
    ASSERT_EQ(
        0, RunFFmpeg(Format("-f lavfi -i testsrc2=s=1920x1080:r=30 -frames:v %d -pix_fmt yuv420p ", count) +
                     film));
    const Times times = Compare(
        [&] {
            MediaReader reader;
            ASSERT_EQ(1, reader.Open(film));
            BitmapPtr bitmap;
            int read = 0;
            while (reader.GetFrameBitmap(0, bitmap) >= 0 && bitmap) ++read;
            EXPECT_EQ(count, read);
        },
        [&] { ASSERT_EQ(0, RunFFmpeg("-i " + film + " -pix_fmt bgra -f rawvideo NUL")); });
    printf("Pictures a second: %.0f, FFmpeg's tool %.0f, ratio %.2f\n", count / times.ours,
           count / times.tool, times.tool / times.ours);
    EXPECT_LE(0.9, times.tool / times.ours);
}
