/*
 * Feeds pictures to the encoders and checks the written films by probing them and by reading them
 * back. A film goes through Start, one EncodeFrame or RepeatFrame for each picture, and Finish.
 * Its size, rate and codec come from a sample film in pushInputPath or from fields that are set
 * before Start. Start and EncodeFrame return 0 on success and a negative number on failure, while
 * Finish returns 1 for a written film and 0 if there was none. Numbered pictures show which ones
 * were lost, repeated or swapped.
 */
#include "media/mediaencoder.h"

#include <cstring>
#include <random>

#include "framework/file.h"
#include "spare/media/directencoder.h"
#include "media/mediareader.h"
#include "tests/media/mediatest.h"
#include "tests/media/numberedpictures.h"

namespace {

class Encoder : public MediaTest
{
protected:
    // Creates a sample like the programs do: one second of a film with the required size and rate.
    CString Sample(const char* options)
    {
        const CString film = folder.path + "\\film.mp4", sample = folder.path + "\\sample.mp4";
        EXPECT_EQ(0, RunFFmpeg("-f lavfi -i testsrc=s=160x32:d=3:r=25 -f lavfi -i sine=d=3 " + film));
        // Here -ss and -t follow the input and so apply to the output: FFmpeg encodes the first of
        // the three seconds again with the options of the test.
        EXPECT_EQ(0, RunFFmpeg("-i " + film + " -q:v 0 -ss 00:00:00.000 -t 00:00:01.000 " + options + " " +
                               sample));
        return sample;
    }
};

int Push(MediaEncoder& encoder, int number)
{
    // The picture is a temporary that lives until the call returns, so its pointer is only valid
    // during EncodeFrame. A row takes 160 * 4 bytes, as a pixel has four.
    return encoder.EncodeFrame({NumberedPicture(number).data(), 160, 32, 160 * 4});
}

} // namespace

TEST_F(Encoder, WritesOnePictureForEachPushedOne)
{
    const CString sample = Sample("-s 160x32 -r 30 -ar 44100 -ac 2");
    for (const char* name : {"Grüße & more.mp4", "a.avi", "a.wmv", "a.flv", "a.mkv"}) {
        SCOPED_TRACE(name);
        const CString film = folder.path + "\\" + name;
        // Start has to replace a file that is already there, and none of the old bytes may confuse
        // the reader below.
        ASSERT_TRUE(ReplaceWholeFile(film, "an older file"));
        MediaEncoder encoder;
        encoder.pushInputPath = sample;
        ASSERT_EQ(0, encoder.Start(film));
        std::vector<int> pushed, read;
        // The last two of each ten pictures repeat the one before them: for i = 18 and 19, number
        // 17 is pushed again. The film must contain them all the same, or it would get shorter.
        for (int i = 0; i < 80; ++i) {
            // If a picture doesn't change, callers pass it again.
            pushed.push_back(i % 10 < 8 ? i : i / 10 * 10 + 7);
            ASSERT_EQ(0, Push(encoder, pushed.back()));
        }
        ASSERT_EQ(1, encoder.Finish());

        // 80 pictures at 30 per second last 2.667 seconds. Rounding the quotient leaves room for
        // containers that store the duration coarsely.
        EXPECT_EQ(30, std::lround(80 / ProbeNumber(film, "", "format=duration")));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(film));
        ImagePtr bitmap;
        while (reader.GetFrameBitmap(0, bitmap) == 0 && bitmap) read.push_back(NumberIn(bitmap.get()));
        EXPECT_EQ(pushed, read);
    }
}

TEST_F(Encoder, FitsPicturesOfAnotherSize)
{
    const CString film = folder.path + "\\small.3gp";
    MediaEncoder encoder;
    // The film gets 352x288 from the sample, while Push delivers 160x32, so the encoder has to
    // scale each picture.
    encoder.pushInputPath = Sample("-s 352x288 -r 15 -an");
    ASSERT_EQ(0, encoder.Start(film));
    for (int i = 0; i < 20; ++i) ASSERT_EQ(0, Push(encoder, i));
    // Neither of the two rejected pictures may spoil the film: Finish still succeeds, and exactly
    // the 20 good pictures are counted.
    EXPECT_GT(0, encoder.EncodeFrame({})) << "no picture";
    EXPECT_GT(0, encoder.EncodeFrame({NumberedPicture(1).data(), 160, 32, 160 * 4, 5})) << "no such stream";
    EXPECT_EQ(1, encoder.Finish());
    EXPECT_EQ(352, ProbeNumber(film, "v", "stream=width"));
    EXPECT_EQ(20, ProbeNumber(film, "v", "stream=nb_read_frames"));
}

