/*
 * Makes small Flash movies and checks what FlashFrameGrabber shows, counts, cuts and refuses. The
 * movies come from a converted recording, from encoded test clips and from tags put together by
 * hand. The recording and the clips carry a number in their pictures, so reading it back from a
 * rendered frame proves which frame was really shown. The fixture supplies the folder and the
 * movies, and each test then opens, cuts or damages them there.
 */
#include "recorder/tools/flash/flashframegrabber.h"

#include <zlib.h>

#include "common/files/fileaccess.h"
#include "common/files/textfile.h"
#include "formats/swfmoviewriter.h"
#include "framework/file.h"
#include "recorder/tools/convertrecording.h"
#include "formats/swfexporter.h"
#include "common/drawing/imagefiles.h"
#include "recorder/tools/filefacts.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

bool Continue(double)
{
    return true;
}

// Compresses with zlib. compressBound gives the largest size the result can have, so the buffer
// suffices. compress then sets size to the real length, and the rest is cut off.
CString Packed(std::string_view bytes)
{
    CString packed(compressBound(uLong(bytes.size())), '\0');
    uLongf size = uLongf(packed.size());
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             uLong(bytes.size()));
    return packed.substr(0, size);
}

// Renders the frames from first to last and reads the number in each picture. A movie with
// missing, repeated or shifted frames gives a different list.
std::vector<int> NumbersOfMovie(const CString& path)
{
    FlashFrameGrabber grabber;
    EXPECT_TRUE(grabber.Open(path)) << grabber.Fault();
    std::vector<int> numbers;
    for (int frame = 0; frame < grabber.TotalFrames(); ++frame)
        numbers.push_back(FrameNumber(grabber.RenderFrame(frame).get()));
    return numbers;
}

// The file names are fixed, so calling a helper twice within a test replaces its earlier file.
struct FlashMovie : testing::Test
{
    CString Path(const CString& name) const { return recorder.folder.path + "\\" + name; }
    // The recording stays beside the movie, and a test below uses it as a file that is no movie.
    CString WriteOurs() const
    {
        EXPECT_TRUE(TestRecording{.seconds = 1}.Write(Path("ours.wqz")));
        EXPECT_TRUE(ConvertRecording(Path("ours.wqz"), Path("ours.swf"), Continue));
        return Path("ours.swf");
    }
    // Writes a movie with one frame of 8 x 8 pixels. Its right half is a shape with this fill.
    CString WriteShape(const CString& picture, const CString& fill) const
    {
        SwfMovieWriter movie;
        movie.Open(Path("shape.swf"), 8, 8, 10);
        // Sets the background to blue, which shows wherever the shape doesn't cover it.
        movie.AddTag(9, SwfBits().Byte(0).Byte(0).Byte(255).bytes);
        movie.AddTag(20, SwfBits().Word(1).bytes + picture);
        // Shapes are measured in twentieths of a pixel, so 80 x 160 is 4 x 8 pixels. The picture
        // has the id 1 and the shape the id 2.
        movie.AddTag(2, SwfBits().Word(2).Rect(80, 160).Byte(1).bytes + fill + CString(4, '\0'));
        // Places shape 2 at depth 1. The 7 bits say that there is no scaling or rotation and that
        // each offset has 8 bits. The offset of 80 twentieths moves the shape 4 pixels right, into
        // the right half.
        movie.AddTag(26, SwfBits().Byte(6).Word(1).Word(2).Bits(8, 7).Bits(80, 8).Bits(0, 8).bytes);
        EXPECT_TRUE(movie.ShowFrame() && movie.Close());
        return Path("shape.swf");
    }

    const TestRecorder recorder;
};

} // namespace

TEST_F(FlashMovie, WithPicturesOrVideoIsShownAndCut)
{
    const CString ours = WriteOurs(), bytes = *ReadWholeFile(ours);
    // A compressed movie starts with C, keeps the other 7 bytes of the header readable and packs
    // only what follows.
    EXPECT_TRUE(ReplaceWholeFile(Path("packed.swf"), "C" + bytes.substr(1, 7) + Packed(bytes.substr(8))));
    ASSERT_TRUE((TestClip{.seconds = 1, .options = "-c:v flv -q:v 2"}.Write(Path("video.swf"))));
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-c:v mjpeg"}.Write(Path("jpeg.swf"))));
    for (const CString& path : {ours, Path("packed.swf"), Path("video.swf"), Path("jpeg.swf")}) {
        SCOPED_TRACE(path);
        EXPECT_EQ(NumbersOfMovie(path), Counting(0, 24));
        {
            FlashFrameGrabber grabber;
            ASSERT_TRUE(grabber.Open(path));
            EXPECT_EQ(grabber.FrameRate(), 25);
            // The frames are asked for out of order, as video frames can depend on earlier ones.
            for (const int frame : {20, 3, 14})
                EXPECT_EQ(FrameNumber(grabber.RenderFrame(frame).get()), frame);
            // One second has the frames 0 to 24, so 25 is the first one behind the end.
            EXPECT_FALSE(grabber.RenderFrame(25));
        }
        // Both ends of the range belong to the cut, so three frames remain. The target is the
        // source itself.
        ASSERT_TRUE(FlashFrameGrabber::WriteRange(path, 13, 15, path, Continue));
        EXPECT_EQ(NumbersOfMovie(path), Counting(13, 15));
    }
}

