/*
 * Tests how single pictures are taken from films and recordings, and how thumbnails are made from
 * them. Most tests create a small film whose content depends on the time, grab a picture and check
 * its number or the colour of some pixels. The last test replaces the global function that opens
 * recordings, so no real recording is needed.
 */
#include "media/framegrabs.h"

#include "media/mediareader.h"
#include "spare/media/mediathumbnail.h"
#include "tests/media/mediatest.h"
#include "tests/media/numberedpictures.h"

namespace {

using Grabs = MediaTest;

} // namespace

TEST_F(Grabs, FindThePictureAtATime)
{
    const CString film = Make(numberedFilm + "-t 3", "film.mp4");
    // Picture 45 at 1500 ms means 30 pictures per second. The 3 seconds contain the pictures 0 to
    // 89, so 3000 ms is just past the last one.
    EXPECT_EQ(45, NumberIn(GrabFrameAt(film, nullptr, 0, 1500).get()));
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(film));
    EXPECT_EQ(0, NumberIn(GrabFrameAt(film, &reader, 0, 0).get()));
    EXPECT_EQ(89, NumberIn(GrabFrameAt(film, &reader, 0, 3000).get())) << "the end means the last one";
    EXPECT_EQ(-1, NumberIn(GrabFrameAt(folder.path + "\\missing.mp4", nullptr, 0, 0).get()));
}

TEST_F(Grabs, ThumbnailsOfFilmsThatBeginWithTheirSound)
{
    // The sound is mapped first, so the pictures are in stream 1 of the file.
    const CString film = Make("-f lavfi -i sine=d=1 -f lavfi -i color=c=red:d=1 -map 0 -map 1", "film.mkv");
    const ImagePtr thumbnail = MakeMediaThumbnail(film, 0, 0);
    ASSERT_TRUE(thumbnail);
    EXPECT_EQ(60u, thumbnail->GetWidth());
    EXPECT_EQ(60u, thumbnail->GetHeight());
    // Two opposite corners and the middle are checked, so the red picture must fill the square
    // without a border.
    for (const int place : {0, 30, 59}) {
        Gdiplus::Color color;
        thumbnail->GetPixel(place, place, &color);
        EXPECT_LT(240, color.GetR()) << place;
        EXPECT_GT(20, color.GetG()) << place;
        EXPECT_EQ(255, color.GetA()) << place;
    }
    EXPECT_FALSE(MakeMediaThumbnail(Make("-f lavfi -i sine=d=1", "song.mp3"), 0, 0));
}

TEST_F(Grabs, SkipTransparentPicturesAtTheStart)
{
    // The film is fully transparent for the first 0.5 seconds, which are five pictures at 10 per
    // second. A request for time 0 must therefore return a later picture.
    const CString title = Make(
        "-f lavfi -i color=c=black:d=2:r=10,format=rgba,fade=in:st=0.5:d=0.5:alpha=1 -c:v png", "title.mov");
    const ImagePtr bitmap = GrabFrameAt(title, nullptr, 0, 0);
    ASSERT_TRUE(bitmap);
    Gdiplus::Color color;
    bitmap->GetPixel(5, 5, &color);
    EXPECT_LT(0, color.GetA());
}

TEST_F(Grabs, ThumbnailsOfFilmsThatBeginBlack)
{
    // With 20 the fade would begin only when the film ends, so all its pictures are black. Even
    // then a picture must be returned, although a dark one.
    for (const int blackSeconds : {0, 3, 20}) {
        const CString film =
            Make(Format("-f lavfi -i color=red:r=5:d=20 -vf fade=in:st=%d:d=1", blackSeconds), "film.mp4");
        const ImagePtr picture =
            FirstVisiblePicture([&](int64_t ms) { return GrabFrameAt(film, nullptr, 0, ms); });
        ASSERT_TRUE(picture);
        Gdiplus::Color color;
        picture->GetPixel(5, 5, &color);
        EXPECT_EQ(blackSeconds<20, color.GetR()> 32) << blackSeconds;
    }
}

TEST_F(Grabs, UseTheRecordingReaderForRecordings)
{
    struct Recording : FrameReader
    {
        ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) override
        {
            // The size of the bitmap reveals the arguments: stream 7 and 9 ms must arrive as 7x9
            // pixels.
            return ImagePtr(new Gdiplus::Bitmap(stream, int(milliseconds)));
        }
    };
    EXPECT_FALSE(GrabFrameAt("C:\\a.wqz", nullptr, 7, 9)) << "nobody can read it";
    OpenRecording = [](const CString& path) -> std::unique_ptr<FrameReader> {
        if (path == "C:\\missing.wqz") return nullptr;
        return std::make_unique<Recording>();
    };
    for (const char* name : {"C:\\a.wqz", "C:\\a.WQN", "C:\\a.Exe"}) {
        const ImagePtr bitmap = GrabFrameAt(name, nullptr, 7, 9);
        ASSERT_TRUE(bitmap) << name;
        EXPECT_EQ(7u, bitmap->GetWidth());
        EXPECT_EQ(9u, bitmap->GetHeight());
    }
    EXPECT_FALSE(MakeMediaThumbnail("C:\\missing.wqz", 0, 0));
    // The function is global, so it is reset for the tests that follow.
    OpenRecording = nullptr;
}
