/*
 * Checks that the conversion engine turns text subtitles from one format into another and draws
 * picture subtitles into a film. WritePictureSubtitles creates a file with one known red square
 * directly through FFmpeg's libraries, and ColourAt reads a pixel of the finished film to tell
 * whether the square is visible at a time. Both tests convert twice, and the second conversion
 * reads the result of the first.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "framework/file.h"
#include "media/engine/conversionengine.h"
#include "media/engine/ffmpeg.h"
#include "tests/media/films.h"
#include "tests/support/media.h"

namespace {

// The encoder, the stream and the packet all use this unit, so 500 is half a second in each of
// them.
constexpr AVRational milliseconds{1, 1000};

// Writes a subtitle that consists of a red square at (20, 30) and is visible from 0.5 to 1 second.
void WritePictureSubtitles(const CString& path)
{
    const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_DVD_SUBTITLE);
    const CodecContextPtr encoder(avcodec_alloc_context3(codec));
    encoder->width = 320;
    encoder->height = 240;
    encoder->time_base = milliseconds;
    ASSERT_EQ(0, avcodec_open2(encoder.get(), codec, nullptr));

    // Colour 0 is fully transparent and colour 1 is opaque red, with alpha in the highest byte.
    // The square consists of ones only, one byte per pixel.
    uint32_t palette[256] = {0, 0xffff0000};
    std::vector<uint8_t> square(64 * 64, 1), buffer(1 << 16);
    AVSubtitleRect rectangle{.x = 20, .y = 30, .w = 64, .h = 64, .nb_colors = 4};
    rectangle.type = SUBTITLE_BITMAP;
    rectangle.data[0] = square.data();
    rectangle.data[1] = reinterpret_cast<uint8_t*>(palette);
    rectangle.linesize[0] = 64;
    // FFmpeg expects an array of pointers to rectangles. Everything here belongs to this function,
    // so the subtitle must not be given to avsubtitle_free.
    AVSubtitleRect* rectangles = &rectangle;
    // The start is in microseconds, but the end is in milliseconds after the start: 500000 and 500
    // mean 0.5 to 1 second.
    AVSubtitle subtitle{.end_display_time = 500, .num_rects = 1, .rects = &rectangles, .pts = 500000};
    const int size = avcodec_encode_subtitle(encoder.get(), buffer.data(), int(buffer.size()), &subtitle);
    ASSERT_GT(size, 0);

    AVFormatContext* file = nullptr;
    ASSERT_EQ(0, avformat_alloc_output_context2(&file, nullptr, nullptr, path.c_str()));
    // From here on the context is released even if one of the assertions below leaves the
    // function.
    const OutputContextPtr owner(file);
    AVStream* stream = avformat_new_stream(file, nullptr);
    stream->time_base = milliseconds;
    // This has to follow the opening of the encoder, which prepares the extra data that the stream
    // needs too.
    avcodec_parameters_from_context(stream->codecpar, encoder.get());
    ASSERT_EQ(0, avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE));
    ASSERT_LE(0, avformat_write_header(file, nullptr));
    const PacketPtr packet = NewPacket();
    ASSERT_EQ(0, av_new_packet(packet.get(), size));
    std::copy_n(buffer.data(), size, packet->data);
    packet->pts = packet->dts = packet->duration = 500;
    EXPECT_EQ(0, av_write_frame(file, packet.get()));
    EXPECT_EQ(0, av_write_trailer(file));
    // The trailer is still written through this handle, so it can only be closed afterwards.
    avio_closep(&file->pb);
}

// Returns the colour of a pixel at this time, for example "ff0000" for red. The lowest bits are removed,
// because encoding changes them.
CString ColourAt(const CString& film, const char* seconds, const CString& folder)
{
    const CString raw = folder + "\\pixel.raw";
    // The cut-out lies inside the square, which covers 20 to 83 across and 30 to 93 down.
    EXPECT_EQ(0, RunFFmpeg("-ss " + CString(seconds) + " -i " + film +
                           " -frames:v 1 -vf crop=2:2:40:50,format=rgb24 -f rawvideo " + raw));
    CString colour;
    // Each channel becomes one digit, which is 1 above 127, so red is "100" and blue is "001". If
    // the file can't be read, the result is empty and equals neither of them.
    for (const unsigned char part : ReadWholeFile(raw).value_or("").substr(0, 3))
        colour += part > 127 ? "1" : "0";
    return colour;
}

TEST(Subtitles, AreConverted)
{
    const Films films;
    const CString folder = films.folder.path, text = folder + "\\text.srt", film = folder + "\\film.mkv";
    const CString content = "1\n00:00:00,500 --> 00:00:01,500\nGrüße\n";
    ASSERT_TRUE(ReplaceWholeFile(text, content));
    ConversionEngine engine;
    ASSERT_EQ(0, engine.Main({"-i", films.film, "-i", text, "-an", film})) << engine.Message();
    EXPECT_EQ("ass", ProbeText(film, "s", "stream=codec_name"));
    ASSERT_EQ(0, engine.Main({"-y", "-i", film, text})) << engine.Message();
    CString written = ReadWholeFile(text).value_or("");
    // Line ends may be written as two characters. Only the beginning is compared, so additional
    // empty lines at the end don't matter.
    std::erase(written, '\r');
    EXPECT_EQ(content, written.substr(0, content.size()));
    EXPECT_GT(0, engine.Main({"-i", text, "-scodec", "dvbsub", folder + "\\text.ts"}))
        << "texts are no pictures";
}

TEST(Subtitles, AreDrawnIntoTheFilm)
{
    const Films films;
    const CString folder = films.folder.path, pictures = folder + "\\pictures.mkv";
    const CString both = folder + "\\both.mkv", film = folder + "\\drawn.mp4";
    WritePictureSubtitles(pictures);
    ConversionEngine engine;
    ASSERT_EQ(0, engine.Main({"-f", "lavfi", "-i", "color=blue:s=320x240:d=2", "-i", pictures, "-scodec",
                              "copy", "-map", "0", "-map", "1", both}))
        << engine.Message();
    ASSERT_EQ(0, engine.Main({"-i", both, "-filter_complex", "[0:v][0:s]overlay", film})) << engine.Message();
    // The three times lie before, within and after the half second in which the square is shown on
    // the blue film.
    EXPECT_EQ("001", ColourAt(film, "0.2", folder));
    EXPECT_EQ("100", ColourAt(film, "0.7", folder));
    EXPECT_EQ("001", ColourAt(film, "1.3", folder));
}

} // namespace
