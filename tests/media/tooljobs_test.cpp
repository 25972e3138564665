#include "media/spare/tooljobs.h"

#include <gtest/gtest.h>

#include <windows.h>

#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "media/engine/libraries.h"
#include "media/spare/splitstreams.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

TEST(ToolJobs, CutAndMixSound)
{
    const TestFolder folder;
    const CString source = folder.path + "\\a & b %TEMP% Grüße.wav", piece = folder.path + "\\piece.mp3";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=4:r=44100 \"" + source + "\""));
    ASSERT_TRUE(ReplaceWholeFile(piece, "an older file"));
    EXPECT_TRUE(TranscodeRangeWithTool(MediaFolder(), source, 1500, 1250, piece));
    EXPECT_NEAR(1.25, ProbeNumber(piece, "", "format=duration"), 0.06);

    const CString whole = folder.path + "\\whole.mp3", mixed = folder.path + "\\mixed.mp3";
    EXPECT_TRUE(TranscodeRangeWithTool(MediaFolder(), source, 0, 0, whole));
    EXPECT_NEAR(4, ProbeNumber(whole, "", "format=duration"), 0.06);
    EXPECT_TRUE(MixAudioWithTool(MediaFolder(), {whole, piece, piece}, mixed));
    EXPECT_NEAR(4, ProbeNumber(mixed, "", "format=duration"), 0.06);
}

TEST(SplitStreams, CopiesPicturesOrSound)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString film = folder.path + "\\a film.mp4", video = folder.path + "\\only pictures.mp4";
    const CString sound = folder.path + "\\only sound.m4a";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc=d=1 -f lavfi -i sine=d=1 \"" + film + "\""));
    EXPECT_TRUE(SplitStreams(film, video, true));
    EXPECT_TRUE(SplitStreams(film, sound, false));
    EXPECT_EQ("codec_type=video\n", Probe(video, "stream=codec_type"));
    EXPECT_EQ("codec_type=audio\n", Probe(sound, "stream=codec_type"));
    EXPECT_FALSE(SplitStreams(video, sound, false)) << "there is no sound in it";
}

TEST(ToolJobs, FailWithoutHarm)
{
    const TestFolder folder;
    const CString output = folder.path + "\\out.mp3";
    ASSERT_TRUE(ReplaceWholeFile(output, "older"));
    EXPECT_FALSE(TranscodeRangeWithTool(MediaFolder(), folder.path + "\\missing.wav", 0, 0, output));
    EXPECT_FALSE(TranscodeRangeWithTool(folder.path, output, 0, 0, output)) << "no tool there";
    EXPECT_FALSE(MixAudioWithTool(MediaFolder(), {}, output));
    EXPECT_EQ("older", ReadWholeFile(output));
}

TEST(ToolJobs, CanBeCancelled)
{
    const TestFolder folder;
    const CString source = folder.path + "\\long.txt", output = folder.path + "\\out.mp4";
    // The same 10 seconds again and again: more work than a minute holds.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=10:r=48000 -ac 2 \"" + folder.path + "\\part.wav\""));
    CString list = "ffconcat version 1.0\n";
    for (int i = 0; i < 5000; ++i) list += "file part.wav\n";
    ASSERT_TRUE(ReplaceWholeFile(source, list));
    std::stop_source stop;
    const auto files = [&] { return CountMatchingFiles(folder.path + "\\*.mp4"); };
    const CThread user([&](std::stop_token) {
        WaitUntil("the work to begin", [&] { return files() > 0; });
        stop.request_stop();
    });
    EXPECT_FALSE(TranscodeRangeWithTool(MediaFolder(), source, 0, 0, output, stop.get_token()));
    EXPECT_TRUE(stop.stop_requested()) << "it ended by itself";
    EXPECT_EQ(0, files()) << "nothing half done stays";
}
