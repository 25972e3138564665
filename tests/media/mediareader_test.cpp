#include "media/mediareader.h"

#include <gtest/gtest.h>

#include <cmath>

#include "tests/media/numberedpictures.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

int NextNumber(MediaReader& reader, int stream = 0)
{
    BitmapPtr bitmap;
    const int result = reader.GetFrameBitmap(stream, bitmap);
    return result < 0 ? result : NumberIn(bitmap.get());
}

struct Clip
{
    const char* name;
    const char* options;
    int missing = 0; // pictures left out from number 10 on: number 9 is shown instead of them
};

class Pictures : public testing::TestWithParam<Clip>
{
protected:
    void SetUp() override { ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder())); }
    TestFolder folder;
};

} // namespace

TEST_P(Pictures, ComeExactlyForwardsBackwardsAndAtRandom)
{
    constexpr int count = 100;
    const CString path = folder.path + "\\" + GetParam().name;
    ASSERT_EQ(0, RunFFmpeg(numberedFilm + Format("-frames:v %d ", count - GetParam().missing) +
                           GetParam().options + " \"" + path + "\""));
    const auto shownAt = [](int number) {
        return number >= 10 && number < 10 + GetParam().missing ? 9 : number;
    };
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(path));
    std::vector<int> expected, read;
    for (int i = 0; i < count; ++i)
        if (shownAt(i) == i) expected.push_back(i);
    for (int number; (number = NextNumber(reader)) != -1 && read.size() <= count;) read.push_back(number);
    EXPECT_EQ(expected, read);

    std::vector<int> asked{0, 50, 49, 48, 51, 99, 98, 1, 0, 31, 30, 29, 70, 15, 14, 9, 20, 99, 2};
    for (int i = 75; i > 40; --i) asked.push_back(i);
    expected.clear();
    read.clear();
    for (int i : asked) {
        reader.SeekTo(i * 1000 / 30); // whole milliseconds, cut as callers do
        read.push_back(NextNumber(reader));
        expected.push_back(shownAt(i));
    }
    EXPECT_EQ(expected, read) << "at random and backwards";
    reader.SeekTo(1000);
    for (int i = 30; i < 50; ++i) ASSERT_EQ(i, NextNumber(reader)) << "on from a seek";
    reader.SeekTo(1e9);
    EXPECT_EQ(99, NextNumber(reader)) << "a time after the end means the last picture";
    EXPECT_EQ(-1, NextNumber(reader));
    reader.SeekTo(-5);
    EXPECT_EQ(0, NextNumber(reader));
}

INSTANTIATE_TEST_SUITE_P(
    Reader, Pictures,
    testing::Values(
        Clip{"b-frames.mp4", "-c:v libx264 -bf 3 -g 24"}, Clip{"one-key.mp4", "-c:v libx264 -g 1000"},
        Clip{"open-groups.mkv", "-c:v libx264 -bf 3 -g 12 -x264-params open-gop=1"},
        Clip{"late.mkv", "-c:v libx264 -g 24 -output_ts_offset 1.4"},
        Clip{"late.ts", "-c:v libx264 -bf 2 -g 24 -muxdelay 0.5"},
        Clip{"uneven.mp4", "-vf select='not(between(n\\,10\\,19))' -vsync vfr -c:v libx264", 10},
        Clip{"4-2-2.mp4", "-c:v libx264 -pix_fmt yuv422p"},
        Clip{"10 bits.mp4", "-c:v libx264 -pix_fmt yuv420p10"},
        Clip{"rgb & %d.avi", "-c:v rawvideo -pix_fmt bgr24"}, Clip{"planar rgb.mkv", "-c:v libx264rgb -g 24"},
        Clip{"b-frames.avi", "-c:v libx264 -bf 2 -g 24"}, Clip{"mpeg4.avi", "-c:v mpeg4 -bf 2 -q:v 2 -g 24"},
        Clip{"mpeg2.mpg", "-vf noise=alls=15:allf=t -c:v mpeg2video -bf 2 -q:v 2 -g 15"},
        Clip{"Grüße 你好.flv", "-c:v flv1 -q:v 2 -g 24"}, Clip{"old.wmv", "-c:v wmv2 -q:v 2 -g 24"},
        Clip{"still.mov", "-c:v png"}, Clip{"raw.h264", "-c:v libx264 -g 24 -bf 2"}),
    [](const auto& info) {
        CString name = info.param.name;
        for (char& letter : name)
            if (!isalnum(static_cast<unsigned char>(letter))) letter = '_';
        return name;
    });

// More than keep their decoders.
TEST(ManyReaders, GoOnWhereTheyStood)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString path = folder.path + "\\film.mp4";
    ASSERT_EQ(0, RunFFmpeg(numberedFilm + "-t 4 -bf 2 -g 25 " + path));
    std::vector<MediaReader> readers(20);
    for (size_t i = 0; i < readers.size(); ++i) {
        ASSERT_EQ(1, readers[i].Open(path));
        if (i % 2) readers[i].SeekTo(double(i) * 100);
    }
    for (int step = 0; step < 4; ++step)
        for (size_t i = 0; i < readers.size(); ++i)
            EXPECT_EQ((i % 2 ? int(i) * 3 : 0) + step, NextNumber(readers[i])) << i;
}

// Where the clicks begin, in milliseconds.
static std::vector<double> ClicksIn(const CString& path)
{
    constexpr int rate = 48000;
    MediaReader reader;
    EXPECT_EQ(1, reader.ExtractAudioToTempWav(path, rate, 1));
    std::vector<double> clicks;
    std::vector<int16_t> block;
    int64_t milliseconds = 0, position = 0;
    while (reader.ReadAudio(1, 100000, block, milliseconds) >= 0) {
        for (const int16_t sample : block) {
            const double time = double(position++) * 1000 / rate;
            if (sample > 6000 && (clicks.empty() || time > clicks.back() + 500)) clicks.push_back(time);
        }
    }
    return clicks;
}

TEST(Film, ShowsItsPicturesToTheirSounds)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString click = "-f lavfi -i \"aevalsrc='if(lt(mod(t,1),0.01),0.9*cos(2*PI*1500*t),0)':s=48000\" ";
    for (const char* file :
         {"-bf 2 a.mp4", "-bf 2 -c:a flac a.mkv", "a.wmv", "-c:a pcm_s16le a.avi", "-bf 2 a.ts",
          "-c:v flv1 -ar 44100 a.flv", "-vf noise=alls=15:allf=t -c:v mpeg2video -bf 2 a.mpg",
          "-output_ts_offset 2.5 late.mkv", "-g 15 a.mov"}) {
        SCOPED_TRACE(file);
        const CString arguments = CString(file).substr(0, CString(file).rfind(' ') + 1);
        const CString path = folder.path + "\\" + CString(file).substr(arguments.size());
        ASSERT_EQ(0, RunFFmpeg(numberedFilm + click + "-t 5 -q:v 2 " + arguments + "\"" + path + "\""));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(path));
        const auto shownAt = [&](double time) {
            return NumberIn(reader.GetFrameAtTime(0, std::llround(time)).get());
        };
        // Some codecs lose the very first one.
        std::vector<double> clicks = ClicksIn(path);
        std::erase_if(clicks, [](double time) { return time < 500; });
        ASSERT_EQ(4u, clicks.size());
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ((i + 1) * 30, shownAt(clicks[i] + 4));
            EXPECT_EQ((i + 1) * 30 - 1, shownAt(clicks[i] - 4));
        }
    }
}
