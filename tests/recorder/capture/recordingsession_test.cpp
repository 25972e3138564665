/*
 * Records short sessions and reads the files back, comparing picture numbers and the times of
 * clicks in the sound with those that the passed time must give. Most tests set the settings and
 * hooks of a CaptureFixture first, then call Start, move time with Pass or Skip, and read the
 * files only after Finish. At the usual rate a picture lasts 100 ms and Start already takes
 * picture 0, so Pass(19) ends with 20 pictures, or 2 seconds. Clicks belong to pictures 5, 15, 25
 * and so on. Some tests replace the target through makeTarget to delay writing or to force a new
 * part.
 */
#include "tests/recorder/capture/capturefixture.h"

#include <random>
#include <set>

#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "recorder/capture/writing/filmtarget.h"
#include "recorder/capture/writing/ownformattarget.h"
#include "tests/support/media.h"
#include "tests/support/speech.h"
#include "tests/support/waiting.h"

struct FormatCase
{
    OutputFormat format;
    bool sound;
    const char* streams; // codecs and size in the names of ffprobe; null skips this check
    // May be left out for a case without sound, because the tolerance is read only when clicks are
    // compared.
    double within;       // tolerance in milliseconds; not all formats store the delay of their encoder
};
using SessionFormat = testing::TestWithParam<FormatCase>;
INSTANTIATE_TEST_SUITE_P(Every, SessionFormat,
                         testing::ValuesIn(std::vector<FormatCase>{
                             {OutputFormat::Wqz, true, nullptr, 2},
                             {OutputFormat::Mp4, true, "h264 320 240 aac", 2},
                             {OutputFormat::Mp4, false, "h264 320 240"},
                             {OutputFormat::Avi, true, "mpeg4 320 240 mp3", 30},
                             {OutputFormat::Wmv, true, "wmv2 320 240 wmav2", 50},
                             {OutputFormat::Flv, true, "flv1 320 240 mp3", 30},
                             {OutputFormat::ThreeGp, true, "h263 352 288 amr_nb", 30}}),
                         [](const auto& info) {
                             // The names must be unique within the suite. Mp4 occurs twice, so its
                             // case without sound gets the ending "Silent".
                             return InfoOf(info.param.format).key + CString(info.param.sound ? "" : "Silent");
                         });

TEST_P(SessionFormat, HasAllFramesAndItsSoundInSync)
{
    const FormatCase& one = GetParam();
    CaptureFixture fixture(one.format);
    // The odd size shows how the formats adapt it: h264, mpeg4, wmv2 and flv1 are expected to
    // store 320 x 240, while h263, which has a few fixed sizes, gets 352 x 288.
    fixture.size = {321, 241};
    fixture.settings.recordSound = one.sound;
    fixture.Start();
    fixture.Pass(19);
    const RecordingResult& result = fixture.Finish();
    const CString& path = fixture.settings.recordingPath;
    EXPECT_EQ(result.ending, RecordingResult::Stopped);
    EXPECT_EQ(result.files, CStringArray{path});
    // Only the recording itself may remain in the folder, so a temporary file that was left behind
    // fails here.
    EXPECT_EQ(NamesIn(fixture.settings.outputFolder), CString("take") + InfoOf(one.format).extension);
    EXPECT_EQ(NumbersIn(path), Counting(0, 19));
    if (one.sound) {
        EXPECT_TRUE(AreNear(ClicksIn(path), {500, 1500}, one.within));
    }
    if (!one.streams) return;
    CString streams;
    // Each line has the form "codec_name=h264". The part after '=' is joined with spaces, video
    // first and then audio, which gives "h264 320 240 aac". A film without sound adds nothing from
    // the second probe.
    for (const CString& line :
         SplitAnyOfToList(Probe(path, "stream=codec_name,width,height", "-select_streams v") + "\n" +
                              Probe(path, "stream=codec_name", "-select_streams a"),
                          "\r\n", true))
        streams += (streams.empty() ? "" : " ") + line.substr(line.find('=') + 1);
    EXPECT_EQ(streams, one.streams);
    // The answer begins with "duration=", which has 9 characters. 20 pictures of 100 ms last 2
    // seconds.
    EXPECT_NEAR(std::atof(Probe(path, "format=duration").substr(9).c_str()), 2, 0.2);
}

