/*
 * Writes small films with FFmpeg and checks what the probes say about their streams, length, rate,
 * shape and times. Most tests go through Probed, which keeps the results of one call. Lengths are
 * in milliseconds, except for the duration of a sound stream, which is in seconds. The last test
 * goes one level deeper: it gives MediaInput a file through a callback, so that it can count the
 * bytes read and let reads fail.
 */
#include "media/mediaprobes.h"

#include <cstring>

#include "framework/file.h"
#include "media/engine/input/mediainput.h"
#include "media/mediareader.h"
#include "tests/media/mediatest.h"

namespace {

// A stream that isn't found leaves its list empty, so the tests assert the size of a list before
// they use an index.
struct Probed
{
    explicit Probed(const CString& path) { ProbeMediaInfo(path, info, audio, video); }
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
};

using Probes = MediaTest;

} // namespace

TEST_F(Probes, DescribeAFilmAndItsSound)
{
    const Probed film(
        Make("-f lavfi -i testsrc=d=2.5:r=24:s=320x180 -f lavfi -i sine=d=2.5:r=48000 -ac 2", "film.mp4"));
    EXPECT_EQ(0, film.info.startMs);
    // The sound is encoded in blocks of fixed size and may end a little after the picture, so the
    // whole length has a tolerance, while the end of the picture is exact.
    EXPECT_NEAR(2500, double(film.info.lengthMs), 30);
    EXPECT_EQ(film.info.lengthMs, film.info.sourceRangeMs);
    EXPECT_EQ("mov,mp4,m4a,3gp,3g2", film.info.formatName);
    ASSERT_EQ(1u, film.video.size());
    EXPECT_EQ(320, film.video[0].width);
    EXPECT_EQ(180, film.video[0].height);
    EXPECT_FLOAT_EQ(24, film.video[0].frameRate);
    EXPECT_EQ(0, film.video[0].startMs);
    EXPECT_EQ(2500, film.video[0].endMs);
    EXPECT_EQ(0, film.video[0].streamIndex);
    ASSERT_EQ(1u, film.audio.size());
    EXPECT_EQ(48000, film.audio[0].sampleRate);
    EXPECT_EQ(2, film.audio[0].channels);
    EXPECT_EQ(16, film.audio[0].bits);
    EXPECT_NEAR(2.5, film.audio[0].duration, 0.03) << "seconds";
    EXPECT_EQ(1, film.audio[0].streamIndex);
}

TEST_F(Probes, MeasureAFragmentedFilm)
{
    // The film is split at its key frames, one in each 20 pictures or two seconds. The sound lasts
    // half a second longer, so the end of the picture can't be taken from the length of the file.
    const Probed film(Make("-f lavfi -i testsrc=d=6:r=10:s=320x180 -f lavfi -i sine=d=6.5 -g 20 -movflags "
                           "frag_keyframe",
                           "pieces.mp4"));
    ASSERT_EQ(1u, film.video.size());
    EXPECT_EQ(6000, film.video[0].endMs);
}

// Many screen recorders write such films. The editor must know when their pictures change.
TEST_F(Probes, ReturnWhenTheFirstPictureStarts)
{
    // The filter moves all pictures by a number of time units; 23 units of 1/1000 second are 23
    // ms. Passing the times through and setting the encoder's time base keeps FFmpeg from rounding
    // them to whole pictures.
    const struct
    {
        const char *options, *name;
        int startMs;
        bool isUneven;
    } cases[]{
        {"-vf settb=1/1000,setpts=PTS+23 -enc_time_base:v 1:1000 -c:a pcm_s16le", "late.mkv", 23, false},
        {"-vf settb=1/12800,setpts=PTS+173 -enc_time_base:v 1:12800", "late.mp4", 12, true}, // 12.97 ms
    };
    for (const auto& [options, name, startMs, isUneven] : cases) {
        const Probed film(Make(
            CString("-f lavfi -i testsrc=d=2:r=25 -f lavfi -i sine=d=2 -fps_mode passthrough -c:v mpeg4 ") +
                options,
            name));
        ASSERT_EQ(film.video.size(), 1u) << name;
        EXPECT_EQ(film.video[0].startMs, startMs) << name;
        EXPECT_EQ(film.video[0].isUneven, isUneven) << name;
    }
}