TEST_F(Encoder, ConvertsOnlyTheRowsThatHaveChanged)
{
    // The recording is one row higher than the film.
    constexpr int width = 30, height = 1024;
    MediaEncoder encoder;
    encoder.width = width;
    encoder.height = height;
    encoder.options = {"-pix_fmt", "yuv420p"};
    ASSERT_EQ(0, encoder.Start(folder.path + "\\film.mp4"));
    std::vector<uint32_t> pixels(width * height);
    std::minstd_rand random;
    for (uint32_t& pixel : pixels) pixel = random();
    // Convert makes a whole frame from the pixels. It gives the first former frame here, and in
    // each round the frame that the partial conversion has to match.
    const EncoderFrame picture{reinterpret_cast<const BYTE*>(pixels.data()), width, height, width * 4};
    FramePtr former = encoder.Convert(picture);
    for (int round = 0; round < 50; ++round) {
        RowBands changed(height + 1);
        // A round changes zero to three areas, so rounds 0, 4, 8 and so on check that nothing
        // changes without a band. Areas may overlap, touch the last row, be empty, or start at an
        // odd row, where two rows share one row of colour.
        for (int area = 0; area < round % 4; ++area) {
            const int top = int(random() % height), bottom = std::min(int(top + random() % 300), height);
            for (int at = top * width; at < bottom * width; ++at) pixels[at] = random();
            changed.AddRows(top, bottom);
        }
        FramePtr found = encoder.ConvertChanged(picture, changed, *former);
        const FramePtr wanted = encoder.Convert(picture);
        ASSERT_TRUE(found && wanted);
        // Plane 0 holds the brightness in full size, planes 1 and 2 the colours in half the width
        // and height. Rows are compared one by one, since the two frames may have different line
        // sizes and the padding after a row has no defined content.
        for (int plane = 0; plane < 3; ++plane)
            for (int row = 0; row < (plane ? height / 2 : height); ++row)
                ASSERT_EQ(0, std::memcmp(wanted->data[plane] + row * wanted->linesize[plane],
                                         found->data[plane] + row * found->linesize[plane],
                                         plane ? width / 2 : width))
                    << "round " << round << ", plane " << plane << ", row " << row;
        // The next round builds on this result and not on a fresh conversion, so a row that was
        // missed once would still be wrong later.
        former = std::move(found);
    }
}

TEST_F(Encoder, KeepsColoursWithAnyColourSpaceOfTheSample)
{
    const CString film = folder.path + "\\film.mp4";
    std::vector<BYTE> green;
    // The bytes of a pixel are blue, green, red and an unused one, so this is red 0x20, green 0xB0
    // and blue 0x30, as checked below.
    for (int i = 0; i < 160 * 32; ++i) green.insert(green.end(), {0x30, 0xB0, 0x20, 0});
    // The samples have no colour space, bt709, or the full range of values. The matrix and range
    // used for the pixels must agree with what the film says: encoded with bt601 and shown with
    // bt709, this green would drop from 176 to about 155, far outside the tolerance of 6.
    for (const char* meaning : {"", "-colorspace bt709", "-color_range pc -pix_fmt yuvj420p"}) {
        SCOPED_TRACE(meaning);
        MediaEncoder encoder;
        encoder.pushInputPath = Sample(Format("-s 160x32 -r 30 -an %s", meaning).c_str());
        ASSERT_EQ(0, encoder.Start(film));
        for (int i = 0; i < 5; ++i) ASSERT_EQ(0, encoder.EncodeFrame({green.data(), 160, 32, 160 * 4}));
        ASSERT_EQ(1, encoder.Finish());
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(film));
        const ImagePtr bitmap = reader.GetFrameAtTime(0, 0);
        ASSERT_TRUE(bitmap);
        Gdiplus::Color color;
        bitmap->GetPixel(80, 16, &color);
        EXPECT_NEAR(0x20, color.GetR(), 6);
        EXPECT_NEAR(0xB0, color.GetG(), 6);
        EXPECT_NEAR(0x30, color.GetB(), 6);
    }
}

