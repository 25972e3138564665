/*
 * Tests the jobs that cut, mix, join and probe media with a tool from a given folder. Each test
 * makes its sources in a new folder, runs the jobs and examines their output with separate probes
 * or by reading the frame numbers of the test clip. A job that fails or is cancelled has to report
 * it, keep an older output file and leave no temporary files, which is why several tests count the
 * files in the folder.
 */
#include "spare/media/tooljobs.h"

#include <gtest/gtest.h>

#include <windows.h>

#include "common/drawing/bitmap.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "spare/media/toolprobes.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

TEST(ToolJobs, CutAndMixSound)
{
    const TestFolder folder;
    // Spaces, an ampersand, percent signs and letters beyond ASCII would be changed or split on a
    // command line that isn't quoted and encoded correctly.
    const CString source = folder.path + "\\a & b %TEMP% Grüße.wav", piece = folder.path + "\\piece.mp3";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=4:r=44100 \"" + source + "\""));
    ASSERT_TRUE(ReplaceWholeFile(piece, "an older file"));
    // The numbers are the start and the length in milliseconds, so 1.25 seconds remain, and the
    // older file has to be replaced.
    EXPECT_TRUE(TranscodeRangeWithTool(MediaFolder(), source, 1500, 1250, piece));
    // MP3 consists of whole frames of 1152 samples, about 26 milliseconds at 44100 Hz, so the
    // length can't be exact. The tolerance allows for two frames.
    EXPECT_NEAR(1.25, ProbeNumber(piece, "", "format=duration"), 0.06);

    const CString whole = folder.path + "\\whole.mp3", mixed = folder.path + "\\mixed.mp3";
    // A length of 0 means up to the end, so all 4 seconds are kept.
    EXPECT_TRUE(TranscodeRangeWithTool(MediaFolder(), source, 0, 0, whole));
    EXPECT_NEAR(4, ProbeNumber(whole, "", "format=duration"), 0.06);
    // The mixture is as long as its longest input, and the same file may occur twice.
    EXPECT_TRUE(MixAudioWithTool(MediaFolder(), {whole, piece, piece}, mixed));
    EXPECT_NEAR(4, ProbeNumber(mixed, "", "format=duration"), 0.06);
}

TEST(ToolJobs, JoinStreamsAndFiles)
{
    const TestFolder folder;
    const CString film = folder.path + "\\film.mpg", sound = folder.path + "\\sound.mp2";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc=d=1:s=160x120:r=25 \"" + film + "\""));
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=1 \"" + sound + "\""));
    const CString both = folder.path + "\\both.mpg";
    // The second round writes to the same path, so it also has to cope with an existing output.
    for (const bool copy : {true, false}) {
        EXPECT_TRUE(MuxCopyWithTool(copy, MediaFolder(), {film, sound}, both));
        EXPECT_EQ("codec_type=video\ncodec_type=audio\n", Probe(both, "stream=codec_type"));
    }
    const CString twice = folder.path + "\\twice.mpg";
    // The files are joined byte by byte, which MPEG program streams allow, so the expected content
    // is simply the film twice.
    EXPECT_TRUE(ConcatenateFiles({film, film}, twice));
    EXPECT_EQ(*ReadWholeFile(film) + *ReadWholeFile(film), ReadWholeFile(twice));
    // The first input exists, so the failure comes from the second one. The earlier result must
    // still have its full size.
    EXPECT_FALSE(ConcatenateFiles({film, folder.path + "\\missing.mpg"}, twice));
    EXPECT_EQ(2 * ReadWholeFile(film)->size(), ReadWholeFile(twice)->size()) << "the older file stays";
}

