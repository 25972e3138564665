/*
 * Creates short films, mostly with FFmpeg, converts or cuts them with ConvertFilm, EncodePart or
 * AviCompression, and examines the results by probing or decoding them. The extension of the
 * target selects the format, and the callback receives the progress and returns true to go on. The
 * tests don't depend on each other: a QuietRecorder in each of them provides the folder for its
 * files. Within a test, a target is often written several times, so a conversion also has to
 * replace an existing file.
 */
#include "recorder/conversion/filmconverter.h"

#include <algorithm>
#include <set>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "media/mediareader.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/tools/avi/avicompression.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/camcorderfilm.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

#include <gtest/gtest.h>

// Small films use another colour matrix than large ones, and most formats don't store which. Some phones use
// the full range of brightness, which many players don't expect.
TEST(FilmConverter, ConvertedFilmsKeepTheirColours)
{
    const QuietRecorder recorder;
    // Writes half a second of a single red with the matrix of large films. The range is "tv" for
    // limited and "pc" for full brightness, and must suit the pixel format.
    const auto make = [&](const char* name, const char* range, const char* format) {
        const CString path = recorder.folder.path + "\\" + name;
        EXPECT_EQ(
            0, RunFFmpeg(Format("-f lavfi -i color=c=0xC91E1E:s=1280x720:r=10:d=0.5 -vf "
                                "scale=out_color_matrix=bt709:out_range=%s -c:v libx264 -pix_fmt %s \"%s\"",
                                range, format, path.c_str())));
        return path;
    };
    // The third film stores RGB, so it has no matrix at all, and the conversion has to choose one
    // itself.
    const CString usual = make("large.mp4", "tv", "yuv420p"), phone = make("phone.mp4", "pc", "yuvj420p"),
                  screen = recorder.folder.path + "\\screen.avi";
    ASSERT_EQ(0,
              RunFFmpeg("-f lavfi -i color=c=0xC91E1E:s=1280x720:r=10:d=0.5 -c:v rawvideo -pix_fmt bgr24 \"" +
                        screen + "\""));
    const std::pair<CString, const char*> cases[] = {
        {usual, "small.3gp"}, {usual, "large.wmv"},  {usual, "copy.mp4"},  {phone, "small.3gp"},
        {phone, "large.wmv"}, {phone, "copy.mp4"},   {phone, "0.avi"},     {phone, "1.avi"},
        {usual, "2.avi"},     {usual, "3.avi"},      {usual, "4.avi"},     {screen, "0.avi"},
        {screen, "1.avi"},    {screen, "2.avi"},     {screen, "3.avi"},    {screen, "4.avi"},
        {screen, "copy.mp4"}, {screen, "large.wmv"}, {screen, "small.3gp"}};
    for (const auto& [source, name] : cases) {
        SCOPED_TRACE(source + " " + name);
        const CString target = recorder.folder.path + "\\" + name;
        // The digit in the name is the format of the compression: "3.avi" gives 3.
        if (HasExtension(name, ".avi"))
            ASSERT_EQ(AviCompression::Complete,
                      (AviCompression{source, target, std::atoi(name)}.Run([](double) { return true; })));
        else
            ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(target));
        const ImagePtr picture = reader.GetFrameAtTime(-1, 200);
        ASSERT_TRUE(picture);
        Gdiplus::Color color;
        picture->GetPixel(picture->GetWidth() / 2, picture->GetHeight() / 2, &color);
        // The colour is 201, 30, 30. If BT.709 were decoded with the matrix of small films, red
        // would be about 186 and green about 12, which is far outside the tolerance of 6.
        EXPECT_NEAR(0xC9, color.GetR(), 6);
        EXPECT_NEAR(0x1E, color.GetG(), 6);
        EXPECT_NEAR(0x1E, color.GetB(), 6);
    }
}

