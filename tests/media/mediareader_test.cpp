/*
 * Checks that MediaReader delivers the right picture for a position, in the right colours,
 * upright, without combs and in time with the sound. Most films have numbered pictures at 30 per
 * second, so a test can read from a bitmap which one it got. GetFrameBitmap goes on from the
 * current position, SeekTo sets that position, and GetFrameAtTime does both for a stream and a
 * time in milliseconds. Two tests use DecoderSlot alone with times of their own, because it
 * decides which readers keep their decoders.
 */
#include "media/mediareader.h"

#include <cmath>
#include <deque>
#include <random>

#include "framework/file.h"
#include "media/engine/input/framerepair.h"
#include "media/mediaprobes.h"
#include "tests/media/mediatest.h"
#include "tests/media/numberedpictures.h"
#include "tests/support/camcorderfilm.h"
#include "tests/support/mirroredfilm.h"

namespace {

// Moves the reader one picture ahead. Errors and the end of the film come back as negative
// numbers, which can't be mistaken for the number of a picture; -1 is the end.
int NextNumber(MediaReader& reader, int stream = 0)
{
    ImagePtr bitmap;
    const int result = reader.GetFrameBitmap(stream, bitmap);
    return result < 0 ? result : NumberIn(bitmap.get());
}

// One film for the tests of exact reading. The options are appended to the FFmpeg command, and the
// name selects the container by its extension.
struct Clip
{
    const char* name;
    const char* options;
    int missing = 0; // number of pictures that are missing after number 9, which is shown longer
};

class Pictures : public MediaTest, public testing::WithParamInterface<Clip>
{
};
using PixelFormats = MediaTest;
using ManyReaders = MediaTest;
using Film = MediaTest;

} // namespace

TEST_P(Pictures, AreReadExactlyInAnyOrder)
{
    constexpr int count = 100;
    const CString path =
        Make(numberedFilm + Format("-frames:v %d ", count - GetParam().missing) + GetParam().options,
             GetParam().name);
    // In a film with a gap, the picture before it stays visible. With 10 missing, numbers 10 to 19
    // all become 9, and 20 is itself again.
    const auto shownAt = [](int number) {
        return number >= 10 && number < 10 + GetParam().missing ? 9 : number;
    };
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(path));
    std::vector<int> expected, read;
    for (int i = 0; i < count; ++i)
        if (shownAt(i) == i) expected.push_back(i);
    // The limit stops a reader that never reports the end: it leaves the loop with 101 entries,
    // and the comparison fails.
    for (int number; (number = NextNumber(reader)) != -1 && read.size() <= count;) read.push_back(number);
    EXPECT_EQ(expected, read);

    // The order mixes steps back by one, long jumps, the last picture twice, and a return to the
    // start. A long run backwards follows, for which a decoder has to begin again at earlier key
    // frames.
    std::vector<int> asked{0, 50, 49, 48, 51, 99, 98, 1, 0, 31, 30, 29, 70, 15, 14, 9, 20, 99, 2};
    for (int i = 75; i > 40; --i) asked.push_back(i);
    expected.clear();
    read.clear();
    for (int i : asked) {
        // Picture 31 starts at 1033.33 ms but is asked for at 1033, slightly too early. The reader
        // must still return 31 and not 30.
        reader.SeekTo(i * 1000 / 30); // callers round down to whole milliseconds
        read.push_back(NextNumber(reader));
        expected.push_back(shownAt(i));
    }
    EXPECT_EQ(expected, read) << "at random and backwards";
    // If a clip ends here, the next picture must not be visible.
    for (int i = 0; i < 99; ++i) {
        // This is the other side of that border: at 1032 ms, picture 30 must still be shown. A
        // tolerance in the reader therefore has to stay below about one millisecond.
        reader.SeekTo((i + 1) * 1000 / 30 - 1);
        EXPECT_EQ(shownAt(i), NextNumber(reader)) << "in the last whole millisecond";
    }
    reader.SeekTo(1000);
    for (int i = 30; i < 50; ++i) ASSERT_EQ(i, NextNumber(reader)) << "on from a seek";
    reader.SeekTo(1e9);
    EXPECT_EQ(99, NextNumber(reader)) << "a time after the end means the last picture";
    // A seek behind the end leaves the last picture to be read once, and then the film is over. A
    // negative time means the first picture.
    EXPECT_EQ(-1, NextNumber(reader));
    reader.SeekTo(-5);
    EXPECT_EQ(0, NextNumber(reader));
}

