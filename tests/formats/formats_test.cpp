// Checks our files with FFmpeg and GDI+, and reads their files with our code.
#include <gtest/gtest.h>
#include <zlib.h>

#include <random>

#include "common/drawing/imagefiles.h"
#include "spare/formats/avi.h"
#include "spare/formats/gifencoder.h"
#include "formats/swf.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "recfile/overlays/recordingoverlays.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

// Draws a number that FrameNumber reads back, so a test can tell the frames apart after
// compression. All pixels are made opaque.
ImagePtr Numbered(int number, int width = 320)
{
    PixelPicture picture{width, 240, TestClipPicture(number, width, 240)};
    for (uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
    return ToImage(picture);
}

// Lists the codes of the tags from position up to the end tag 0. A tag starts with 16 bits, the
// code above a six-bit length: 579 is code 9 with 3 bytes. Length 63 means that the real one
// follows in 32 bits. If the reader fails, the list is empty.
std::vector<int> TagsOf(std::string_view movie, size_t position)
{
    const MemorySource source(movie);
    ByteReader reader(source, position);
    std::vector<int> codes;
    do {
        const int tag = reader.Get<uint16_t>();
        reader.Bytes((tag & 63) == 63 ? reader.Get<int32_t>() : tag & 63);
        codes.push_back(tag >> 6);
    } while (codes.back() != 0);
    return reader.Failed() ? std::vector<int>() : codes;
}

TEST(Swf, StoresEachPictureOnceAndShowsEveryFrame)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a.swf";
    SwfExporter exporter;
    ASSERT_TRUE(exporter.Open(path, 320, 240, 0x102030, 12));
    EXPECT_FALSE(exporter.AddJpegFrame("no picture", 320, 240));
    for (const int number : {5, 5, 9})
        ASSERT_TRUE(exporter.AddJpegFrame(EncodeImageAs(*Numbered(number), "image/jpeg"), 320, 240));
    ASSERT_TRUE(exporter.Close());
    EXPECT_EQ((std::vector{5, 9}), FrameNumbers(path));
    const CString movie = ReadWholeFile(path).value();
    // The header takes 20 bytes here: 8, then 8 for the size in twips (5 + 4 * 14 bits), then 4
    // for rate and count. The first picture has one definition (21) but two shown frames (1, 1);
    // 28 removes it before the next one.
    EXPECT_EQ((std::vector{9, 21, 2, 26, 1, 1, 28, 21, 2, 26, 12, 1, 0}), TagsOf(movie, 20));

    CString packed(compressBound(movie.size()), '\0');
    uLongf size = packed.size();
    compress((Bytef*)packed.data(), &size, (const Bytef*)movie.data() + 8, movie.size() - 8);
    // A compressed movie keeps its first 8 bytes plain, with the length of the unpacked movie, so
    // both forms must give the same header.
    for (const CString& form : {movie, "C" + movie.substr(1, 7) + packed.substr(0, size)}) {
        EXPECT_TRUE(ReplaceWholeFile(path, form));
        const SwfHeader header = ReadSwfHeader(path);
        EXPECT_EQ(
            std::tuple(movie.size(), 320, 240, 12.0, 3),
            std::tuple(header.length, header.width, header.height, header.frameRate, header.frameCount));
    }
    const CString other = folder.path + "\\a.jpg";
    ASSERT_TRUE(SaveImageAs(*Numbered(5), "image/jpg", other));
    EXPECT_EQ("", ReadSwfHeader(other).signature);

    // 2 seconds at 7.5 frames per second make 15 frames.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc=s=176x144:r=7.5:d=2 \"" + path + "\""));
    const SwfHeader theirs = ReadSwfHeader(path);
    EXPECT_EQ(std::tuple(176, 144, 7.5, 15),
              std::tuple(theirs.width, theirs.height, theirs.frameRate, theirs.frameCount));
}

TEST(Gif, KeepsUpTo256ColoursExactlyAndTheFilmsLength)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a.gif", raw = folder.path + "\\a.raw";
    // With noise, the encoder's code table becomes full many times.
    std::minstd_rand random;
    PixelPicture noise{320, 240}, smooth = noise;
    for (int i = 0; i < 320 * 240; ++i) {
        // The factor is odd, so the 256 possible values differ in their lowest byte. That makes at
        // most 256 colours, which a GIF table can hold.
        noise.pixels.push_back(0xFF000000 | random() % 256 * 0x9E3779);
        // 255 reds times 240 greens make 61200 colours, so this picture has to be reduced and is
        // compared with a tolerance.
        smooth.pixels.push_back(0xFF000000 | i % 320 * 255 / 320 << 16 | i / 320 << 8 | 99);
    }
    GifEncoder encoder;
    ASSERT_TRUE(encoder.Open(path, 320, 240));
    ASSERT_TRUE(encoder.AddFrame(*ToImage(noise), 333) && encoder.AddFrame(*Numbered(7), 333) &&
                encoder.AddFrame(*ToImage(smooth), 334) && encoder.Close());
    // GIF counts in hundredths of a second. The ends at 333, 666 and 1000 ms are rounded to 33, 67
    // and 100, so no error adds up.
    EXPECT_EQ("duration=33\nduration=34\nduration=33\n", Probe(path, "packet=duration"));
    EXPECT_TRUE(noise == ToPixelPicture(LoadImageFromFile(path).get()));

    // With passthrough, FFmpeg neither repeats nor drops frames to even out the rate.
    ASSERT_EQ(0,
              RunFFmpeg("-i \"" + path + "\" -vsync passthrough -f rawvideo -pix_fmt bgra \"" + raw + "\""));
    const CString frames = ReadWholeFile(raw).value();
    const size_t frameBytes = 320 * 240 * 4;
    ASSERT_EQ(3 * frameBytes, frames.size());
    EXPECT_EQ(0, memcmp(frames.data(), noise.pixels.data(), frameBytes));
    EXPECT_EQ(7, FrameNumber(reinterpret_cast<const uint32_t*>(&frames[frameBytes]), 320, 240));
    for (size_t i = 0; i < frameBytes; ++i)
        ASSERT_NEAR(reinterpret_cast<uint8_t*>(smooth.pixels.data())[i], uint8_t(frames[2 * frameBytes + i]),
                    16);
}

TEST(Avi, IsWrittenAndReadFrameByFrame)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a.avi";
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    AviWriter writer;
    ASSERT_TRUE(writer.Open(path, 125));
    for (const int number : {3, 3, 8, 1}) ASSERT_TRUE(writer.AddFrame(*Numbered(number)));
    ASSERT_TRUE(writer.Close());
    EXPECT_EQ("mjpeg", ProbeText(path, "v", "stream=codec_name"));
    EXPECT_EQ((std::vector{3, 3, 8, 1}), FrameNumbers(path));
    EXPECT_EQ(500, GetAviDuration(path));

    AviFile file;
    ASSERT_TRUE(file.Open(path));
    EXPECT_EQ(4, file.video.frameCount);
    // Out of order, so each frame must be found by itself; index 4 is past the end.
    for (const auto& [frame, number] : {std::pair{3, 1}, {1, 3}, {2, 8}, {4, -1}})
        EXPECT_EQ(number, FrameNumber(file.GetFrame(frame).get()));
    // Open succeeds even in a missing folder; the failure has to show in AddFrame or Close.
    ASSERT_TRUE(writer.Open(folder.path + "\\missing\\a.avi", 40));
    EXPECT_FALSE(writer.AddFrame(*Numbered(1)) && writer.Close());
}

} // namespace
