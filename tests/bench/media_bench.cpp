// Compares reading and writing films with FFmpeg's tool, which uses the same files in the same run.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "framework/file.h"
#include "media/engine/input/frameaccess.h"
#include "media/mediaencoder.h"
#include "media/mediareader.h"
#include "tests/bench/timing.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

struct Times
{
    double ours = 1e9, tool = 1e9;
};

// Returns the times of the fastest of several alternating runs, so that other programs don't influence them.
Times Compare(const std::function<void()>& ours, const std::function<void()>& tool)
{
    Times best;
    for (int run = 0; run < 3; ++run) {
        // The two take turns within each round, and each keeps its own minimum, so the best times
        // may come from different rounds.
        best.tool = std::min(best.tool, SecondsOf(tool));
        best.ours = std::min(best.ours, SecondsOf(ours));
    }
    return best;
}

} // namespace

TEST(MediaBench, PicturesAsBitmaps)
{
    constexpr int count = 300;
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString film = folder.path + "\\film.mp4";
    ASSERT_EQ(
        0, RunFFmpeg(Format("-f lavfi -i testsrc2=s=1920x1080:r=30 -frames:v %d -pix_fmt yuv420p ", count) +
                     film));
    // Both sides decode the film and convert it to 32-bit pixels. The tool discards its output, so
    // neither side writes a file.
    const Times times = Compare(
        [&] {
            MediaReader reader;
            // ASSERT leaves only this lambda. The test is marked as failed, but Compare goes on
            // with its other runs.
            ASSERT_EQ(1, reader.Open(film));
            ImagePtr bitmap;
            // The loop below ends at an error as well as at the end of the film. The count tells
            // the two apart, so a reader that stops early can't seem fast.
            int read = 0;
            while (reader.GetFrameBitmap(0, bitmap) >= 0 && bitmap) ++read;
            EXPECT_EQ(count, read);
        },
        [&] { ASSERT_EQ(0, RunFFmpeg("-i " + film + " -pix_fmt bgra -f null -")); });
    printf("Pictures a second: %.0f, FFmpeg's tool %.0f, ratio %.2f\n", count / times.ours,
           count / times.tool, times.tool / times.ours);
    // If the tool takes 1.8 s, ours may take 2 s.
    EXPECT_LE(0.9, times.tool / times.ours);
}

// Films with few changes have few key frames.
TEST(MediaBench, JumpsAheadBetweenKeyFrames)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString film = folder.path + "\\film.mp4";
    // With these options only the first of the 2400 pictures is a key frame, so a jump back to a
    // key frame means decoding from the very start.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=640x360:r=30:d=80 -g 9999 -sc_threshold 0 " + film));
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(film));
    ImagePtr bitmap;
    const double whole = SecondsOf([&] { EXPECT_TRUE(bitmap = reader.GetFrameAtTime(0, 60000)); });
    // Uses the same reader, which already stands at 60 s. Going on from there takes 450 pictures,
    // compared with 1800 for the first jump, a ratio of about 0.25. Starting again would take
    // 2250, a ratio of 1.25, and exceed the limit.
    const double rest = SecondsOf([&] { EXPECT_TRUE(bitmap = reader.GetFrameAtTime(0, 75000)); });
    printf("Seconds to the first minute: %.2f, 15 seconds on: %.2f, ratio %.2f\n", whole, rest, rest / whole);
    EXPECT_GE(0.6, rest / whole);
}