// The rate of the first film becomes that of the project.
TEST_F(Probes, FindACommonRateForUnevenFilms)
{
    // Leaves out most pictures where nothing moves, like a screen recorder.
    const CString still = "-vf \"select='lt(mod(n,60),20)+not(mod(n,15))'\" -c:v mpeg4";
    // Of each 60 pictures, the filter above keeps 0 to 19, 30 and 45. From 30 per second that
    // leaves 110 pictures in ten seconds, so a plain average would give 11 and not 30.
    const struct
    {
        const char* rate;
        CString options;
        const char* name;
        float expected;
    } cases[]{
        {"30", still, "screen.mp4", 30},
        {"30000/1001", still, "television.mp4", 29.97f},
        {"60", still, "fast.mp4", 60},
        {"30",
         "-vf \"settb=1/60000,setpts='PTS+(random(1)*0.2-0.1)*2000'\" -enc_time_base:v 1:60000 -c:v mpeg4",
         "phone.mp4", 30},
        {"30", "-vf \"settb=1/1000,setpts='PTS+floor(random(1)*6)'\" -enc_time_base:v 1:1000 -c:v mpeg4",
         "browser.mkv", 30},
        {"25", "-vf \"settb=1/1000,setpts='PTS+floor(random(1)*6)'\" -enc_time_base:v 1:1000 -c:v wmv2",
         "uneven.wmv", 25},
        {"25", "-vf \"settb=1/1000,setpts='PTS+floor(random(1)*6)'\" -enc_time_base:v 1:1000 -c:v flv",
         "uneven.flv", 25},
        {"30", "-vf \"select='not(mod(n,30))+eq(n,7)'\" -c:v mpeg4", "slides.mp4", 30},
    };
    // The other films jitter: those for the browser, WMV and FLV delay each picture by 0 to 5 ms,
    // and the one for the phone moves it by up to a tenth of its duration. The slides are pictures
    // 0, 7, 30, 60 and so on, and only the gaps of 7 and 23 around number 7 reveal the rate of 30.
    for (const auto& [rate, options, name, expected] : cases) {
        const Probed film(Make(
            Format("-f lavfi -i testsrc=d=10:r=%s:s=64x64 -fps_mode passthrough ", rate) + options, name));
        ASSERT_EQ(film.video.size(), 1u) << name;
        // 29.97 and 30 are 0.03 apart, so this tolerance still tells them apart.
        EXPECT_NEAR(film.video[0].frameRate, expected, 0.01) << name;
        // The last picture may start long before the end: that of the slides is number 270, at 9
        // seconds.
        EXPECT_NEAR(film.video[0].endMs, 10000, 1000) << name;
    }
}

// Films for television and DVDs may have pixels that are not square.
TEST_F(Probes, ReturnTheAspectRatioOfAFilm)
{
    // The height stays, and the width follows from the shape: 576 * 16 / 9 = 1024. For 480 rows
    // the result is 853.3, and 854 is expected. The last film has square pixels and must keep its
    // 322 columns.
    const struct
    {
        const char *options, *name;
        int width, height;
    } cases[]{
        {"-s 720x576 -aspect 16:9 -c:v dvvideo -pix_fmt yuv420p", "pal.dv", 1024, 576},
        {"-s 720x576 -aspect 4:3 -c:v mpeg2video", "pal.mpg", 768, 576},
        {"-s 720x480 -aspect 16:9 -c:v mpeg2video", "ntsc.mpg", 854, 480},
        {"-s 1440x1080 -aspect 16:9 -c:v mpeg4", "camera.mp4", 1920, 1080},
        {"-vf scale=322:180,setsar=1 -c:v mpeg4", "square.mp4", 322, 180},
    };
    for (const auto& [options, name, width, height] : cases) {
        const CString path = Make(CString("-f lavfi -i testsrc=d=0.2:r=25 ") + options, name);
        const Probed film(path);
        ASSERT_EQ(film.video.size(), 1u) << name;
        EXPECT_EQ(film.video[0].width, width) << name;
        EXPECT_EQ(film.video[0].height, height) << name;

        // The reader must deliver pictures of the size that the probe has promised, since callers
        // may lay out a film before they read it.
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(path));
        const ImagePtr picture = reader.GetFrameAtTime(0, 0);
        ASSERT_TRUE(picture) << name;
        EXPECT_EQ(int(picture->GetWidth()), width) << name;
        EXPECT_EQ(int(picture->GetHeight()), height) << name;
    }
}

TEST_F(Probes, ReadSoundFilesAndDurations)
{
    const CString path = Make("-f lavfi -i sine=d=1.25:r=22050", "mono.wav");
    MediaInfo info;
    // The list already holds one entry, which has to survive, so the new stream is at index 1.
    std::vector<AudioStreamInfo> audio(1);
    ProbeAudioInfo(path, info, audio);
    ASSERT_EQ(2u, audio.size()) << "appended to what the list held";
    EXPECT_EQ(1250, info.lengthMs);
    EXPECT_FLOAT_EQ(1.25, audio[1].duration);
    EXPECT_EQ(8, audio[1].bits);
    EXPECT_EQ(1250, GetMediaDuration(path));
    EXPECT_EQ(2500, GetMediaDuration(Make("-f lavfi -i testsrc=d=2.5:r=10", "no sound.avi")));
}

