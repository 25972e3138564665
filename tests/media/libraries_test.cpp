/*
 * Tests loading, unloading and reloading the FFmpeg libraries, a state that the whole process
 * shares. The order inside each test matters, because an earlier call decides what a later one
 * does.
 */
#include <windows.h>
#include <gtest/gtest.h>

#include "media/engine/conversionengine.h"
#include "media/engine/ffmpeg.h"
#include "media/engine/libraries.h"
#include "tests/support/media.h"

TEST(Libraries, StartOnceForTheProcess)
{
    EXPECT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    EXPECT_EQ(0, InitFFmpegLibraries("C:\\nowhere")) << "a later call changes nothing";
    EXPECT_EQ("", FFmpegLibraryFault());
    EXPECT_EQ(LIBAVCODEC_VERSION_INT, avcodec_version());
}

TEST(Libraries, CanBeUnloadedAndLoadedAgain)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const auto isLoaded = [] {
        return GetModuleHandleA("avcodec-" AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR) ".dll") != nullptr;
    };
    EXPECT_TRUE(isLoaded());
    FreeFFmpegLibraries();
    EXPECT_FALSE(isLoaded());
    // The libraries are loaded again, which also leaves them ready for later tests in this
    // process.
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    EXPECT_EQ(LIBAVCODEC_VERSION_INT, avcodec_version());
}

// Runs in its own process, because the libraries are loaded only once.
TEST(LibrariesDeathTest, AreReportedWhenMissing)
{
    const auto isRefused = [] {
        ConversionEngine engine;
        // The first failure is final: the right folder is refused too, and the message still names
        // the wrong one.
        return InitFFmpegLibraries("C:\\nowhere") != 0 && InitFFmpegLibraries(MediaFolder()) != 0 &&
               engine.Main({"-i", "a.mp4", "b.mp4"}) < 0 && engine.StartPushMode("a.mp4", "b.mp4") < 0 &&
               engine.Message().find("cannot be loaded from C:\\nowhere") != CString::npos;
    };
    // This style starts the program anew for the check, so libraries loaded by earlier tests are
    // not present there.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    EXPECT_EXIT(std::exit(isRefused() ? 0 : 1), testing::ExitedWithCode(0), "");
}
