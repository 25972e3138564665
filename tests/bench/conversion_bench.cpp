// Compares whole conversions with FFmpeg's tool, which converts the same file in the same run.
#include <gtest/gtest.h>

#include <algorithm>

#include "framework/file.h"
#include "media/engine/conversionengine.h"
#include "media/engine/libraries.h"
#include "tests/bench/timing.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

struct Conversion
{
    const char* name;
    CStringArray options;
    const char* ending;
};

// The product brings a finished file to the disk before it replaces another one. FFmpeg's tool doesn't.
void BringToDisk(const CString& path)
{
    const CHandle file = OpenFileHandle(path, GENERIC_WRITE, 0, OPEN_EXISTING);
    ASSERT_TRUE(file && FlushFileBuffers(file));
}

// Returns the ratio of the fastest of several alternating runs, so that other programs don't influence it.
// The time that the tool needs to start is subtracted, because for short conversions it would be most of its
// time.
double Ratio(const CString& source, const CString& folder, const Conversion& conversion)
{
    CStringArray arguments{"-y", "-i", source};
    CString line = "-i " + source;
    for (const CString& option : conversion.options) {
        arguments.push_back(option);
        line += " " + option;
    }
    arguments.push_back(folder + "\\ours" + conversion.ending);
    const CString theirs = folder + "\\theirs" + conversion.ending;
    line += " " + theirs;
    double ours = 1e9, tool = 1e9, start = 1e9;
    for (int run = 0; run < 3; ++run) {
        start = std::min(start, SecondsOf([] { ASSERT_EQ(0, RunFFmpeg("-version")); }));
        tool = std::min(tool, SecondsOf([&] {
                            ASSERT_EQ(0, RunFFmpeg(line));
                            BringToDisk(theirs);
                        }));
        ours = std::min(ours, SecondsOf([&] {
                            ConversionEngine engine;
                            ASSERT_EQ(0, engine.Main(arguments)) << engine.Message();
                        }));
    }
    tool -= start;
    printf("%s: %.2f s, FFmpeg's tool %.2f s, ratio %.2f\n", conversion.name, ours, tool, ours / tool);
    return ours / tool;
}

} // namespace

TEST(ConversionBench, TakesNoLongerThanTheTool)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString source = folder.path + "\\film.mp4";
    ASSERT_EQ(
        0, RunFFmpeg("-f lavfi -i testsrc2=s=1280x720:r=30 -f lavfi -i sine=r=44100 -t 30 -ac 2 " + source));
    const Conversion conversions[] = {
        {"MP4 to MP4", {}, ".mp4"},
        {"MP4 to a smaller FLV", {"-s", "640x360", "-r", "15"}, ".flv"},
        {"MP4 to WMV", {}, ".wmv"},
        {"Sound to MP3", {"-vn"}, ".mp3"},
    };
    for (const Conversion& conversion : conversions)
        EXPECT_LE(Ratio(source, folder.path, conversion), 1.05) << conversion.name;

    // Copying half a minute only takes milliseconds.
    const CString longer = folder.path + "\\longer.mp4";
    ASSERT_EQ(0, RunFFmpeg("-stream_loop 40 -i " + source + " -c copy " + longer));
    EXPECT_LE(Ratio(longer, folder.path, {"Copied streams", {"-c", "copy"}, ".mov"}), 1.05);
}