TEST(ToolJobs, GrabPictures)
{
    const TestFolder folder;
    const ToolFolders folders{MediaFolder(), folder.path};
    const CString film = folder.path + "\\100% & film.mp4", frame = folder.path + "\\frame.jpg";
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(film));
    // Picture 25 is visible from 1000 to 1040 milliseconds. The middle with a tolerance of 21
    // accepts both ends.
    const std::optional<int64_t> reached = RunFrameGrabTool(folders, film, frame, 1000);
    ASSERT_TRUE(reached);
    EXPECT_NEAR(1020, double(*reached), 21); // the start or the end of the picture
    EXPECT_EQ(std::vector{25}, FrameNumbers(frame));

    // Without an output path, three pictures from the start go to numbered files in the second
    // folder. Their names count from 1 but the pictures from 0, so 3.dat holds picture 2.
    EXPECT_TRUE(RunFrameGrabTool(folders, film, {}, 0, 3));
    EXPECT_EQ(std::vector{2}, FrameNumbers(folder.path + "\\3.dat"));
    EXPECT_EQ(3u, ListFilesInFolder(folder.path, "*.dat").size()) << "nothing else stays";

    const ImagePtr thumbnail = MakeThumbnailWithTool(folders, film, 500);
    ASSERT_TRUE(thumbnail);
    EXPECT_EQ(60u, thumbnail->GetWidth());
    EXPECT_EQ(CSize(320, 240), BitmapSize(GrabFrameBitmapWithTool(folders, film, 500)));
    EXPECT_EQ(CSize(60, 60), BitmapSize(MakeThumbnailBitmapWithTool(folders, film, 500)));
    EXPECT_FALSE(GrabFrameImageWithTool(folders, folder.path + "\\missing.mp4", 0));
    // The clip lasts only 2 seconds. The picture from the first call must survive the failure, so
    // its number is read again below.
    EXPECT_FALSE(RunFrameGrabTool(folders, film, frame, 60000)) << "the film has no such time";
    EXPECT_EQ(std::vector{25}, FrameNumbers(frame));

    EXPECT_TRUE(GrabFrameWithTool(folders, film));
    const CString sound = folder.path + "\\sound.wav";
    EXPECT_TRUE(CutWithTool(MediaFolder(), film, folder.path + "\\cut.mp4", 500, 1000));
    EXPECT_NEAR(1, ProbeNumber(folder.path + "\\cut.mp4", "", "format=duration"), 0.05);
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=1 \"" + sound + "\""));
    // A sound file has no picture to grab, so this has to fail.
    EXPECT_FALSE(GrabFrameWithTool(folders, sound));

    // The function takes a whole file name and ignores case. A name without a dot has no
    // extension, even if it reads like one.
    EXPECT_TRUE(IsVideoFileExtension("a.MOV"));
    EXPECT_FALSE(IsVideoFileExtension("mov"));
}

TEST(ToolProbes, DescribeFilms)
{
    const TestFolder folder;
    const ToolFolders folders{MediaFolder(), folder.path};
    // The first stream is the sound, and it has six channels.
    const CString film = folder.path + "\\film.mkv";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=2:r=48000 -f lavfi -i testsrc=d=2:s=320x180:r=24 -map 0 "
                           "-map 1 -ac 6 -c:a aac \"" +
                           film + "\""));
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    ProbeMediaWithTool(folders, film, info, audio, video);
    EXPECT_NEAR(2000, double(info.lengthMs), 60);
    ASSERT_EQ(1u, audio.size());
    EXPECT_EQ(2, audio[0].codecKind);
    EXPECT_EQ(48000, audio[0].sampleRate);
    EXPECT_EQ(6, audio[0].channels);
    ASSERT_EQ(1u, video.size());
    // The index counts all streams of the file, not only the pictures. The sound comes first here,
    // so the only video stream has index 1.
    EXPECT_EQ(1, video[0].streamIndex);
    EXPECT_EQ(320, video[0].width);
    EXPECT_EQ(180, video[0].height);
    EXPECT_FLOAT_EQ(24, video[0].frameRate);

    // A probe that fails must change neither the information nor the list, which still holds the
    // sound found above.
    MediaInfo untouched{.lengthMs = 5};
    ProbeAudioWithTool(folders, folder.path + "\\missing.mp3", untouched, audio);
    EXPECT_EQ(5, untouched.lengthMs);
    EXPECT_EQ(1u, audio.size());
    EXPECT_EQ(1u, ListFilesInFolder(folder.path).size());
}

