/*
 * Plays short generated files through the different playback classes and measures with the clock
 * that they really take their time. FilePlayer makes the files with the FFmpeg tool;
 * MediaFileGraph is tested directly with pausing and failing files, and the other players through
 * the functions that open them. For the graph the order is Init, Open, Run or Pause, Close and
 * Release. The mixer test is independent of this and sets the volume of the usual output device.
 */
#include "spare/audio/mixerdevices.h"
#include "audio/mediafilegraph.h"

#include "audio/fileplayback.h"
#include "audio/mixercontrol.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "skin/skinhost.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

namespace {

struct Host : SkinHost
{
    void ShowHelp() override {}
};

struct FilePlayer : SoundTest
{
    // Uses an extension that doesn't tell the format.
    CString Make(const CString& format, int milliseconds = 600) const
    {
        // The name is the first word of the format: "wav -ac 6" becomes wav.dat. Without a space,
        // find returns npos and substr takes the whole text.
        const CString path = Path(format.substr(0, format.find(' ')) + ".dat");
        EXPECT_EQ(0, RunFFmpeg(Format("-f lavfi -i sine=d=%.1f -af volume=0.1 -f ", milliseconds / 1000.0) +
                               format + " " + path));
        return path;
    }

    const Host host; // for the window that is shown if a file is opened slowly
};

} // namespace

TEST_F(FilePlayer, PlaysPausesAndEnds)
{
    MediaFileGraph graph;
    EXPECT_TRUE(graph.IsComplete());
    for (const CString format : {"wav", "mp3"}) {
        ASSERT_EQ(S_OK, graph.Init());
        CString path;
        ULONGLONG begun = 0, length = 200;
        do { // If a slow computer has played the sound before the pause, this tries a longer one.
            // Closes the file of the previous attempt before Make writes to the same path again.
            graph.Close();
            // The attempts last 600, 1800, 5400 milliseconds and so on. One counts if opening and
            // pausing took at most half of that.
            path = Make(format, int(length *= 3));
            begun = GetTickCount64();
            ASSERT_EQ(S_OK, graph.Open(path));
            graph.Pause();
        } while (GetTickCount64() - begun > length / 2);
        // Waits longer than the whole sound, so a pause that doesn't work would let it end here.
        Sleep(DWORD(length) + 100);
        // A failed Open must leave the paused sound in place, which Run then continues.
        EXPECT_EQ(E_FAIL, graph.Open(Path("missing.wav")));
        EXPECT_FALSE(graph.IsComplete());
        graph.Run();
        ASSERT_TRUE(WaitUntil([&] { return graph.IsComplete(); }));
        // With 600 milliseconds, the wait of 700 and the sound itself add up to 1300, more than
        // the 1200 required.
        EXPECT_GT(GetTickCount64() - begun, 2 * length) << "the pause, and the sound";

        graph.Close();
        // Share mode 0 makes this fail as long as anybody else has the file open.
        EXPECT_TRUE(OpenFileHandle(path, GENERIC_WRITE, 0, OPEN_EXISTING)) << "the file is free";
        graph.Release();
    }
}

TEST_F(FilePlayer, EachPlayerPlaysItsFilesToTheEnd)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    // The four functions have the same signature, so one pointer type fits them all.
    const std::pair<decltype(&OpenWavPlayback), const char*> ways[] = {
        {OpenWavPlayback, "wav -ac 6 -c:a pcm_s24le"},
        {OpenMp3Playback, "mp3 -ar 22050"},
        {OpenGraphPlayback, "wav"},
        {OpenLibraryPlayback, "mp4"}};
    for (const auto& [open, format] : ways) {
        const auto playback = open(Make(format));
        ASSERT_TRUE(playback) << format;
        EXPECT_FALSE(playback->IsComplete()) << format;
        const ULONGLONG begun = GetTickCount64();
        playback->Run();
        EXPECT_TRUE(WaitUntil([&] { return playback->IsComplete(); })) << format;
        // The sound lasts 600 milliseconds. A player that reports its end at once, without
        // playing, fails here.
        EXPECT_GT(GetTickCount64() - begun, 400u) << format;
    }
}

TEST_F(FilePlayer, ReportsUnplayableFiles)
{
    MediaFileGraph graph;
    graph.Init();
    EXPECT_TRUE(ReplaceWholeFile(Path("text.wav"), "RIFF but no sound at all"));
    EXPECT_TRUE(FAILED(graph.Open(Path("text.wav"))));
    EXPECT_TRUE(graph.IsComplete());
}

TEST(Mixer, SetsTheVolumeOfTheSpeakers)
{
    MixerControl mixer;
    const int count = int(ListMixerDevices().size());
    // Valid indexes end at count - 1. The calls that follow the failed Open must return 0 as well.
    EXPECT_EQ(0, mixer.Open(count) + mixer.FindSpeakerVolume() + mixer.SetVolumePercent(50));
    ASSERT_EQ(1, mixer.Open(MixerOfUsualOutput()));
    ASSERT_EQ(1, mixer.FindSpeakerVolume());
    // The range is 0 to 65535, so 50 percent is 32767, and 150 percent is limited to the maximum.
    for (const auto& [percent, expected] : {std::pair{0, 0}, {50, 32767}, {150, 65535}}) {
        DWORD value = 1;
        EXPECT_EQ(1, mixer.SetVolumePercent(percent));
        EXPECT_EQ(1, mixer.GetVolume(value));
        EXPECT_NEAR(expected, value, 1);
    }
}