// Players of televisions and of Windows can't show H.264 with 10 bits.
TEST(FilmConverter, CutsPhoneFilmsForAllPlayers)
{
    const QuietRecorder recorder;
    // This is inserted after -pix_fmt, so it can carry further options behind the format.
    constexpr char hdr[] = "yuv420p10le -color_trc arib-std-b67 -color_primaries bt2020 -colorspace bt2020nc";
    for (const auto& [colors, extension] :
         {std::pair("yuv420p10le", ".mp4"), {hdr, ".mov"}, {"yuv422p", ".mov"}, {"yuv444p", ".mkv"}}) {
        SCOPED_TRACE(CString(colors) + extension);
        const CString source = recorder.folder.path + "\\phone" + extension,
                      target = recorder.folder.path + "\\cut" + extension;
        ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i testsrc2=s=320x180:r=30:d=9 -c:v libx264 -pix_fmt %s "
                                      "\"%s\"",
                                      colors, source.c_str())));
        ASSERT_TRUE(EncodePart(source, 500, 8500, target, [](double) { return true; }));
        EXPECT_EQ("yuv420p", ProbeText(target, "v", "stream=pix_fmt"));
        // Only key frames are decoded, and each yields one "I". The part has 8 s, so four mean at
        // least one in two seconds on average, which players need for jumping.
        const CString keys = Probe(target, "frame=pict_type", "-skip_frame nokey -select_streams v");
        EXPECT_LE(4, std::ranges::count(keys, 'I')) << keys;
    }
}

// Browsers record pages of any size.
TEST(FilmConverter, CutsAndConvertsFilmsOfOddSizes)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\page.mkv";
    // With 4:2:0, H.264 needs even sizes, so the odd source has to use 4:4:4.
    ASSERT_TRUE(
        (TestClip{.seconds = 2, .width = 321, .height = 241, .options = "-pix_fmt yuv444p"}.Write(source)));
    for (const char* extension : {".mp4", ".wmv", ".avi", ".flv"}) {
        SCOPED_TRACE(extension);
        const CString target = recorder.folder.path + "\\cut" + extension;
        ASSERT_TRUE(EncodePart(source, 500, 1500, target, [](double) { return true; }));
        // The colours of 4:2:0 are stored for blocks of two by two pixels, so one column and one
        // row are dropped from 321 x 241.
        EXPECT_EQ("320", ProbeText(target, "v", "stream=width"));
        EXPECT_EQ("240", ProbeText(target, "v", "stream=height"));
        EXPECT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
    }
}

TEST(FilmConverter, ConvertedFilmsHaveSoundInWindowsPlayers)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\studio.mkv",
                  target = recorder.folder.path + "\\film.mp4";
    // AAC could also hold 96000 Hz, so the rate isn't reduced by the format itself. The converter
    // has to do it.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=25:d=1 -f lavfi -i anullsrc=r=96000:cl=5.1:d=1 "
                           "-c:v libx264 -c:a flac \"" +
                           source + "\""));
    ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
    EXPECT_EQ("48000", ProbeText(target, "a", "stream=sample_rate"));
}

// Without this list, players read everything before the place to which the user jumps.
TEST(FilmConverter, FlashFilmsListTheirKeyFrames)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\clip.mp4", target = recorder.folder.path + "\\film.flv";
    ASSERT_TRUE(TestClip{.seconds = 3}.Write(source));
    ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
    // This is the name of the list in the film's metadata that holds the byte positions of the key
    // frames.
    EXPECT_NE(ReadWholeFile(target)->find("filepositions"), CString::npos);
    // The conversion may neither drop nor repeat a picture.
    EXPECT_EQ(FrameNumbers(target), FrameNumbers(source));
}

// All channels are near the full level, so their sum is too loud.
TEST(FilmConverter, LoudSurroundSoundIsNotCutOffInFormatsWithStereo)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\cinema.mkv";
    // Five channels get the same tone, and only the one for deep tones (c3) stays silent. With the
    // usual weights, the left side would be 0.8 * (1 + 0.707 + 0.707), or about 1.93, almost twice
    // the full level.
    ASSERT_EQ(
        0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=25:d=2 -f lavfi -i "
                     "\"aevalsrc='0.8*sin(2*PI*300*t)':s=48000:d=2,pan=5.1|c0=c0|c1=c0|c2=c0|c4=c0|c5=c0\" "
                     "-c:v libx264 -c:a ac3 \"" +
                     source + "\""));
    for (const char* name : {"film.wmv", "film.flv", "film.avi", "packed.avi"}) {
        SCOPED_TRACE(name);
        const CString target = recorder.folder.path + "\\" + name;
        const auto goOn = [](double) { return true; };
        // The conversion to CString makes this a comparison of texts. Two char pointers would be
        // compared by address.
        if (name == CString("packed.avi"))
            ASSERT_EQ(AviCompression::Complete, (AviCompression{source, target, 1, true}.Run(goOn)));
        else
            ASSERT_TRUE(ConvertFilm(source, target, goOn));
        const CString decoded = recorder.folder.path + "\\sound.f32";
        // Floating point samples can exceed 1, so the export doesn't hide a sum that is too loud.
        ASSERT_EQ(0, RunFFmpeg("-i \"" + target + "\" -f f32le \"" + decoded + "\""));
        const std::vector<uint8_t> bytes = LoadFileToBuffer(decoded);
        const std::span samples(reinterpret_cast<const float*>(bytes.data()), bytes.size() / sizeof(float));
        ASSERT_FALSE(samples.empty());
        // The peak has to reach the full level as well: a mix that is simply made very quiet would
        // fail.
        EXPECT_NEAR(std::ranges::max(samples), 1, 0.1);
    }
}

