#include "recorder/capture/writing/filmwriter.h"

#include <algorithm>

#include "framework/wide.h"
#include "media/mediareader.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

#include <gtest/gtest.h>

// The recorder may be killed at any time, also on a busy computer that can encode few pictures.
TEST(FilmWriter, EachPictureIsOnTheDiskBeforeTheNextOneComes)
{
    const QuietRecorder recorder;
    for (const char* name : {"film.mp4", "film.avi", "film.flv"}) {
        SCOPED_TRACE(name);
        FilmWriter film;
        ASSERT_TRUE(film.Open(recorder.folder.path + "\\" + name, {320, 240}, 10, 0, 0));
        const CString copy =
            recorder.folder.path + "\\copy" + film.PicturesFile().substr(film.PicturesFile().rfind('.'));
        for (const int number : {1, 2, 3}) {
            const DibCanvas picture({320, 240});
            std::ranges::copy(TestClipPicture(number, 320, 240), picture.Pixels().begin());
            ASSERT_TRUE(film.AddPicture(picture));
            ASSERT_TRUE(CopyFileW(Wide(film.PicturesFile()).c_str(), Wide(copy).c_str(), FALSE));
            const std::vector<int> numbers = FrameNumbers(copy);
            ASSERT_FALSE(numbers.empty()) << number;
            EXPECT_EQ(number, numbers.back());
        }
        film.Discard();
    }
}

// Small films use another colour matrix than large ones, and most formats don't store which.
TEST(FilmWriter, ConvertedFilmsKeepTheirColours)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\large.mp4";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=c=0xC91E1E:s=1280x720:r=10:d=0.5 -vf "
                           "scale=out_color_matrix=bt709 -c:v libx264 -pix_fmt yuv420p \"" +
                           source + "\""));
    for (const char* name : {"small.3gp", "large.wmv", "copy.mp4"}) {
        SCOPED_TRACE(name);
        const CString target = recorder.folder.path + "\\" + name;
        ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(target));
        const ImagePtr picture = reader.GetFrameAtTime(-1, 200);
        ASSERT_TRUE(picture);
        Gdiplus::Color color;
        picture->GetPixel(picture->GetWidth() / 2, picture->GetHeight() / 2, &color);
        EXPECT_NEAR(0xC9, color.GetR(), 6);
        EXPECT_NEAR(0x1E, color.GetG(), 6);
        EXPECT_NEAR(0x1E, color.GetB(), 6);
    }
}

// Players of televisions and of Windows can't show H.264 with 10 bits.
TEST(FilmWriter, CutsPhoneFilmsForAllPlayers)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\phone.mp4", target = recorder.folder.path + "\\cut.mp4";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=30:d=9 -c:v libx264 -pix_fmt yuv420p10le \"" +
                           source + "\""));
    ASSERT_TRUE(EncodePart(source, 500, 8500, target, [](double) { return true; }));
    EXPECT_EQ("yuv420p", ProbeText(target, "v", "stream=pix_fmt"));
    const CString keys = Probe(target, "frame=pict_type", "-skip_frame nokey -select_streams v");
    EXPECT_LE(4, std::ranges::count(keys, 'I')) << keys;
}