TEST_F(Encoder, TakesEncoderAndBitRateFromItsCaller)
{
    // The noise has 400 rows for pictures of 240, because each picture starts 641 pixels after the
    // one before, which is two rows and one pixel. The last starts at 74 * 641 = 47434 and ends at
    // 124234, still within the 128000 pixels.
    std::vector<uint32_t> noise(320 * 400);
    // Blocks of 4x4 pixels share a colour. A row has 80 blocks, fewer than 977, so each block gets
    // its own number, which the multiplication then scatters, wrapping around at 32 bits.
    for (size_t i = 0; i < noise.size(); ++i)
        noise[i] = uint32_t(i / 320 / 4 * 977 + i % 320 / 4) * 2654435761u >> 4;
    const auto write = [&](const char* name, const char* codec, const char* bitRate) {
        const CString film = folder.path + "\\" + name;
        MediaEncoder encoder;
        encoder.width = 320;
        encoder.height = 240;
        encoder.frameRate = 29.97f;
        encoder.options = {"-c:v", codec, "-b:v", bitRate, "-maxrate", bitRate, "-bufsize", bitRate};
        EXPECT_EQ(0, encoder.Start(film)) << encoder.Message();
        // RepeatFrame needs a picture from an earlier EncodeFrame. The failure must leave the film
        // usable, as the count of pictures below shows.
        EXPECT_GT(0, encoder.RepeatFrame()) << "there is none yet";
        for (int i = 0; i < 75; ++i) {
            EXPECT_EQ(0, encoder.EncodeFrame({reinterpret_cast<BYTE*>(&noise[i * 641]), 320, 240, 320 * 4}));
            // Each of the 75 pictures is written twice, which makes the 150 that are counted
            // below.
            EXPECT_EQ(0, encoder.RepeatFrame());
        }
        EXPECT_EQ(1, encoder.Finish());
        EXPECT_EQ(codec, ProbeText(film, "v", "stream=codec_name"));
        EXPECT_EQ(150, ProbeNumber(film, "v", "stream=nb_read_frames"));
        // The probe returns bits per second, and the callers compare kilobits.
        return ProbeNumber(film, "", "format=bit_rate") / 1000;
    };
    EXPECT_NEAR(2000, write("a.wmv", "wmv2", "2000k"), 600);
    // The requested rates differ by a factor of four, but only a factor of two is demanded, as a
    // short film doesn't hit its rate exactly.
    EXPECT_GT(write("b.mp4", "mpeg4", "1200k"), 2 * write("a.mp4", "mpeg4", "300k"));
    // 29.97f is not exactly the television rate, so the encoder has to turn it into the fraction
    // 30000/1001.
    EXPECT_EQ("30000/1001", ProbeText(folder.path + "\\a.mp4", "v", "stream=r_frame_rate"));
}

TEST_F(Encoder, KeepsColoursInPlayers)
{
    const std::vector<uint32_t> green(16 * 16, 0x00C000);
    // The WMV films report no matrix, so a player has to guess one from the size: bt709 for
    // 1280x720 and bt601 for 640x480. The last column is the matrix with which FFmpeg then plays
    // the part of such a player.
    for (const auto& [name, width, height, tag, playersMatrix] :
         {std::tuple{"hd.mp4", 1280, 720, "bt709", "auto"},
          {"sd.mp4", 640, 480, "smpte170m", "auto"},
          {"hd.wmv", 1280, 720, "unknown", "bt709"},
          {"sd.wmv", 640, 480, "unknown", "bt601"}}) {
        SCOPED_TRACE(name);
        const CString film = folder.path + "\\" + name;
        MediaEncoder encoder;
        encoder.width = width;
        encoder.height = height;
        // The 16x16 picture has to fill the whole film, so that the corner and the pixel that are
        // checked below both show its colour.
        encoder.stretches = true;
        ASSERT_EQ(0, encoder.Start(film));
        ASSERT_EQ(0, encoder.EncodeFrame({reinterpret_cast<const BYTE*>(green.data()), 16, 16, 16 * 4}));
        ASSERT_EQ(1, encoder.Finish());
        EXPECT_EQ(tag, ProbeText(film, "v", "stream=color_space"));
        const CString shown =
            ReadWholeFile(
                Make(
                    Format("-i %s -vf crop=16:16,scale=in_color_matrix=%s:flags=accurate_rnd+full_chroma_int "
                           "-pix_fmt rgb24 -f rawvideo",
                           film.c_str(), playersMatrix),
                    "shown.raw"))
                .value_or("---");
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(film));
        Gdiplus::Color ours;
        reader.GetFrameAtTime(0, 0)->GetPixel(80, 16, &ours);
        // The first three bytes are the red, green and blue of the top left pixel. If the file
        // can't be read, the three dashes keep these indices valid, and the comparison fails
        // instead.
        for (const Gdiplus::Color color : {Gdiplus::Color(shown[0], shown[1], shown[2]), ours}) {
            EXPECT_NEAR(0, color.GetR(), 3);
            EXPECT_NEAR(0xC0, color.GetG(), 3);
            EXPECT_NEAR(0, color.GetB(), 3);
        }
    }
}

