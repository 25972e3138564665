#include "recorder/capture/writing/filmwriter.h"

#include <algorithm>

#include "common/files/paths.h"
#include "framework/wide.h"
#include "media/mediareader.h"
#include "recorder/tools/avi/avicompression.h"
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

// Small films use another colour matrix than large ones, and most formats don't store which. Some phones use
// the full range of brightness, which many players don't expect.
TEST(FilmWriter, ConvertedFilmsKeepTheirColours)
{
    const QuietRecorder recorder;
    const auto make = [&](const char* name, const char* range, const char* format) {
        const CString path = recorder.folder.path + "\\" + name;
        EXPECT_EQ(
            0, RunFFmpeg(Format("-f lavfi -i color=c=0xC91E1E:s=1280x720:r=10:d=0.5 -vf "
                                "scale=out_color_matrix=bt709:out_range=%s -c:v libx264 -pix_fmt %s \"%s\"",
                                range, format, path.c_str())));
        return path;
    };
    const CString usual = make("large.mp4", "tv", "yuv420p"), phone = make("phone.mp4", "pc", "yuvj420p");
    const std::pair<CString, const char*> cases[] = {
        {usual, "small.3gp"}, {usual, "large.wmv"}, {usual, "copy.mp4"}, {phone, "small.3gp"},
        {phone, "large.wmv"}, {phone, "copy.mp4"},  {phone, "0.avi"},    {phone, "1.avi"}};
    for (const auto& [source, name] : cases) {
        SCOPED_TRACE(source + " " + name);
        const CString target = recorder.folder.path + "\\" + name;
        if (HasExtension(name, ".avi"))
            ASSERT_EQ(AviCompression::Complete,
                      (AviCompression{source, target, std::atoi(name)}.Run([](double) { return true; })));
        else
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

TEST(FilmWriter, ConvertedFilmsHaveSoundInWindowsPlayers)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\studio.mkv",
                  target = recorder.folder.path + "\\film.mp4";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=25:d=1 -f lavfi -i anullsrc=r=96000:cl=5.1:d=1 "
                           "-c:v libx264 -c:a flac \"" +
                           source + "\""));
    ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
    EXPECT_EQ("48000", ProbeText(target, "a", "stream=sample_rate"));
}