TEST_F(FlashMovie, HasTheLengthOfItsPictures)
{
    Gdiplus::Bitmap still(16, 16, PixelFormat32bppRGB);
    SwfExporter movie;
    movie.Open(Path("still.swf"), 16, 16, 0, 10);
    for (int frame = 0; frame < 30; ++frame) movie.AddJpegFrame(EncodeImageAs(still, "image/jpeg"), 16, 16);
    ASSERT_TRUE(movie.Close());
    EXPECT_EQ(NumbersOfMovie(Path("still.swf")).size(), 30u);
    // 30 frames at 10 per second last 3000 ms, although all the pictures are equal.
    EXPECT_EQ(ReadFileFacts(Path("still.swf")).milliseconds, 3000);
}

TEST_F(FlashMovie, PlacesLosslessPicturesOnItsBackground)
{
    const auto repeated = [](const CString& pixel) {
        CString pixels;
        for (int i = 0; i < 4 * 8; ++i) pixels += pixel;
        return pixels;
    };
    const auto head = [](int format) { return SwfBits().Byte(format).Word(4).Word(8); };
    // Three formats store the same colour: an index into a table of two colours, 5 bits per
    // channel, and 8 bits per channel. In the second, 0x7E01 holds 31, 16 and 1, and times 8 these
    // are F8, 80 and 08.
    for (const CString& picture :
         {head(3).Byte(1).bytes + Packed(CString("\1\2\3\xF8\x80\x08") + repeated("\1")),
          head(4).bytes + Packed(repeated("\x7E\x01")), head(5).bytes + Packed(repeated("\1\xF8\x80\x08"))}) {
        FlashFrameGrabber grabber;
        ASSERT_TRUE(grabber.Open(WriteShape(picture, SwfBits().Byte(0x41).Word(1).Byte(0).bytes)));
        const ImagePtr frame = grabber.RenderFrame(0);
        ASSERT_TRUE(frame);
        Gdiplus::Color left, right;
        frame->GetPixel(2, 4, &left);
        frame->GetPixel(5, 4, &right);
        EXPECT_EQ(left.GetValue(), 0xFF0000FF);
        EXPECT_EQ(right.GetValue(), 0xFFF88008);
    }
}

TEST_F(FlashMovie, OfAnotherKindIsRefusedWithAReason)
{
    FlashFrameGrabber grabber;
    // A fill of type 0 is a plain colour instead of a picture.
    EXPECT_FALSE(grabber.Open(WriteShape({}, SwfBits().Byte(0).Byte(255).Word(0).bytes)));
    EXPECT_TRUE(grabber.Fault().starts_with("This movie needs a Flash player."));
    EXPECT_TRUE(ReplaceWholeFile(Path("short.swf"), ReadWholeFile(WriteOurs())->substr(0, 200)));
    // The same grabber is used again, so each failure must also replace the reason of the one
    // before.
    for (const char* name : {"short.swf", "ours.wqz", "missing.swf"}) {
        EXPECT_FALSE(grabber.Open(Path(name)));
        EXPECT_EQ(grabber.Fault(), "Can't load movie");
        EXPECT_EQ(grabber.TotalFrames(), 0);
    }
}

TEST_F(FlashMovie, ACutThatIsCancelledOrEmptyLeavesTheOlderFile)
{
    const CString source = WriteOurs(), target = Path("cut.swf");
    EXPECT_TRUE(WriteTextToFile(target, "old"));
    const CString before = NamesIn(recorder.folder.path);
    // Stops the work halfway. The next range starts behind the 25 frames, so it has nothing to
    // write.
    EXPECT_FALSE(FlashFrameGrabber::WriteRange(source, 0, 9, target, [](double part) { return part < 0.5; }));
    EXPECT_FALSE(FlashFrameGrabber::WriteRange(source, 30, 40, target, Continue));
    EXPECT_EQ(ReadTextFile(target), "old");
    // Equal names mean that no unfinished file was left behind either.
    EXPECT_EQ(NamesIn(recorder.folder.path), before);
}

TEST_F(FlashMovie, WithADamagedByteIsShownOrRefused)
{
    // The 35 bytes are a table with one colour of 3 bytes and 4 x 8 indexes. The index 7 is
    // outside this table even before the damage.
    const CString picture = SwfBits().Byte(3).Word(4).Word(8).Byte(0).bytes + Packed(CString(35, '\7'));
    const CString whole = *ReadWholeFile(WriteShape(picture, SwfBits().Byte(0x41).Word(1).Byte(0).bytes));
    for (size_t place = 0; place < whole.size(); ++place) {
        CString damaged = whole;
        damaged[place] ^= '\xFF';
        EXPECT_TRUE(WriteFileAt(Path("shape.swf"), damaged.data(), damaged.size()));
        FlashFrameGrabber grabber;
        const bool isOpen = grabber.Open(Path("shape.swf"));
        // Either outcome is fine, but a movie must have frames exactly when it is open. Rendering
        // is tried even after a refusal and must merely return.
        EXPECT_EQ(isOpen, grabber.TotalFrames() > 0) << place;
        grabber.RenderFrame(0);
    }
}