TEST(RecordingSession, EverySoundFormatKeepsItsTime)
{
    // Only the first entry of the inner list names its type, and the others are converted to it.
    // Together there are six recordings, each with the pictures 0 to 9 and therefore a single
    // click at 500 ms.
    for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4})
        for (const auto& [rate, bits, plain] :
             {std::tuple(8000, 8, false), {11025, 16, false}, {22050, 8, true}}) {
            CaptureFixture fixture(format);
            fixture.settings.sampleRate = rate;
            fixture.settings.bitsPerSample = bits;
            fixture.settings.uncompressedSound = plain;
            fixture.Start();
            fixture.Pass(9);
            fixture.Finish();
            EXPECT_TRUE(AreNear(ClicksIn(fixture.settings.recordingPath), {500}, 5))
                << rate << " " << int(format);
        }
}

TEST(RecordingSession, BeginsWhenTheMicrophoneIsOpen)
{
    CaptureFixture fixture;
    // The sound starts half a second late. As the click is still expected at 500 ms in the file,
    // the time of the recording has to count from the opening of the microphone and not from
    // Start.
    fixture.soundOpensFor = 500;
    fixture.Start();
    fixture.Pass(12);
    EXPECT_FALSE(fixture.recordedBeforeSound);
    EXPECT_TRUE(AreNear(ClicksIn(fixture.Finish().files.at(0)), {500}, 3));
}

// The user begins to speak when the panel says that it records.
TEST(RecordingSession, LosesNoWordOfASlowMicrophone)
{
    for (const int opensFor : {2500, 6000}) {
        SCOPED_TRACE(opensFor);
        // This test runs a session of its own with a screen source, without the fixture and its
        // Pass and Skip.
        TestMicrophone microphone;
        microphone.clicks = true;
        microphone.opensFor = opensFor;
        QuietRecorder recorder;
        recorder.settings.recordingPath = recorder.folder.path + "\\take.wqz";
        RecordingSession session(recorder.settings, {std::make_unique<ScreenSource>(CRect(0, 0, 320, 240))});
        session.Start();
        ASSERT_TRUE(WaitUntil([&] { return session.GetState() == RecordingSession::Recording; }));
        // One and a half seconds are enough to contain a click, wherever in the second the
        // recording begins.
        ASSERT_TRUE(WaitUntil([&] { return session.Milliseconds() >= 1500; }));
        session.Stop();
        WaitForSingleObject(session.Finished(), INFINITE);
        EXPECT_FALSE(session.Result().lostSound);
        const std::vector<double> clicks = ClicksIn(recorder.settings.recordingPath);
        ASSERT_FALSE(clicks.empty());
        // If the time before the microphone opened were stored as silence, the first click would
        // come after 2500 or 6000 ms. The extra 100 ms allow for inaccuracy.
        EXPECT_LT(clicks[0], 1100) << "There is a click in each second.";
    }
}

TEST(RecordingSession, PausesAndStandbyAreNotRecorded)
{
    CaptureFixture fixture;
    fixture.Start();
    RecordingSession& session = *fixture.session;
    // Lets the given number of frames pass during a pause and then takes a single picture, which
    // has the number of the last frame passed. After Pass(7), a pause of 10 frames skips the
    // pictures 8 to 16 and stores 17.
    const auto pause = [&](int frames, bool takesOne) {
        session.Pause();
        fixture.Pass(frames);
        if (takesOne) {
            // The time has to be read before the request, because the picture is taken later and
            // the loop recognises it by the change of the recorded time.
            const int64_t before = session.Milliseconds();
            session.RecordOneFrame();
            while (session.Milliseconds() == before) Sleep(1);
            fixture.Skip(0);
        }
        session.Continue();
    };
    fixture.Pass(7);
    pause(10, true); // the sound during the pause would contain a click
    fixture.Pass(2);
    pause(1, true);
    fixture.Pass(1);
    pause(2, true);
    fixture.Pass(3);
    session.AddMark();
    // An hour of standby is 36000 frames: the last picture before it is 26, so the next one is
    // 36027.
    fixture.Skip(3600 * Second);
    fixture.Pass(11);
    const RecordingResult& result = fixture.Finish();

    // 8 pictures come from the beginning, 5 from 17 to 21, 4 from 23 to 26 and 11 after standby.
    // Picture 25 is therefore at index 15, or 1500 ms, and picture 36035 at index 25, or 2500 ms.
    std::vector<int> expected = Counting(0, 7);
    for (const auto& more : {Counting(17, 21), Counting(23, 26), Counting(36027, 36037)})
        expected.insert(expected.end(), more.begin(), more.end());
    EXPECT_EQ(NumbersIn(result.files.at(0)), expected);
    // These are the clicks of the pictures 5, 25 and 36035.
    EXPECT_TRUE(AreNear(ClicksIn(result.files[0]), {500, 1500, 2500}, 2));
    EXPECT_EQ(result.missedFrames, 0);
    // The mark is set at picture 26, which has the index 16 in the file and so the time 1.60.
    EXPECT_EQ(ReadTextFile(MarksFileOf(result.files[0])), "0:0:1.60\r\n");
}