TEST_F(Probes, MeasureTheVisibleAndAudibleLength)
{
    // With a variable bit rate, the first frames don't tell the duration.
    const CString pause = "-f lavfi -i \"anoisesrc=d=20:r=44100,volume='gt(t,10)':eval=frame\" -q:a 6 ";
    // Ten seconds of silence come before the noise and take few bytes. Whoever divides the file
    // size by the rate of the first frames gets a far longer duration. Without the Xing header,
    // the MP3 file doesn't tell its number of frames either.
    EXPECT_NEAR(20000, double(GetMediaDuration(Make(pause + "-write_xing 0", "voice.mp3"))), 100);
    EXPECT_NEAR(20000, double(GetMediaDuration(Make(pause, "voice.aac"))), 100);
    // If a film was cut without encoding it again, it starts with pictures that aren't shown.
    const CString film = Make("-f lavfi -i testsrc=d=8:r=25 -g 100", "film.mp4");
    // Key frames are 100 pictures or 4 seconds apart, so a copy from second 7 has to begin with
    // the pictures from second 4. Only the last second of the eight is shown, and only that
    // counts.
    const Probed cut(Make("-ss 7 -i " + film + " -c copy", "cut.mp4"));
    EXPECT_NEAR(1000, double(cut.info.lengthMs), 100);
    ASSERT_EQ(1u, cut.video.size());
    EXPECT_EQ(cut.info.lengthMs, cut.video[0].endMs);
}

TEST_F(Probes, FillInMissingValues)
{
    // Matroska files don't contain the number of pictures, and transport streams don't start at 0.
    const Probed film(Make("-f lavfi -i testsrc=d=2:r=25", "film.mkv"));
    ASSERT_EQ(1u, film.video.size());
    EXPECT_EQ(2000, film.video[0].endMs);
    // Recordings of web browsers don't contain their duration.
    const Probed live(Make("-f lavfi -i testsrc=d=2:r=25 -f lavfi -i sine=d=1 -live 1", "live.mkv"));
    // The sound ends after one second, so the length must be that of the longer stream.
    EXPECT_NEAR(2000, double(live.info.lengthMs), 10);
    ASSERT_EQ(1u, live.video.size());
    EXPECT_NEAR(2000, live.video[0].endMs, 10);
    EXPECT_EQ(2000, GetMediaDuration(Make("-f lavfi -i testsrc=d=2:r=25", "bare.h264")));
    const Probed stream(Make("-f lavfi -i testsrc=d=2:r=25", "film.ts"));
    EXPECT_EQ(1440, stream.info.startMs);
    ASSERT_EQ(1u, stream.video.size());
    // The end is counted from the start of the film and not from 0, otherwise it would be near
    // 1440 + 2000 = 3440.
    EXPECT_NEAR(2000, stream.video[0].endMs, 50);

    const CString cover = Make("-f lavfi -i testsrc=d=0.04:r=25", "cover.png");
    // MP3 files store a cover as a video stream that is marked as an attached picture. It must not
    // turn the song into a film.
    const Probed song(
        Make("-f lavfi -i sine=d=2 -i \"" + cover + "\" -map 0 -map 1 -c:v copy -disposition:v attached_pic",
             "song.mp3"));
    EXPECT_EQ(1u, song.audio.size());
    EXPECT_TRUE(song.video.empty()) << "a cover is no film";
}

// Each use of the film would otherwise read all of it again, which takes minutes on a slow server.
TEST_F(Probes, MeasureAFilmWithoutADurationOnce)
{
    const CString bytes =
        ReadWholeFile(Make("-f lavfi -i testsrc2=d=20:r=25:s=640x360 -c:v mjpeg -q:v 2 -live 1", "live.mkv"))
            .value();
    const int64_t size = std::ssize(bytes);
    // These three variables are shared with the callback below: the size that the file claims to
    // have, the bytes asked for so far, and whether the middle can't be read.
    int64_t available = size, read = 0;
    bool isBroken = false;
    const auto measure = [&] {
        const EmbeddedFile file{"live.mkv", available, [&](int64_t position, void* buffer, size_t count) {
                                    read += int64_t(count);
                                    // Only a read across the middle of the file fails, as with a
                                    // damaged disk or a lost connection. What comes before it can
                                    // still be measured.
                                    if (isBroken && position < size / 2 &&
                                        position + int64_t(count) > size / 2)
                                        return false;
                                    std::memcpy(buffer, bytes.data() + position, count);
                                    return true;
                                }};
        MediaInput input;
        EXPECT_EQ(input.Open(file), 0);
        // Opening reads from the file too, so the count starts again here and covers only the
        // measurement.
        read = 0;
        return double(input.MeasureDuration()) / 1e6;
    };
    isBroken = true;
    // The pictures have similar sizes, so half of the bytes hold about half of the 20 seconds.
    EXPECT_NEAR(measure(), 10, 2);
    isBroken = false;
    // The same name now comes with a smaller size. The result of 5 seconds may only hold for this
    // size, because the file grows again below.
    available = size / 4;
    EXPECT_NEAR(measure(), 5, 1) << "is still being written";
    available = size;
    // This file has the name and size of the broken one. Its wrong result of 10 seconds must not
    // have been remembered, so the film is read again, as the count of bytes confirms.
    EXPECT_NEAR(measure(), 20, 0.1);
    EXPECT_GT(read, size / 2);
    EXPECT_NEAR(measure(), 20, 0.1);
    // Each call creates a new MediaInput, so the duration has to be kept outside of it. Less than
    // a hundredth of the file may be read this time.
    EXPECT_LT(read, size / 100);
}
