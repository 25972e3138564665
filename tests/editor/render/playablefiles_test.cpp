// Checks what players need beyond the right codecs.
#include "editor/render/export/exportwriter.h"

#include <random>

#include "common/files/fileaccess.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

namespace {

// Returns some bits of the last header in the stream that starts with this code.
int64_t BitsOfLast(uint8_t code, const std::vector<uint8_t>& film, int from, int count)
{
    // Headers in MPEG streams start with the bytes 0, 0, 1 and a code that tells their kind.
    const uint8_t start[]{0, 0, 1, code};
    // If the code isn't found, this range is empty and lies at the end of the film. The loop then
    // doesn't run, and the result is 0.
    const auto header = std::ranges::find_end(film, start);
    int64_t bits = 0;
    // Bit 0 is the highest bit of the byte after the code. For from = 4 and count = 3, the loop
    // reads bits 4 to 6 and shifts the first byte by 3, 2 and 1. It stops early where the film
    // ends.
    for (int i = from; i < from + count && film.end() - header.end() > i / 8; ++i)
        bits = bits << 1 | (header.end()[i / 8] >> (7 - i % 8) & 1);
    return bits;
}

// Returns the time at which a player gets the last part of the film, in seconds.
double LastClock(const std::vector<uint8_t>& film, bool isMpeg2)
{
    constexpr uint8_t pack = 0xBA;
    // The clock follows a marker of two bits in MPEG-2 and of four bits in MPEG-1.
    const int from = isMpeg2 ? 2 : 4;
    // The 33 bits of the clock are stored in parts of 3, 15 and 15 bits with a marker bit after
    // each, so the parts start at 0, 4 and 20. A clock of 180000 has the parts 0, 5 and 16160: 5 *
    // 32768 + 16160 = 180000, which is 2 seconds at 90 kHz.
    return double(BitsOfLast(pack, film, from, 3) << 30 | BitsOfLast(pack, film, from + 4, 15) << 15 |
                  BitsOfLast(pack, film, from + 20, 15)) /
           90'000;
}

} // namespace

TEST(RenderPlayableFiles, TheHeaderOfAWavFileHoldsTheLengthOfEverySound)
{
    ProjectFixture fixture;
    const auto clip = fixture.Source("film.mp4", TestClip{.seconds = 1});
    const CString path = fixture.OutputPath("sound.wav");
    // The length field of a RIFF header has 32 bits, so it ends at 4294967295 bytes. Six hours in
    // stereo need 6 * 3600 * 44100 * 4 = 3810240000 bytes and seven in mono 2222640000, which both
    // fit. Seven in stereo need 4445280000 and therefore an RF64 header.
    for (const auto& [hours, channels, start] : {std::tuple(6, 2, "RIFF"), {7, 1, "RIFF"}, {7, 2, "RF64"}}) {
        // Removes the clip of the previous round, which Append has only previewed. The tracks and
        // the video format stay.
        fixture.project.Revert();
        // The clip lasts one second but starts after some hours, which makes the project long
        // without a long source.
        fixture.Append(clip, 0, 1000, hours * int64_t(3'600'000));
        const ProjectContent content = fixture.project.Content();
        const auto writer = OpenMediaWriter({.outputPath = path,
                                             .frameRate = 25,
                                             .width = 320,
                                             .height = 240,
                                             .sampleRate = 44100,
                                             .channels = channels,
                                             .noVideo = true},
                                            content);
        // Just one second of sound is written. So the kind of header has to follow from the length
        // of the project, while the duration in it has to follow from the samples that really
        // arrived.
        writer->AddSound(std::vector<int16_t>(44100 * channels));
        writer->Finish();
        const std::vector<uint8_t> bytes = LoadFileToBuffer(path);
        EXPECT_EQ(CString(bytes.begin(), bytes.begin() + 4), start) << hours;
        EXPECT_EQ(Probe(path, "format=duration"), "duration=1.000000\n");
    }
}

