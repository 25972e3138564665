/*
 * Checks three parts against files written on the spot into the fixture's folder: the summary from
 * DescribeMedia, the stepping of FrameStepper, and the search for codecs by index or by a name
 * from a loaded list. A stepper has to be opened first, and a seek only sets the place; the next
 * Step brings the picture.
 */
#include "spare/media/mediadescription.h"

#include "framework/file.h"
#include "spare/media/codeclist.h"
#include "tests/media/mediatest.h"
#include "tests/support/testclip.h"

using Descriptions = MediaTest;

TEST_F(Descriptions, ContainEverythingAboutAFilm)
{
    const CString path = Make(
        "-f lavfi -i sine=d=2:r=44100 -f lavfi -i testsrc=d=2:s=64x48 -map 0 -map 1 -c:v mpeg4", "film.mov");
    const std::optional<MediaDescription> film = DescribeMedia(path);
    ASSERT_TRUE(film);
    EXPECT_EQ("QuickTime / MOV", film->formatTitle);
    EXPECT_EQ(int64_t(ReadWholeFile(path)->size()), film->fileSize);
    EXPECT_NEAR(2000, double(film->durationMs), 40);
    EXPECT_LT(0, film->bitRate);
    EXPECT_EQ(1, film->CountStreams(AVMEDIA_TYPE_VIDEO));
    // The sound is mapped first, so the picture is stream 1 in the file. -1 means that no stream
    // has the type.
    EXPECT_EQ(1, film->FirstStream(AVMEDIA_TYPE_VIDEO));
    EXPECT_EQ(-1, film->FirstStream(AVMEDIA_TYPE_SUBTITLE));
    EXPECT_EQ("mpeg4", film->streams[1].decoder);
    EXPECT_EQ(44100, film->streams[0].sampleRate);
    EXPECT_FALSE(DescribeMedia(folder.path + "\\missing.mov"));
}

TEST_F(Descriptions, StepFromFrameToFrame)
{
    const CString path = folder.path + "\\film.mp4", picture = folder.path + "\\picture.jpg";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(path));
    FrameStepper film;
    EXPECT_FALSE(film.Step());
    ASSERT_TRUE(film.Open(path));
    ASSERT_TRUE(film.Step());
    EXPECT_TRUE(film.Frame()->key_frame);
    EXPECT_EQ(AV_PICTURE_TYPE_I, film.Frame()->pict_type);
    EXPECT_TRUE(film.FrameToHBitmap());
    ASSERT_TRUE(film.SeekTo(480));
    ASSERT_TRUE(film.Step());
    EXPECT_TRUE(film.SaveFrameAsJpeg(picture));
    // With 40 ms per picture, 480 ms is the start of number 12, so the seek must not stop at an
    // earlier key frame.
    EXPECT_EQ(std::vector{12}, FrameNumbers(picture));
    while (film.Step()) {
    }
    EXPECT_TRUE(film.HasEnded());
    EXPECT_FALSE(film.FrameToHBitmap());
}

TEST_F(Descriptions, CodecsAreFoundByIndexAndName)
{
    EXPECT_EQ(AV_CODEC_ID_NONE, CodecIdFromIndex(0));
    EXPECT_EQ(AV_CODEC_ID_MPEG1VIDEO, CodecIdFromIndex(1));
    EXPECT_EQ(AV_CODEC_ID_NONE, CodecIdFromIndex(100000));
    const CString path = folder.path + "\\names.txt";
    // {Video CD} must get the codec of index 1, so neither the braces in the comment nor the empty
    // ones may take up an index.
    ASSERT_TRUE(ReplaceWholeFile(path, "/* {no codec} */\r\n{None}\r\n{}\r\n{Video CD},\r\nplain\r\n{DVD}"));
    CodecNameList names;
    names.Load(path);
    EXPECT_EQ(AV_CODEC_ID_MPEG1VIDEO, names.CodecIdFromName("video cd"));
    EXPECT_EQ(AV_CODEC_ID_MPEG2VIDEO, names.CodecIdFromName("DVD"));
    EXPECT_EQ(AV_CODEC_ID_NONE, names.CodecIdFromName("no codec"));
}