// A film of a phone in a project with half its frame rate. B-frames follow the key frame on which they
// depend, so a jump to that key frame would decode the previous pictures again.
TEST(MediaBench, EverySecondPictureCostsNoMoreThanAll)
{
    constexpr int count = 1200, rate = 60;
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString film = folder.path + "\\film.mp4";
    ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i testsrc2=s=1280x720:r=%d -frames:v %d -pix_fmt yuv420p -g %d "
                                  "-preset fast %s",
                                  rate, count, rate, film.c_str())));
    // Opens the film anew for each measurement, so that every run starts from the same state.
    // Processor time is used, which counts the work of all decoder threads.
    const auto processorSeconds = [&](int step) {
        const double before = ProcessorSeconds();
        FrameAccess access;
        EXPECT_EQ(0, access.OpenInput(film));
        const int stream = access.Input().BestStream(AVMEDIA_TYPE_VIDEO);
        const AVFrame* frame = nullptr;
        for (int64_t number = 0; number < count; number += step) {
            // The time is in microseconds: number 90 at 60 frames per second gives 1,500,000.
            EXPECT_EQ(0, access.SeekDecode(number * AV_TIME_BASE / rate));
            EXPECT_EQ(0, access.ReadDecodedFrame(stream, frame));
        }
        return ProcessorSeconds() - before;
    };
    double all = 1e9, half = 1e9;
    for (int run = 0; run < 3; ++run) {
        all = std::min(all, processorSeconds(1));
        half = std::min(half, processorSeconds(2));
    }
    printf("Processor seconds for all pictures: %.2f, for every second one: %.2f, ratio %.2f\n", all, half,
           half / all);
    // Half as many pictures are asked for, but others may depend on the skipped ones, so the cost
    // needn't halve. It may be 1.2 times as high at most.
    EXPECT_GE(1.2, half / all);
}

TEST(MediaBench, PushedPicturesIntoH264)
{
    // Ten different pictures are repeated 24 times, which makes 240.
    constexpr int width = 1920, height = 1080, stride = width * 4, different = 10, rounds = 24;
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString raw = folder.path + "\\film.raw";
    ASSERT_EQ(
        0, RunFFmpeg(Format("-f lavfi -i testsrc2=s=1920x1080:r=30 -frames:v %d -pix_fmt bgr0 -f rawvideo ",
                            different) +
                     raw));
    // A file that can't be read becomes an empty text, which the check of the size then catches.
    // Ten pictures have 82,944,000 bytes.
    const CString pictures = ReadWholeFile(raw, 128 << 20).value_or("");
    ASSERT_EQ(size_t(different) * stride * height, pictures.size());
    const CString ours = folder.path + "\\ours.mp4", theirs = folder.path + "\\theirs.mp4";
    // The tool also repeats pictures from memory. The time for its start and for reading them once is
    // subtracted.
    const CString input = "-f rawvideo -pix_fmt bgr0 -s 1920x1080 -r 30 -i " + raw;
    // The first function is empty, because only the tool's time is wanted here.
    const double reading = Compare([] {}, [&] { RunFFmpeg(input + " -f null -"); }).tool;
    Times times = Compare(
        [&] {
            MediaEncoder encoder;
            encoder.width = width;
            encoder.height = height;
            encoder.frameRate = 30;
            ASSERT_EQ(0, encoder.Start(ours));
            // The pictures come from memory and start again after every tenth, so no reading of
            // files is measured.
            for (int i = 0; i < different * rounds; ++i) {
                const char* data = pictures.data() + size_t(i % different) * stride * height;
                ASSERT_EQ(0,
                          encoder.EncodeFrame({reinterpret_cast<const BYTE*>(data), width, height, stride}));
            }
            EXPECT_EQ(1, encoder.Finish());
        },
        [&] {
            // The file supplies the first round, so the filter repeats it 23 times: 10 + 23 * 10 =
            // 240 pictures. setpts numbers them consecutively.
            ASSERT_EQ(0,
                      RunFFmpeg(Format("%s -vf loop=%d:%d,setpts=N,scale=out_color_matrix=bt709:flags=area "
                                       "-pix_fmt yuv420p -q:v 0 %s",
                                       input.c_str(), rounds - 1, different, theirs.c_str())));
        });
    // For example, 3.0 s with 0.4 s for reading leave 2.6 s. The ratio below needs this corrected
    // time.
    times.tool -= reading;
    EXPECT_EQ(different * rounds, ProbeNumber(ours, "v", "stream=nb_read_frames"));
    EXPECT_EQ(different * rounds, ProbeNumber(theirs, "v", "stream=nb_read_frames"));
    // Speeds can only be compared if both encoders did similar work, so the sizes may differ by 5
    // % at most: a file of 2,000,000 bytes allows 100,000 either way.
    const double size = ProbeNumber(theirs, "", "format=size");
    EXPECT_NEAR(size, ProbeNumber(ours, "", "format=size"), size / 20) << "not the same work";
    printf("Seconds for %d pictures: %.2f, FFmpeg's tool %.2f, ratio %.2f\n", different * rounds, times.ours,
           times.tool, times.ours / times.tool);
    EXPECT_GE(1.1, times.ours / times.tool);
}