// Many players only jump to key frames.
TEST(RenderPlayableFiles, AQuietFilmHasAKeyFrameEveryFiveSeconds)
{
    constexpr int rate = 10;
    ProjectFixture fixture;
    fixture.Append(fixture.Source("clip.mp4", TestClip{.seconds = 1}), 0, 1000);
    const ProjectContent content = fixture.project.Content();
    const CString path = fixture.OutputPath("film.mp4");
    const auto writer = OpenMediaWriter(
        {.outputPath = path, .frameRate = rate, .width = 64, .height = 64, .noAudio = true}, content);
    // The picture never changes, so no cut in the film can cause a key frame. Those found below
    // come from the largest allowed distance alone.
    const SharedPicture picture = PictureOf(PixelImage::Filled(64, 64, opaqueBlack));
    for (int i = 0; i < 12 * rate; ++i) writer->AddFrame(writer->Prepare(picture));
    writer->Finish();
    // FFmpeg skips all frames but key frames here. Of the 120 frames, these must be numbers 0, 50
    // and 100, or 0, 5 and 10 seconds at 10 frames per second.
    EXPECT_EQ(Probe(path, "frame=pts_time", "-skip_frame nokey"),
              "pts_time=0.000000\npts_time=5.000000\npts_time=10.000000\n");
}

// Each pack of the stream starts with these four bytes and the version of its container.
TEST(RenderPlayableFiles, AnMpegFileHasTheContainerOfItsVideo)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    // The version is in the top bits of the fifth byte: 0010 for MPEG-1 and 01 for MPEG-2. The
    // masks remove the bits after it, which already belong to the clock.
    for (const auto& [encoder, mask, version] :
         {std::tuple("mpeg1video", 0xF0, 0x20), {"mpeg2video", 0xC0, 0x40}}) {
        const std::vector<uint8_t> bytes =
            LoadFileToBuffer(fixture.Produce("film.mpg", {.videoEncoder = encoder}));
        // An assertion, because the next checks would read beyond the end of a shorter file.
        ASSERT_GT(bytes.size(), 5u);
        EXPECT_EQ(bytes[3], 0xBA);
        EXPECT_EQ(bytes[4] & mask, version) << encoder;
    }
}

// Such players show each picture at its time, so it must have arrived by then, and keep a limited number of
// bits until then.
TEST(RenderPlayableFiles, AnMpegFileKeepsToTheClockAndTheBufferOfSetTopBoxes)
{
    constexpr int seconds = 2, rate = 25, sampleRate = 44100;
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const ProjectContent content = fixture.project.Content();
    // The generator has its default seed, so each run of the test encodes the same noise.
    std::mt19937 random;
    PixelImage noise = PixelImage::Filled(640, 480, opaqueBlack);
    // Sets the three colour bytes of a pixel to one random grey and keeps the fourth, so the
    // picture stays opaque. Noise hardly compresses, which puts the most strain on the bit rate
    // and the buffer.
    for (int y = 0; y < noise.Height(); ++y)
        for (int x = 0; x < noise.Width(); ++x) std::memset(&noise.Row(y)[x], int(random() % 256), 3);
    const SharedPicture picture = PictureOf(std::move(noise));
    // A bitrate of 0 leaves the choice to the writer. Its own choice has to keep the limits just
    // like a given one.
    for (const auto& [encoder, bitrate] :
         {std::pair("mpeg2video", 0), {"mpeg2video", 8000}, {"mpeg1video", 0}, {"mpeg1video", 2500}}) {
        SCOPED_TRACE(Format("%s %d", encoder, bitrate));
        const CString path = fixture.OutputPath("film.mpg");
        const auto writer = OpenMediaWriter({.outputPath = path,
                                             .frameRate = rate,
                                             .width = 640,
                                             .height = 480,
                                             .sampleRate = sampleRate,
                                             .channels = 2,
                                             .videoEncoder = encoder,
                                             .videoBitrate = bitrate},
                                            content);
        for (int i = 0; i < seconds * rate; ++i) {
            writer->AddFrame(writer->Prepare(picture));
            // Each frame comes with its share of the sound: 44100 / 25 = 1764 samples for each of
            // two channels.
            writer->AddSound(std::vector<int16_t>(2 * sampleRate / rate));
        }
        writer->Finish();
        const std::vector<uint8_t> film = LoadFileToBuffer(path);
        // The film lasts 2 seconds, so its last pack has to arrive before 2.5. The encoder is a
        // plain pointer, so it's compared as a CString to compare the text and not the address.
        EXPECT_LT(LastClock(film, encoder == CString("mpeg2video")), seconds + 0.5);
        // The size of the buffer follows 51 bits of the sequence header: width 12, height 12,
        // aspect 4, frame rate 4, bit rate 18 and a marker. Its unit is 16 * 1024 bits, so 112
        // counts as 1792 and passes, while 115 counts as 1840 and fails.
        EXPECT_LE(BitsOfLast(0xB3, film, 51, 10) * 16, 1835);
    }
}