INSTANTIATE_TEST_SUITE_P(
    Reader, Pictures,
    testing::Values(
        Clip{"b-frames.mp4", "-c:v libx264 -bf 3 -g 24"}, Clip{"one-key.mp4", "-c:v libx264 -g 1000"},
        Clip{"open-groups.mkv", "-c:v libx264 -bf 3 -g 12 -x264-params open-gop=1"},
        Clip{"late.mkv", "-c:v libx264 -g 24 -output_ts_offset 1.4"},
        Clip{"late.ts", "-c:v libx264 -bf 2 -g 24 -muxdelay 0.5"},
        Clip{"uneven.mp4", "-vf select='not(between(n\\,10\\,19))' -vsync vfr -c:v libx264", 10},
        Clip{"4-2-2.mp4", "-c:v libx264 -pix_fmt yuv422p"},
        Clip{"10 bits.mp4", "-c:v libx264 -pix_fmt yuv420p10"},
        Clip{"rgb & %d.avi", "-c:v rawvideo -pix_fmt bgr24"}, Clip{"planar rgb.mkv", "-c:v libx264rgb -g 24"},
        Clip{"b-frames.avi", "-c:v libx264 -bf 2 -g 24"}, Clip{"mpeg4.avi", "-c:v mpeg4 -bf 2 -q:v 2 -g 24"},
        Clip{"mpeg2.mpg", "-vf noise=alls=15:allf=t -c:v mpeg2video -bf 2 -q:v 2 -g 15"},
        Clip{"last-key.mpg", "-vf noise=alls=15:allf=t -c:v mpeg2video -q:v 2 -g 11"},
        Clip{"Grüße 你好.flv", "-c:v flv1 -q:v 2 -g 24"}, Clip{"old.wmv", "-c:v wmv2 -q:v 2 -g 24"},
        Clip{"still.mov", "-c:v png"}, Clip{"raw.h264", "-c:v libx264 -g 24 -bf 2"}),
    NameOfClip<Clip>);

TEST_F(PixelFormats, AllKeepTheirColours)
{
    const auto pathOf = [&](const char* format) { return folder.path + "\\" + format + ".nut"; };
    // The formats differ in depth, byte order, planes, the share of colour samples and the
    // presence of alpha, and each may take its own way to the screen.
    const char* const formats[] = {
        "yuv420p",  "yuv410p",     "yuv411p",     "yuv422p",     "yuv440p",  "yuv444p", "yuvj420p",
        "yuva420p", "yuv420p10le", "yuv422p12le", "yuv444p16be", "nv12",     "nv21",    "yuyv422",
        "uyvy422",  "rgb24",       "bgr24",       "rgba",        "argb",     "bgra",    "0rgb",
        "bgr0",     "rgb565le",    "rgb555le",    "rgb48le",     "rgba64be", "gbrp",    "gbrp10le",
        "gbrap",    "xyz12le",     "gray",        "gray10le",    "gray16be", "ya8",     "monob"};
    // The picture is red at the top and blue at the bottom, and has an odd size.
    CString arguments =
        "-f lavfi -i "
        "\"color=c=0xC02020:s=102x52,format=rgb24,crop=101:51,drawbox=y=26:h=25:c=0x2030C0:t=fill\"";
    // One run of FFmpeg writes all the films, as each format adds an output with its own options.
    // This is much faster than a run for each.
    for (const char* format : formats)
        arguments += Format(" -frames:v 1 -c:v rawvideo -pix_fmt %s ", format) + pathOf(format);
    ASSERT_EQ(0, RunFFmpeg(arguments));
    for (const char* format : formats) {
        SCOPED_TRACE(format);
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(pathOf(format)));
        const ImagePtr bitmap = reader.GetFrameAtTime(0, 0);
        ASSERT_TRUE(bitmap);
        // Formats with fewer colour samples than pixels have to round their planes up here. The
        // odd row and column must not get lost.
        EXPECT_EQ(101u, bitmap->GetWidth());
        EXPECT_EQ(51u, bitmap->GetHeight());
        // These formats can't hold red and blue, so only the size of their pictures is checked.
        const bool isGrey =
            CString(format).starts_with("gray") || !strcmp(format, "ya8") || !strcmp(format, "monob");
        if (isGrey) continue;
        Gdiplus::Color above, below;
        // The colour changes at row 26, so rows 10 and 40 are well inside the two halves, where
        // blurred edges don't matter.
        bitmap->GetPixel(90, 10, &above);
        bitmap->GetPixel(90, 40, &below);
        EXPECT_NEAR(0xC0, above.GetR(), 40);
        EXPECT_NEAR(0x20, above.GetB(), 40);
        EXPECT_NEAR(0x20, below.GetR(), 40);
        EXPECT_NEAR(0xC0, below.GetB(), 40);
        EXPECT_EQ(255, below.GetA());
    }
}