namespace {

// Holds up the writing of frames for as long as writerIsStuck is set, then passes them on to the
// real target. The flag must be cleared before Finish, or the waiting frame is never written.
template<class Target>
struct Stuck : Target
{
    // The type of the place is left open because FilmTarget takes a size and OwnFormatTarget a
    // rectangle.
    Stuck(CaptureFixture& fixture, auto place) : Target(fixture.settings, place), fixture(fixture) {}
    RecordingTarget::Result AddFrame(const CapturedFrame& frame) override
    {
        while (fixture.writerIsStuck) Sleep(1);
        return Target::AddFrame(frame);
    }
    CaptureFixture& fixture;
};

} // namespace

TEST(RecordingSession, ASlowWriterOnlyLosesPictures)
{
    for (const OutputFormat format :
         {OutputFormat::Wqz, OutputFormat::Mp4, OutputFormat::Wmv, OutputFormat::Avi}) {
        SCOPED_TRACE(InfoOf(format).key);
        CaptureFixture fixture(format);
        fixture.writerIsStuck = true;
        // Collects the addresses of the canvases that are drawn on, so its size tells how many
        // different ones the session uses while nothing is written.
        std::set<const DibCanvas*> pictures;
        fixture.change = [&](const DibCanvas& picture) { pictures.insert(&picture); };
        fixture.sources.makeTarget = [&]() -> std::unique_ptr<RecordingTarget> {
            if (InfoOf(format).isEncoded) return std::make_unique<Stuck<FilmTarget>>(fixture, fixture.size);
            return std::make_unique<Stuck<OwnFormatTarget>>(fixture, CRect({}, fixture.size));
        };
        fixture.Start();
        fixture.Pass(30);
        fixture.Skip(Second); // the capture thread is also late
        fixture.writerIsStuck = false;
        fixture.Skip(0);
        fixture.Pass(1);
        const RecordingResult& result = fixture.Finish();
        const CString& path = result.files.at(0);

        EXPECT_LE(pictures.size(), 16u);
        // The pictures 0 to 15 fill the 16 canvases. Pass(30) and the skipped second lead to
        // picture 40, so 16 to 40 are lost, which makes 25.
        EXPECT_EQ(result.missedFrames, 25);
        // The sound must be complete although pictures are missing: 42 frames last 4.2 seconds and
        // contain four clicks.
        EXPECT_TRUE(AreNear(ClicksIn(path), {500, 1500, 2500, 3500}, 50));
        // Films don't store most of the repeated pictures, but show the next one at the right time.
        std::vector<int> expected = Counting(0, 15);
        // The own format repeats picture 15 up to index 40, so 41 entries come before picture 41.
        // In films, only 5 repetitions are expected after the first 16 pictures.
        expected.resize(InfoOf(format).isEncoded ? 21 : 41, 15);
        expected.push_back(41);
        EXPECT_EQ(NumbersIn(path), expected);
        if (!InfoOf(format).isEncoded) continue;
        const CString times = Probe(path, "packet=dts_time", "-select_streams v");
        // The last packet must have the time of picture 41, which is 4.1 seconds, even though
        // fewer packets precede it.
        EXPECT_NEAR(std::atof(times.substr(times.rfind('=') + 1).c_str()), 4.1, 0.05);
    }
}