TEST(ToolProbes, ReadTheOutputOfOlderTools)
{
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    // The text also describes an output with a video stream of its own. Only streams of the input
    // may be counted, otherwise there would be two pictures, the second one 64x48.
    ParseMediaProbeText(
        "Input #0, avi, from 'x.avi':\r\n  Duration: 00:01:02.50, start: 1.250000, bitrate: 9 kb/s\r\n"
        "    Stream #0:0: Video: mpeg4, yuv420p, 1280x720 [SAR 1:1 DAR 16:9], 25 fps, 25 tbr\r\n"
        "    Stream #0:1: Audio: mp3, 44100 Hz, stereo, s16p, 128 kb/s\r\n"
        "Output #0, image2, to '1.dat':\r\n    Stream #0:0: Video: mjpeg, yuvj420p, 64x48, 1 fps\r\n",
        info, audio, video);
    // 1 minute and 2.5 seconds are 62500 milliseconds.
    EXPECT_EQ(62500, info.sourceRangeMs);
    EXPECT_EQ(1250, info.startMs);
    ASSERT_EQ(1u, video.size());
    EXPECT_EQ(1280, video[0].width);
    EXPECT_FLOAT_EQ(25, video[0].frameRate);
    ASSERT_EQ(1u, audio.size());
    EXPECT_EQ(1, audio[0].codecKind);
    // The sample format s16p stands for 16 bits, and "stereo" for two channels.
    EXPECT_EQ(16, audio[0].bits);
    EXPECT_EQ(2, audio[0].channels);
}

TEST(ToolJobs, FailWithoutChanges)
{
    const TestFolder folder;
    const CString output = folder.path + "\\out.mp3";
    ASSERT_TRUE(ReplaceWholeFile(output, "older"));
    EXPECT_FALSE(TranscodeRangeWithTool(MediaFolder(), folder.path + "\\missing.wav", 0, 0, output));
    EXPECT_FALSE(TranscodeRangeWithTool(folder.path, output, 0, 0, output)) << "no tool there";
    EXPECT_FALSE(MixAudioWithTool(MediaFolder(), {}, output));
    EXPECT_EQ("older", ReadWholeFile(output));

    const CString source = folder.path + "\\source.wav";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=1 \"" + source + "\""));
    // While this handle is open, others may read the file but neither write nor delete it. The
    // source is valid, so the first two calls below fail because of their output.
    const CHandle held = OpenFileHandle(output, GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    ASSERT_TRUE(held);
    EXPECT_FALSE(TranscodeRangeWithTool(MediaFolder(), source, 0, 0, output));
    EXPECT_FALSE(ConcatenateFiles({source}, output));
    EXPECT_FALSE(RunFrameGrabTool({MediaFolder(), folder.path}, source, output, 0));
    // Only the source and the locked output remain.
    EXPECT_EQ(2u, ListFilesInFolder(folder.path).size()) << "nothing half done stays";
}

TEST(ToolJobs, CanBeCancelled)
{
    const TestFolder folder;
    const CString source = folder.path + "\\long.txt", output = folder.path + "\\out.mp4";
    // The list repeats a file of 10 seconds so often that the conversion would take more than a minute.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=10:r=48000 -ac 2 \"" + folder.path + "\\part.wav\""));
    // The first line lets FFmpeg recognise the list despite its extension. 5000 entries of 10
    // seconds are almost 14 hours of sound.
    CString list = "ffconcat version 1.0\n";
    for (int i = 0; i < 5000; ++i) list += "file part.wav\n";
    ASSERT_TRUE(ReplaceWholeFile(source, list));
    std::stop_source stop;
    const auto files = [&] { return CountMatchingFiles(folder.path + "\\*.mp4"); };
    // Waiting for the first output file makes sure that the request reaches a job that is already
    // running, not one that hasn't started.
    const CThread user([&](std::stop_token) {
        WaitUntil("the work to begin", [&] { return files() > 0; });
        stop.request_stop();
    });
    EXPECT_FALSE(TranscodeRangeWithTool(MediaFolder(), source, 0, 0, output, stop.get_token()));
    // A job that failed for another reason would also return false. This shows that the request
    // had been made before it ended.
    EXPECT_TRUE(stop.stop_requested()) << "it ended by itself";
    EXPECT_EQ(0, files()) << "nothing half done stays";
}