// In a film with HLG, white paper has three quarters of the signal. Without a conversion it would be grey.
TEST_F(PixelFormats, HdrFilmsGetTheColoursOfAScreen)
{
    const CString film = folder.path + "\\hdr.mp4";
    // Brightness 721 of 10 bits is (721 - 64) / 876 = 0.75 of the range, and 512 means no colour.
    // The third format has only 8 bits but is marked as HLG all the same, so the conversion can't
    // depend on the depth.
    for (const CString format : {"yuv420p10le", "yuv422p10le", "yuv420p"}) {
        SCOPED_TRACE(format);
        ASSERT_EQ(0, RunFFmpeg("-f lavfi -i \"color=s=102x52:r=10:d=0.5,format=yuv420p10le,"
                               "geq=lum=721:cb=512:cr=512\" -c:v libx264 -color_trc arib-std-b67 "
                               "-color_primaries bt2020 -colorspace bt2020nc -y -pix_fmt " +
                               format + " " + film));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(film));
        const ImagePtr bitmap = reader.GetFrameAtTime(0, 0);
        ASSERT_TRUE(bitmap);
        Gdiplus::Color shown;
        bitmap->GetPixel(50, 25, &shown);
        // Three quarters of 255 would be 191. The curve for the screen lifts the paper to about
        // 228, equally in all three colours.
        EXPECT_NEAR(228, shown.GetR(), 4);
        EXPECT_NEAR(228, shown.GetG(), 4);
        EXPECT_NEAR(228, shown.GetB(), 4);
    }
}

// The fourth byte of each pixel isn't used, and is 0.
TEST_F(PixelFormats, UncompressedFilmsAreOpaque)
{
    const CString film = folder.path + "\\screen.avi";
    ASSERT_EQ(0,
              RunFFmpeg("-f lavfi -i color=c=0x30A060:s=64x48:r=10:d=0.5,format=rgba,colorchannelmixer=aa=0 "
                        "-c:v rawvideo -pix_fmt bgra " +
                        film));
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(film));
    const ImagePtr bitmap = reader.GetFrameAtTime(0, 200);
    ASSERT_TRUE(bitmap);
    Gdiplus::Color shown;
    bitmap->GetPixel(30, 20, &shown);
    // If the fourth byte were taken for alpha, the whole picture would be transparent.
    EXPECT_EQ(255, shown.GetA());
    EXPECT_NEAR(0xA0, shown.GetG(), 3);
}

// As when somebody shares a window of another size.
TEST_F(PixelFormats, PicturesOfAnotherShapeGetBars)
{
    const CString part = folder.path + "\\part.h264", film = folder.path + "\\film.h264";
    std::string both;
    for (const char* size : {"320x180", "240x240"}) {
        ASSERT_EQ(0,
                  RunFFmpeg(Format("-y -f lavfi -i color=c=white:s=%s:r=10:d=1 -c:v libx264 ", size) + part));
        // Raw H.264 streams have no header for the whole file, so two of them can be joined byte
        // by byte, and the size changes in the middle.
        both += ReadWholeFile(part).value_or("");
    }
    ASSERT_TRUE(ReplaceWholeFile(film, both));
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(film));
    // The film starts with one second of 320x180, so this time lies in the square part, but the
    // bitmap must keep the shape of the first.
    const ImagePtr bitmap = reader.GetFrameAtTime(0, 1500);
    ASSERT_TRUE(bitmap);
    const int width = int(bitmap->GetWidth()), height = int(bitmap->GetHeight());
    EXPECT_NEAR(320 / 180.0, double(width) / height, 0.02);
    // In 320x180, the square is scaled to 180x180 and covers columns 70 to 250. Columns 32 and 288
    // are then in the black bars, and 160 is in the white picture.
    for (const auto& [x, expected] : {std::pair{width / 10, 0}, {width / 2, 255}, {width * 9 / 10, 0}}) {
        Gdiplus::Color shown;
        bitmap->GetPixel(x, height / 2, &shown);
        EXPECT_NEAR(expected, shown.GetG(), 3) << x;
    }
}

