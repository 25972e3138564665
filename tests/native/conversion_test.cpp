// Runs conversions with sanitizers, which detect invalid accesses, leaks and overflows in the engine.
#include <gtest/gtest.h>

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "media/engine/conversionengine.h"

namespace {

// Gives each test a new folder with a film of one second that has pictures and sound. The process
// number in the folder's name keeps test processes that run at the same time apart.
class NativeConversion : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
        // Both generators are endless, so only the limit of one second ends this conversion.
        ASSERT_EQ(0, Run({"-f", "lavfi", "-i", "testsrc2=s=160x120:r=10", "-f", "lavfi", "-i", "sine", "-t",
                          "1", film}));
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    static int Run(const CStringArray& arguments)
    {
        ConversionEngine engine;
        const int result = engine.Main(arguments);
        // A message must exist exactly when the conversion fails. This is checked for every run,
        // also for those whose result a test ignores.
        EXPECT_EQ(result == 0, engine.Message().empty()) << engine.Message();
        return result;
    }

    // The path of the film is built from this member, so it has to be declared first.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("conversion" + std::to_string(getpid()));
    const CString film = folder / "film.mkv";
};

TEST_F(NativeConversion, HasNoMemoryErrors)
{
    // The first four are meant to work. The others fail because the film has already ended at 9
    // seconds, the filter doesn't exist or the bit rate is no number.
    const CStringArray cases[] = {
        {"-s", "80x60", "-r", "25", folder / "film.mp4"},
        {"-c", "copy", folder / "copy.mov"},
        {"-ss", "0.3", "-t", "0.4", "-vf", "hflip", folder / "part.flv"},
        {"-filter_complex", "[0:v]split[a][b];[a][b]hstack;[0:a][0:a]amix", folder / "complex.mov"},
        {"-ss", "9", folder / "empty.mp4"},
        {"-vf", "nonsense", folder / "none.mp4"},
        {"-vcodec", "mpeg4", "-b:v", "wrong", folder / "none.mp4"},
    };
    int succeeded = 0;
    for (CStringArray arguments : cases) {
        arguments.insert(arguments.begin(), {"-i", film});
        succeeded += Run(arguments) == 0;
    }
    EXPECT_EQ(4, succeeded);
}

TEST_F(NativeConversion, SurvivesDamagedFilms)
{
    std::ostringstream content;
    content << std::ifstream(film, std::ios::binary).rdbuf();
    const CString damaged = folder / "damaged.mkv";
    for (unsigned step = 1; step < 24; ++step) {
        CString bytes = content.str();
        // The remainder of the step decides how much is cut off: nothing, one, two or three
        // fifths.
        bytes.resize(bytes.size() - bytes.size() * (step % 4) / 5);
        // Low steps damage many bytes from near the beginning, high steps only a few farther
        // behind. The pattern is fixed, so a failure can be repeated.
        for (size_t i = 40 * step; i < bytes.size(); i += 211 * step) bytes[i] = char(bytes[i] * 7 + step);
        std::ofstream(damaged, std::ios::binary) << bytes;
        // Such a film may or may not be convertible, so the result doesn't matter, only that the
        // engine gets through it without an invalid access.
        Run({"-y", "-i", damaged, folder / "film.mp4"});
    }
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        EXPECT_NE('~', entry.path().filename().c_str()[0]) << "an unfinished file is left";
}

TEST_F(NativeConversion, DropsAnUnfinishedPush)
{
    const CString target = folder / "film.mp4";
    // The colour planes need only 80x60 bytes, so one grey plane is large enough for all three.
    const std::vector<uint8_t> plane(160 * 120, 128);
    const uint8_t* planes[4] = {plane.data(), plane.data(), plane.data()};
    const int lineSizes[4] = {160, 80, 80};
    {
        // The engine is destroyed at the end of this block without finishing the film, and must
        // remove what it has written by then.
        ConversionEngine engine;
        ASSERT_EQ(0, engine.StartPushMode(film, target)) << engine.Message();
        for (int i = 0; i < 60; ++i) ASSERT_EQ(0, engine.PushFrame(0, planes, lineSizes)) << engine.Message();
    }
    EXPECT_EQ(1, std::distance(std::filesystem::directory_iterator(folder), {})) << "only the source is left";
}

TEST_F(NativeConversion, KeepsARecordingWhenTheDiskIsFull)
{
    // By default this signal ends the process when a file exceeds the limit. If it is ignored,
    // writing fails with an error instead, much like on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered to 5000 bytes. A process without privileges couldn't raise
    // the hard limit again.
    const rlimit full{5000, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    // The incomplete recording has to stay and still be readable, as the conversion to sound.wav
    // shows, whereas the incomplete copy of a film has to disappear.
    EXPECT_GT(0, Run({"-f", "lavfi", "-i", "sine=d=20", folder / "recording.mp3"}));
    EXPECT_GT(0, Run({"-i", film, folder / "copy.mkv"}));
    // The limit applies to the whole process, so it must be lifted before the next conversion
    // writes its file.
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(0, Run({"-i", folder / "recording.mp3", folder / "sound.wav"}));
    EXPECT_FALSE(std::filesystem::exists(folder / "copy.mkv")) << "a film can be converted again";
}

TEST_F(NativeConversion, SharesNothing)
{
    // The threads are joined when the vector is destroyed, before TearDown removes the folder.
    // They read the same film but write to different files.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] { EXPECT_EQ(0, Run({"-i", film, folder / Format("film%d.mp4", i)})); });
}

} // namespace