TEST(FilmConverter, APartOfAFilmKeepsTheHighTonesOfSurroundSound)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\cinema.mkv",
                  sound = recorder.folder.path + "\\sound.f32";
    // The tone of 10000 Hz is what must survive. The noise needs bits at all frequencies, which
    // makes it harder for an encoder to keep the tone.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=25:d=2 -f lavfi -i "
                           "\"aevalsrc='0.3*sin(2*PI*10000*t)+0.1*random(0)':s=48000:d=2,"
                           "pan=5.1|c0=c0|c1=c0|c2=c0|c4=c0|c5=c0\" -c:v libx264 -c:a ac3 -b:a 640k \"" +
                           source + "\""));
    for (const char* name : {"part.mov", "part.mkv"}) {
        const CString target = recorder.folder.path + "\\" + name;
        ASSERT_TRUE(EncodePart(source, 0, 1500, target, [](double) { return true; }));
        // Takes the first channel alone and removes what lies below 9000 Hz, so that only the high
        // tones count for the maximum.
        ASSERT_EQ(0, RunFFmpeg("-i \"" + target + "\" -af pan=mono|c0=c0,highpass=9000 -f f32le \"" + sound +
                               "\""));
        const std::vector<uint8_t> bytes = LoadFileToBuffer(sound);
        const std::span samples(reinterpret_cast<const float*>(bytes.data()), bytes.size() / sizeof(float));
        ASSERT_FALSE(samples.empty());
        // Half of the tone's 0.3 is enough, since the compression and the filter may weaken it.
        EXPECT_GT(std::ranges::max(samples), 0.15) << name;
    }
    // Only the name is judged here, as these files don't exist.
    EXPECT_TRUE(CanWriteFilm("film.mov"));
    for (const char* other : {"film.webm", "film.mpg"}) EXPECT_FALSE(CanWriteFilm(other)) << other;
}

TEST(FilmConverter, ConvertedFilmsOfACamcorderHaveNoCombs)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\camera.mp4";
    // The film is interlaced, with the upper field first. The two fields of a picture show
    // different moments, so moving edges look like combs if they are shown together.
    ASSERT_TRUE(WriteCamcorderFilm(source, "-c:v libx264 -crf 12 -x264-params tff=1"));
    for (const char* name : {"film.mp4", "film.wmv", "1.avi"}) {
        SCOPED_TRACE(name);
        const CString target = recorder.folder.path + "\\" + name;
        const auto goOn = [](double) { return true; };
        if (HasExtension(name, ".avi"))
            ASSERT_EQ(AviCompression::Complete, (AviCompression{source, target, 1}.Run(goOn)));
        else
            ASSERT_TRUE(ConvertFilm(source, target, goOn));
        MediaReader reader;
        ASSERT_EQ(1, reader.Open(target));
        const ImagePtr picture = reader.GetFrameAtTime(-1, 400);
        ASSERT_TRUE(picture);
        EXPECT_LE(CombsIn(*picture), 200) << "of 2400";
    }
}

// Adding a sound copies an hour of pictures in seconds, but looking for damage in them takes longer.
TEST(FilmConverter, TheProgressIsThatOfTheSearchForDamageIfThisIsSlower)
{
    const QuietRecorder recorder;
    const CString film = recorder.folder.path + "\\film.mp4";
    ASSERT_TRUE(TestClip{.seconds = 5}.Write(film));
    std::vector<double> progress;
    const auto report = [&](double done) {
        progress.push_back(done);
        return true;
    };
    // The task reports at once that it is done, so progress below 1 can only come from the search
    // for damage. Its result is that of the callback, which would be false if the user cancelled.
    ASSERT_TRUE(
        RunAndFindDamage({film, film}, report, [](const ProgressCallback& quick) { return quick(1); }));
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    // If the quick task were shown, the first report would already be 1.
    EXPECT_LT(progress.front(), 0.5);
    EXPECT_EQ(progress.back(), 1);
}