TEST_F(Film, OfACamcorderHasNoCombs)
{
    const struct
    {
        const char *name, *codec;
        bool lowerFirst;
    } films[]{{"dv.avi", "-c:v dvvideo", true},
              {"television.ts", "-c:v mpeg2video -q:v 2", false},
              {"camera.mp4", "-c:v libx264 -crf 12 -x264-params tff=1", false}};
    for (const auto& [name, codec, lowerFirst] : films) {
        SCOPED_TRACE(name);
        const CString film = folder.path + "\\" + name;
        ASSERT_TRUE(WriteCamcorderFilm(film, codec, lowerFirst));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(film));
        const ImagePtr picture = reader.GetFrameAtTime(0, 400);
        ASSERT_TRUE(picture);
        // Blurring the film would also remove its combs. The count of thin lines makes sure that
        // fine details are still there afterwards.
        EXPECT_LE(CombsIn(*picture), 200) << "of 2400";
        EXPECT_EQ(ThinLinesIn(*picture), 24);
    }
}

// Many cameras mark all their pictures as interlaced, also those that show a single moment.
TEST_F(Film, WithoutCombsStaysAsItIs)
{
    std::minstd_rand random;
    // Each pattern has strong differences between neighbouring rows, as combs do, but both fields
    // belong to the same moment. The generator has a fixed seed, so the noise is the same in each
    // run.
    const std::pair<const char*, std::function<int(int x, int y)>> pictures[]{
        {"noise", [&](int, int) { return 100 + int(random() / 7 % 30); }},
        {"thin lines", [](int, int y) { return y % 7 ? 30 : 220; }},
        {"slanted edges", [](int x, int y) { return (x + 5 * y) / 23 % 2 ? 30 : 220; }},
        {"steep edges", [](int x, int y) { return (4 * x + y) / 50 % 2 ? 30 : 220; }}};
    for (const auto& [name, valueAt] : pictures) {
        const FramePtr frame = NewFrame();
        frame->width = frame->height = 256;
        frame->format = AV_PIX_FMT_GRAY8;
        // With these flags the frame claims to be interlaced, so RemoveCombs has to decide by the
        // picture itself.
        frame->interlaced_frame = frame->top_field_first = 1;
        ASSERT_EQ(0, av_frame_get_buffer(frame.get(), 0));
        for (int y = 0; y < 256; ++y)
            for (int x = 0; x < 256; ++x) frame->data[0][y * frame->linesize[0] + x] = uint8_t(valueAt(x, y));
        const uint8_t* const before = frame->data[0];
        EXPECT_EQ(0, RemoveCombs(*frame));
        // The buffer keeps its address if the function hasn't put another one into the frame.
        EXPECT_EQ(before, frame->data[0]) << name << " was changed";
    }
}