TEST_F(Encoder, LeavesAnUnfinishedFilmOnlyWhenItWritesInPlace)
{
    // The round that leaves no film comes first, since a file left by the other round would still
    // be found under the same name.
    for (const bool inPlace : {false, true}) {
        const CString film = folder.path + "\\film.mkv";
        {
            // The encoder goes out of scope without Finish, as if the program gave up in the
            // middle of a film.
            MediaEncoder encoder;
            encoder.width = 160;
            encoder.height = 32;
            encoder.inPlace = inPlace;
            ASSERT_EQ(0, encoder.Start(film));
            ASSERT_EQ(0, Push(encoder, 1));
        }
        EXPECT_EQ(inPlace, ReadWholeFile(film).has_value());
    }
}

TEST_F(Encoder, ReportsFailures)
{
    const CString film = folder.path + "\\film.mp4";
    MediaEncoder encoder;
    EXPECT_GT(0, Push(encoder, 1)) << "not started";
    encoder.pushInputPath = folder.path + "\\missing.mp4";
    EXPECT_GT(0, encoder.Start(film));
    EXPECT_GT(0, Push(encoder, 1));
    // After a failed Start there is nothing to finish, which is 0 and not an error. The same
    // encoder can then be started again.
    EXPECT_EQ(0, encoder.Finish());

    encoder.pushInputPath = Sample("-s 160x32 -r 30 -an");
    EXPECT_GT(0, encoder.Start(folder.path + "\\no folder\\film.mp4"));
    EXPECT_EQ(0, encoder.Finish());
}

TEST_F(Encoder, WritesRawVideoStreams)
{
    const CString film = folder.path + "\\clip.mpg";
    DirectEncoder encoder;
    const std::vector<BYTE> picture = NumberedPicture(600);
    EXPECT_GT(0, encoder.EncodeVideoFrame({picture.data(), 160, 32, 160 * 4})) << "not open";
    // A missing folder and a size of 0 must both make the opening fail and leave the encoder
    // closed, so that closing it fails too.
    EXPECT_GT(0, encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, {25, 720, 480, 4000000},
                                          folder.path + "\\no\\a.mpg"));
    EXPECT_GT(0, encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, {25, 0, 0, 4000000}, film));
    EXPECT_GT(0, encoder.CloseVideoEncoder());
    ASSERT_EQ(0, encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, {25, 720, 480, 4000000}, film));
    for (int i = 0; i < 12; ++i) ASSERT_EQ(0, encoder.EncodeVideoFrame({picture.data(), 160, 32, 160 * 4}));
    ASSERT_EQ(0, encoder.CloseVideoEncoder());
    // An MPEG-1 stream ends with the code 00 00 01 B7. The length of 4 is needed because the text
    // would otherwise end at its first zero.
    EXPECT_TRUE(ReadWholeFile(film).value_or("").ends_with(CString("\0\0\1\xb7", 4)));
    EXPECT_EQ("mpeg1video", ProbeText(film, "v", "stream=codec_name"));
    EXPECT_EQ(720, ProbeNumber(film, "v", "stream=width"));
    EXPECT_EQ(12, ProbeNumber(film, "v", "stream=nb_read_frames"));

    ASSERT_EQ(0, encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, {29.97f, 160, 32, 4000000}, film));
    ASSERT_EQ(0, encoder.EncodeVideoFrame({picture.data(), 160, 32, 160 * 4}));
    ASSERT_EQ(0, encoder.CloseVideoEncoder());
    EXPECT_EQ("30000/1001", ProbeText(film, "v", "stream=r_frame_rate"));
    // The handle shares the file for reading only, so Windows refuses to open it for writing until
    // the end of the test.
    const CHandle held = OpenFileHandle(film, GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    EXPECT_GT(0, encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, {25, 160, 32, 4000000}, film));
}

// Films of these two sizes use different colour matrices, but pixels have none.
TEST_F(Encoder, ScaledPixelsKeepTheirColours)
{
    constexpr uint32_t color = 0xC91E1E;
    const std::vector<uint32_t> large(1280 * 720, color);
    FrameScaler scaler;
    FramePool pool;
    const FramePtr small = pool.Take(320, 180, AV_PIX_FMT_BGR0);
    // On success the scaler may return a positive number. The minimum turns it into 0 and leaves
    // negative errors as they are.
    ASSERT_EQ(0,
              std::min(0, ScaleFrameToBuffer({reinterpret_cast<const BYTE*>(large.data()), 1280, 720, 5120},
                                             scaler, *small)));
    // Row 90 and column 160 are the middle of 320x180, far from the edges.
    const uint8_t* const middle = small->data[0] + 90 * small->linesize[0] + 160 * 4;
    // The bytes in memory are blue, green, red, so a shift of 16 belongs to byte 2, which must be
    // near 0xC9.
    for (const int shift : {0, 8, 16}) EXPECT_NEAR(color >> shift & 255, middle[shift / 8], 2) << shift;
}