// Screen recorders can store the microphone and the computer's sound separately. Newer phones add surround
// sound that only they can play.
TEST(FilmConverter, ConvertedFilmsKeepEverythingThatIsHeard)
{
    const QuietRecorder recorder;
    const auto in = [&](const char* name) { return recorder.folder.path + "\\" + name; };
    // Returns the options for an input with a click of 5 ms in each of three seconds. For 0.25,
    // the tone sounds while the time within the second is between 0.25 and 0.255.
    const auto clicks = [](double second) {
        return Format("-f lavfi -i \"aevalsrc='0.8*between(mod(t,1),%g,%g)*cos(2*PI*1000*t)':s=44100:d=3\" ",
                      second, second + 0.005);
    };
    // The offset applies to the input that follows it, so the computer clicks at 0.75, 1.75 and
    // 2.75 s, between the clicks of the voice. The result shows which tracks were kept.
    const CString pictures = "-f lavfi -i testsrc2=s=320x180:r=25:d=3 ", screen = in("screen.mp4"),
                  phone = in("phone.mp4"), voice = clicks(0.25), computer = "-itsoffset 0.5 " + clicks(0.25);
    ASSERT_EQ(0, RunFFmpeg(pictures + voice + computer + "-map 0 -map 1 -map 2 -ac:a:0 1 -ac:a:1 2 \"" +
                           screen + "\""));
    ASSERT_EQ(0, RunFFmpeg(pictures + voice + computer + "-map 0 -map 1 -map 2 -ac:a:0 2 -ac:a:1 6 \"" +
                           phone + "\""));
    CString bytes = *ReadWholeFile(phone);
    // Renames the codec of the last track, so that no decoder is found for it. The search starts
    // at the end because the first sound track has the same marks. The new mark is as long as the
    // old one, so positions stored in the file stay valid.
    for (const char* mark : {"mp4a", "esds"}) bytes.replace(bytes.rfind(mark), 4, "apac");
    ASSERT_TRUE(ReplaceWholeFile(phone, bytes));

    const auto report = [](double) { return true; };
    for (const char* name : {"film.mp4", "film.wmv", "film.avi"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(ConvertFilm(screen, in(name), report));
        // Both tracks have to be heard, so the clicks come every half second.
        EXPECT_TRUE(AreNear(ClickTimes(in(name)), {250, 750, 1250, 1750, 2250, 2750}, 55));
        ASSERT_TRUE(EncodePart(screen, 1000, 2000, in(name), report));
        // The part begins at 1000 ms, so the clicks at 1250 and 1750 move to 250 and 750.
        EXPECT_TRUE(AreNear(ClickTimes(in(name)), {250, 750}, 55));
        ASSERT_TRUE(ConvertFilm(phone, in(name), report));
        // Only the voice is left. The unreadable track must be skipped, and must not make the
        // conversion fail.
        EXPECT_TRUE(AreNear(ClickTimes(in(name)), {250, 1250, 2250}, 55));
    }
    ASSERT_EQ(AviCompression::Complete, (AviCompression{screen, in("small.avi"), 0, true}.Run(report)));
    EXPECT_TRUE(AreNear(ClickTimes(in("small.avi")), {250, 750, 1250, 1750, 2250, 2750}, 10));
}

// In a film with HLG, white paper has three quarters of the signal. Without a conversion it would be grey.
TEST(FilmConverter, HdrFilmsGetTheColoursOfAScreen)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\phone.mp4";
    // In 10 bits, black is 64 and white 940, so 721 is (721 - 64) / 876 = 0.75 of the signal. The
    // value 512 for both colour channels means grey.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i \"color=s=320x180:r=10:d=0.5,format=yuv420p10le,"
                           "geq=lum=721:cb=512:cr=512\" -c:v libx264 -color_trc arib-std-b67 "
                           "-color_primaries bt2020 -colorspace bt2020nc -pix_fmt yuv420p10le \"" +
                           source + "\""));
    for (const char* name : {"film.avi", "film.wmv", "film.mp4", "film.3gp"}) {
        SCOPED_TRACE(name);
        const CString target = recorder.folder.path + "\\" + name;
        ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
        // With the old mark, a player would convert the brightness a second time.
        EXPECT_NE("arib-std-b67", ProbeText(target, "v", "stream=color_transfer"));
        const CString still = recorder.folder.path + "\\still.png";
        ASSERT_EQ(0, RunFFmpeg("-i \"" + target + "\" -frames:v 1 -update 1 \"" + still + "\""));
        Gdiplus::Color shown;
        LoadImageFromFile(still)->GetPixel(160, 90, &shown);
        // Without the conversion, this would be 0.75 * 255, or about 191.
        EXPECT_NEAR(228, shown.GetR(), 5);
        EXPECT_NEAR(228, shown.GetG(), 5);
        EXPECT_NEAR(228, shown.GetB(), 5);
    }
}