TEST_F(Film, OfAPhoneIsUpright)
{
    const CString film = Make("-f lavfi -i testsrc2=s=192x128:r=10:d=1 -g 5 -pix_fmt yuv420p", "film.mp4");
    // All turns and mirrorings are tried except the plain film, for which there is nothing to do.
    for (const auto& [degrees, isMirrored] : {std::pair{90, false},
                                              {180, false},
                                              {270, false},
                                              {0, true},
                                              {90, true},
                                              {180, true},
                                              {270, true}}) {
        SCOPED_TRACE(Format("%d%s", degrees, isMirrored ? " mirrored" : ""));
        // The pictures are copied without encoding, so only the note about the rotation differs
        // from the first film.
        const CString phone =
            Make(Format("-i %s -metadata:s:v rotate=%d -c copy", film.c_str(), degrees), "phone.mp4");
        ASSERT_TRUE(!isMirrored || MirrorFilm(phone));
        MediaReader lying, standing;
        ASSERT_EQ(1, lying.Open(phone));
        // FFmpeg applies the rotation when it encodes again, so this film has upright pixels and
        // no need to be turned. It is the model for what the reader must do by itself.
        ASSERT_EQ(1, standing.Open(Make("-i " + phone + " -c:v png", "upright.mov")));
        // With a key frame in each 5 pictures, 700 ms needs decoding from an earlier one. The
        // second request for the same time must not turn the picture once more.
        for (const int time : {0, 700, 700}) {
            const ImagePtr turned = lying.GetFrameAtTime(0, time), upright = standing.GetFrameAtTime(0, time);
            ASSERT_TRUE(turned && upright);
            ASSERT_EQ(upright->GetWidth(), turned->GetWidth());
            ASSERT_EQ(upright->GetHeight(), turned->GetHeight());
            int difference = 0;
            // Both coordinates stay below 128, so the points lie inside the lying 192x128 and the
            // standing 128x192. They are spread over the area to notice a wrong turn or a missing
            // reflection.
            for (int i = 0; i < 128; i += 5) {
                Gdiplus::Color one, other;
                upright->GetPixel(i, i * 3 % 128, &one);
                turned->GetPixel(i, i * 3 % 128, &other);
                difference = std::max(difference, std::abs(one.GetG() - other.GetG()));
            }
            EXPECT_GT(40, difference) << "at " << time;
        }
        MediaInfo info;
        std::vector<AudioStreamInfo> audio;
        std::vector<VideoStreamInfo> video;
        ProbeMediaInfo(phone, info, audio, video);
        ASSERT_EQ(1u, video.size());
        EXPECT_EQ(isMirrored, video[0].isMirrored);
        // Turns by 90 and 270 degrees swap the sides, and the probe must report the size as shown.
        EXPECT_EQ(degrees % 180 ? 128 : 192, video[0].width);
        EXPECT_EQ(degrees % 180 ? 192 : 128, video[0].height);
    }
}

// There are more readers than decoders that may stay open.
TEST_F(ManyReaders, ContinueAtTheirPositions)
{
    const CString path = Make(numberedFilm + "-t 5 -bf 2 -g 25", "film.mp4");
    std::vector<MediaReader> readers(36);
    // Even readers begin at 0. Reader 7 seeks 700 ms, which is picture 21, or three times its
    // index. Below, they take turns, so each has to remember its own position while the others
    // read.
    for (size_t i = 0; i < readers.size(); ++i) {
        ASSERT_EQ(1, readers[i].Open(path));
        if (i % 2) readers[i].SeekTo(double(i) * 100);
    }
    for (int step = 0; step < 4; ++step)
        for (size_t i = 0; i < readers.size(); ++i)
            EXPECT_EQ((i % 2 ? int(i) * 3 : 0) + step, NextNumber(readers[i])) << i;
}

TEST(DecoderSlots, AreKeptByTheReadersThatWereUsedLast)
{
    std::vector<int> released;
    std::deque<DecoderSlot> slots;
    // A deque doesn't move its slots when it grows, so their addresses stay the same. Each slot
    // notes its number when it has to give up its decoder.
    for (int i = 0; i < 10; ++i) slots.emplace_back([&released, i] { released.push_back(i); });
    auto now = DecoderSlot::Clock::now();
    // A slot counts as busy while the result of Use exists, here until the end of the lambda.
    // Adding 10 seconds each time makes the slots idle without waiting.
    const auto use = [&](DecoderSlot& slot) { const auto used = slot.Use(now += std::chrono::seconds(10)); };
    for (DecoderSlot& slot : slots) use(slot);
    // Eight slots may stay, so the ten uses release the two oldest, in the order of their last
    // use.
    EXPECT_EQ((std::vector{0, 1}), released);
    MediaReader().Close();
    slots[0].Leave();
    EXPECT_EQ((std::vector{0, 1}), released) << "who closes a film needs no decoder";
    // Leaving gives up the place without calling the release function. Slot 0 then fills it, and
    // nobody has to go.
    slots[5].Leave();
    use(slots[0]);
    EXPECT_EQ((std::vector{0, 1}), released) << "there is room";
    // Slots 0 and 2 to 9 except 5 are now the eight that stay. Slot 2 has waited longest but is
    // held here, so when slot 1 needs a place, slot 3 must go instead.
    const auto used = slots[2].Use();
    use(slots[1]);
    EXPECT_EQ((std::vector{0, 1, 3}), released);
}