TEST(RecordingSession, PartsContainEveryFrameOnce)
{
    for (const CString reason : {"size", "full", "film"}) {
        SCOPED_TRACE(reason);
        CaptureFixture fixture(reason == "film" ? OutputFormat::Avi : OutputFormat::Wqz);
        // For "full", the value 1 means a minute, which 30 pictures of 100 ms don't reach, so only
        // the frame limit begins new parts.
        fixture.settings.splitBySize = reason != "full";
        fixture.settings.splitValue = 1;
        fixture.size = {640, 480};
        std::mt19937 random;
        fixture.change = [&](const DibCanvas& picture) {
            // Noise compresses badly and lets the file grow to the size limit. Changing the lowest
            // bit of each channel is enough in the own format, but the lossy codec of the film
            // needs stronger noise.
            for (uint32_t& pixel : picture.Pixels())
                pixel ^= random() & (reason == "film" ? 0x3F3F3F : 0x010101);
        };
        if (reason == "full")
            fixture.sources.makeTarget = [&] {
                auto target = std::make_unique<OwnFormatTarget>(fixture.settings, CRect({}, fixture.size));
                target->writer.frameLimit = 13;
                return target;
            };
        fixture.Start();
        fixture.Pass(29);
        const RecordingResult& result = fixture.Finish();

        EXPECT_EQ(result.ending, RecordingResult::Stopped);
        ASSERT_GE(result.files.size(), 2u);
        EXPECT_TRUE(WithoutExtension(result.files[1]).ends_with("take_2"));
        std::vector<int> numbers;
        std::vector<double> clicks;
        for (const CString& part : result.files) {
            // At this point, numbers holds only the pictures of the earlier parts, so its size
            // times 100 ms is the beginning of this part. The clicks must therefore be added
            // before the numbers.
            for (const double click : ClicksIn(part)) clicks.push_back(click + 100 * numbers.size());
            for (const int number : NumbersIn(part)) numbers.push_back(number);
        }
        EXPECT_EQ(numbers, Counting(0, 29));
        EXPECT_TRUE(AreNear(clicks, {500, 1500, 2500}, 30));
    }
}

// On a slow disk, this takes longer than pictures can wait, because the sound of hours is copied.
TEST(RecordingSession, PicturesDontWaitUntilAFullPartIsClosed)
{
    struct SlowlyClosed : OwnFormatTarget
    {
        SlowlyClosed(CaptureFixture& fixture, std::atomic<bool>& mayClose)
            : OwnFormatTarget(fixture.settings, CRect({}, fixture.size)), mayClose(mayClose)
        {
            writer.frameLimit = 13;
        }
        // Closing doesn't end until the test allows it, which imitates a slow disk.
        bool Close() override
        {
            while (!mayClose) Sleep(1);
            return OwnFormatTarget::Close();
        }
        std::atomic<bool>& mayClose;
    };
    // Declared before the fixture so that it is destroyed after it, because the targets keep a
    // reference to it.
    std::atomic<bool> mayClose = false;
    CaptureFixture fixture;
    fixture.writerIsStuck = true; // the test itself waits for it
    fixture.sources.makeTarget = [&] { return std::make_unique<SlowlyClosed>(fixture, mayClose); };
    fixture.Start();
    const auto isWritten = [&] { return fixture.session->UnwrittenFrames() == 0; };
    // The first part is full after the pictures 0 to 12 and can't be closed yet. Each later
    // picture must still be written before the next one is passed. The loop ends at a failure
    // instead of leaving the test, so that mayClose is still set.
    for (int frame = 1; frame < 25 && !testing::Test::HasFailure(); ++frame) {
        fixture.Pass(1);
        EXPECT_TRUE(WaitUntil(isWritten)) << frame;
    }
    // Must come before Finish, which would otherwise wait for a part that can't be closed.
    mayClose = true;
    const RecordingResult& result = fixture.Finish();
    EXPECT_EQ(result.ending, RecordingResult::Stopped);
    ASSERT_EQ(result.files.size(), 2u);
    EXPECT_EQ(NumbersIn(result.files[0]), Counting(0, 12));
    EXPECT_EQ(NumbersIn(result.files[1]), Counting(13, 24));
    EXPECT_TRUE(AreNear(ClicksIn(result.files[0]), {500}, 5));
}