// Many screen recorders store no pictures while nothing moves, so the average rate is low.
TEST(FilmConverter, ConvertedFilmsKeepAllPicturesOfMovingParts)
{
    const QuietRecorder recorder;
    const auto in = [&](const char* name) { return recorder.folder.path + "\\" + name; };
    const auto goOn = [](double) { return true; };
    // In each period, only the first pictures are stored. The averages are 10 and 45 per second.
    for (const auto& [rate, period, stored, inPart, all] :
         {std::tuple(30, 90, 30, 60, 60), {60, 120, 90, 240, 270}}) {
        ASSERT_TRUE((TestClip{.seconds = 6, .rate = std::to_string(rate)}.Write(in("even.mp4"))));
        // Keeps 30 of 90 pictures, or 90 of 120, and moves their times at random by up to a fifth
        // of the distance between two. At 30 per second the distance is 2000 units, so the shift
        // is up to 400 units, or 6.7 ms. A rate that is derived from a single distance would
        // therefore be wrong.
        ASSERT_EQ(0, RunFFmpeg(Format("-i \"%s\" -vf \"select='lt(mod(n,%d),%d)',settb=1/60000,"
                                      "setpts='PTS+(random(1)*0.4-0.2)*%d'\" -fps_mode passthrough "
                                      "-enc_time_base:v 1:60000 -c:v libx264 \"%s\"",
                                      in("even.mp4").c_str(), period, stored, 60000 / rate,
                                      in("phone.mp4").c_str())));
        // In 5 s at 60 per second there are 300 pictures, of which 90 + 90 + 60 = 240 are stored.
        // The whole film has 360, and three periods give 270. At 30 per second, both hold 60.
        ASSERT_TRUE(EncodePart(in("phone.mp4"), 0, 5000, in("part.mp4"), goOn));
        ASSERT_TRUE(ConvertFilm(in("phone.mp4"), in("film.wmv"), goOn));
        ASSERT_EQ(AviCompression::Complete, (AviCompression{in("phone.mp4"), in("small.avi")}.Run(goOn)));
        for (const auto& [name, count] :
             {std::pair("part.mp4", inPart), {"film.wmv", all}, {"small.avi", all}}) {
            const std::vector<int> numbers = FrameNumbers(in(name));
            // Counts different numbers, because pictures that are repeated to fill the pauses must
            // not make up for lost ones. Of 270, at least 259 are required.
            EXPECT_GE(std::set(numbers.begin(), numbers.end()).size(), size_t(count * 0.96))
                << name << ", of " << count;
        }
    }
}

// H.263 can't number more than 30 pictures per second.
TEST(FilmConverter, SimplePhonesGetNoHigherRateThanTheyPlay)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\fast.mp4", target = recorder.folder.path + "\\film.3gp";
    // Checks the target for half the rate at the same length. It is used for a converted film and
    // for one that is written directly.
    const auto expectHalf = [&] {
        EXPECT_EQ("30/1", ProbeText(target, "v", "stream=avg_frame_rate"));
        EXPECT_NEAR(2, ProbeNumber(target, "v", "stream=duration"), 0.05);
        const std::vector<int> numbers = FrameNumbers(target);
        EXPECT_NEAR(60, numbers.size(), 1);
        // A step of 2 shows that every second picture was left out. Dropping them unevenly could
        // give the same count, but the film would jerk.
        for (size_t i = 1; i < numbers.size(); ++i) EXPECT_EQ(2, numbers[i] - numbers[i - 1]) << i;
    };
    ASSERT_TRUE((TestClip{.seconds = 2, .rate = "60"}.Write(source)));
    ASSERT_TRUE(ConvertFilm(source, target, [](double) { return true; }));
    expectHalf();

    // Here no converter is involved that could lower the rate beforehand: the writer is given 60
    // per second and has to thin out the 120 pictures itself.
    FilmWriter film;
    ASSERT_TRUE(film.Open(target, {320, 240}, 60, 0, 0));
    for (int number = 0; number < 120; ++number) {
        const DibCanvas picture({320, 240});
        std::ranges::copy(TestClipPicture(number, 320, 240), picture.Pixels().begin());
        ASSERT_TRUE(film.AddPicture(picture));
    }
    // The order is fixed: Join runs only if Close has succeeded, and the target is examined after
    // both.
    ASSERT_TRUE(film.Close() && film.Join([](double) { return true; }));
    expectHalf();
}