TEST(DecoderSlots, AreKeptByAllActiveReaders)
{
    int released = 0;
    std::deque<DecoderSlot> slots;
    for (int i = 0; i < 12; ++i) slots.emplace_back([&released] { ++released; });
    auto now = DecoderSlot::Clock::now();
    // One round takes 120 ms, so all twelve slots are in steady use. Going strictly by the limit
    // of eight, each use would take the decoder from a slot that needs it again at once.
    for (int step = 0; step < 100; ++step)
        for (DecoderSlot& slot : slots) const auto used = slot.Use(now += std::chrono::milliseconds(10));
    EXPECT_EQ(0, released);
    // After a pause of ten seconds the other slots are no longer active, and the limit applies
    // again: 12 - 8 = 4 are released.
    const auto used = slots[0].Use(now + std::chrono::seconds(10));
    EXPECT_EQ(4, released);
}

// Returns the start times of the clicks in milliseconds.
static std::vector<double> ClicksIn(const CString& path)
{
    constexpr int rate = 48000;
    MediaReader reader;
    EXPECT_EQ(1, reader.ExtractAudioToTempWav(path, rate, 1));
    std::vector<double> clicks;
    std::vector<int16_t> block;
    int64_t milliseconds = 0, position = 0;
    // A negative result ends the loop. Times come from counting samples across the blocks, 48 for
    // a millisecond, and not from the time that ReadAudio returns.
    while (reader.ReadAudio(1, 100000, block, milliseconds) >= 0) {
        for (const int16_t sample : block) {
            const double time = double(position++) * 1000 / rate;
            // A click has many loud samples. After the first one, the next 500 ms are ignored, so
            // that it counts once; the clicks are a second apart.
            if (sample > 6000 && (clicks.empty() || time > clicks.back() + 500)) clicks.push_back(time);
        }
    }
    return clicks;
}

// The other pictures may be those of a camera, while the screen hardly changes.
TEST_F(Film, ShowsTheSoughtTimeInEachOfItsStreams)
{
    const CString path = Make(
        CString("-f lavfi -i testsrc=r=1:d=3 ") + numberedFilm + "-map 0 -map 1 -frames:v:1 90", "both.mp4");
    MediaReader reader;
    ASSERT_EQ(1, reader.Open(path));
    // Stream 0 changes once a second and stream 1 thirty times. At 1500 ms, the second stream must
    // show number 45, however far apart the pictures of the first are.
    EXPECT_EQ(45, NumberIn(reader.GetFrameAtTime(1, 1500).get()));
}

TEST_F(Film, ShowsItsPicturesInSync)
{
    // The tone lasts 10 ms at the start of each second. As a cosine it begins at its peak, so the
    // very first sample is already loud.
    const CString click = "-f lavfi -i \"aevalsrc='if(lt(mod(t,1),0.01),0.9*cos(2*PI*1500*t),0)':s=48000\" ";
    for (const char* file :
         {"-bf 2 a.mp4", "-bf 2 -c:a flac a.mkv", "a.wmv", "-c:a pcm_s16le a.avi", "-bf 2 a.ts",
          "-c:v flv1 -ar 44100 a.flv", "-vf noise=alls=15:allf=t -c:v mpeg2video -bf 2 a.mpg",
          "-output_ts_offset 2.5 late.mkv", "-g 15 a.mov"}) {
        SCOPED_TRACE(file);
        const CString line = file;
        // The last word is the file name, and what stands before it are the options for FFmpeg.
        const size_t name = line.rfind(' ') + 1;
        const CString path =
            Make(numberedFilm + click + "-t 5 -q:v 2 " + line.substr(0, name), line.substr(name));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(path));
        const auto shownAt = [&](double time) {
            return NumberIn(reader.GetFrameAtTime(0, std::llround(time)).get());
        };
        // Some codecs lose the first click.
        std::vector<double> clicks = ClicksIn(path);
        // Dropping what comes before 500 ms makes all codecs alike: the clicks at 1, 2, 3 and 4
        // seconds of the five remain.
        std::erase_if(clicks, [](double time) { return time < 500; });
        ASSERT_EQ(4u, clicks.size());
        for (int i = 0; i < 4; ++i) {
            // The click at 1 second belongs to picture 30: 4 ms after it, 30 must be visible, and
            // 4 ms before it still 29. Sound and picture may thus drift apart by less than 4 ms,
            // also in films that start late.
            EXPECT_EQ((i + 1) * 30, shownAt(clicks[i] + 4));
            EXPECT_EQ((i + 1) * 30 - 1, shownAt(clicks[i] - 4));
        }
    }
}