// During a pause, there are single pictures but no sound that a full part could wait for.
TEST(RecordingSession, KeepsEveryPictureOfAPauseInWhichANewPartBegins)
{
    CaptureFixture fixture;
    fixture.writerIsStuck = true; // the test itself waits for it
    fixture.sources.makeTarget = [&] {
        auto target = std::make_unique<OwnFormatTarget>(fixture.settings, CRect({}, fixture.size));
        target->writer.frameLimit = 13;
        return target;
    };
    fixture.Start();
    RecordingSession& session = *fixture.session;
    const auto isWritten = [&] { return session.UnwrittenFrames() == 0; };
    fixture.Pass(5);
    session.Pause();
    // Takes the pictures 6 to 45 one by one. With 13 pictures in a part, several parts begin
    // within the pause.
    for (int i = 0; i < 40; ++i) {
        fixture.Pass(1);
        const int64_t before = session.Milliseconds();
        session.RecordOneFrame();
        while (session.Milliseconds() == before) Sleep(1);
        fixture.Skip(0);
        ASSERT_TRUE(WaitUntil(isWritten));
    }
    session.Continue();
    fixture.Pass(15);
    const RecordingResult& result = fixture.Finish();
    EXPECT_EQ(result.ending, RecordingResult::Stopped);
    EXPECT_EQ(result.missedFrames, 0);
    std::set<int> numbers;
    std::vector<double> clicks;
    int frames = 0;
    for (const CString& part : result.files) {
        for (const double click : ClicksIn(part)) clicks.push_back(click + 100 * frames);
        for (const int number : NumbersIn(part)) ++frames, numbers.insert(number);
    }
    EXPECT_EQ(frames, result.frames);
    // The set drops repeated numbers, so it is smaller than the count as soon as a picture occurs
    // twice.
    EXPECT_EQ(int(numbers.size()), frames) << "no picture is missing or repeated";
    // The pause begins at picture 5 and ends at picture 45, so the first click after it is at 4500
    // ms.
    EXPECT_TRUE(AreNear(clicks, {4500, 5500}, 5)) << "the sound continues in the right part";
}

// Their silence comes at once when the user continues, but the next frame that takes it comes later.
TEST(RecordingSession, GoesOnAfterManySingleFrames)
{
    CaptureFixture fixture;
    fixture.settings.frameRate = 1;
    fixture.Start();
    RecordingSession& session = *fixture.session;
    session.Pause();
    for (int frame = 1; frame <= 70; ++frame) {
        session.RecordOneFrame();
        // At one frame per second, each single picture adds 1000 ms.
        ASSERT_TRUE(WaitUntil([&] { return session.Milliseconds() == 1000 * frame; }));
    }
    session.Continue();
    // Time moves in steps of 100 ms, so ten steps lie between two frames, and three more frames
    // are taken.
    for (int i = 0; i < 30; ++i) fixture.Skip(Second / 10);
    const RecordingResult& result = fixture.Finish();
    EXPECT_EQ(result.ending, RecordingResult::Stopped);
    // One picture comes from Start, 70 from the pause and 3 from the time after it.
    EXPECT_EQ(result.frames, 74);
}

TEST(RecordingSession, APartThatBeginsWithAStillPictureContainsIt)
{
    CaptureFixture fixture;
    fixture.settings.recordVideo = false;
    fixture.settings.frameRate = 1;
    fixture.settings.splitValue = 1; // minutes
    fixture.settings.recordSound = false;
    fixture.Start();
    // 63 pictures at one per second: the first minute takes 60 of them, and 3 remain for the
    // second part.
    fixture.Pass(62);
    const RecordingResult& result = fixture.Finish();
    ASSERT_EQ(result.files.size(), 2u);
    // Without video the first picture stays, so its number 0 is repeated. The round brackets
    // matter here, as braces would make a list of the two values 60 and 0.
    EXPECT_EQ(NumbersIn(result.files[0]), std::vector(60, 0));
    EXPECT_EQ(NumbersIn(result.files[1]), std::vector(3, 0));
}
