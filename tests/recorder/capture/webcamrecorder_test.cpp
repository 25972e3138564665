/*
 * Records with a WebcamRecorder from a pattern camera and a test microphone, and judges it mostly
 * by the films that it leaves. The pictures carry numbers that follow the camera's time, and the
 * microphone clicks, so FrameNumbers, ClickTimes and SoundDelays can tell from a finished film
 * what was recorded when. A test sets the shared parameters first, then calls Record, and may set
 * or clear faults in the devices while the film is running. Films are probed only after Stop or
 * WaitForEnd. The waits run in real time, so times are compared with tolerances.
 */
#include "audio/camera/webcamrecorder.h"

#include <gmock/gmock.h>

#include "common/files/paths.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/speech.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

using namespace testing;

namespace {

// The order of the members matters: the folder exists before the parameters take its path, and the
// recorder, as the last member, is destroyed first, while the devices and the folder still exist.
struct Webcam : Test
{
    // Without clicks, ClickTimes and SoundDelays would have nothing to find.
    Webcam() { microphone.clicks = true; }
    // Returns while the recording still runs, so the caller has to stop it. A failed ASSERT leaves
    // only this method, and the test goes on after the call.
    void RecordFor(int milliseconds)
    {
        recorder.Record(params);
        ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= milliseconds; })) << recorder.Faults();
    }
    // For recordings that end by themselves, because of a length limit or a fault. The result of
    // the wait is ignored: if it takes too long, Stop ends the recording, and the checks that
    // follow decide.
    void WaitForEnd()
    {
        WaitUntil([&] { return !recorder.IsRunning(); });
        recorder.Stop();
    }
    // Takes "v" or "a" and returns seconds, whereas the recorder counts in milliseconds.
    double Length(const char* stream) const
    {
        return ProbeNumber(recorder.File(), stream, "stream=duration");
    }

    TestRecorder app;
    PatternCamera camera;
    TestMicrophone microphone;
    CaptureParams params{.outputPath = app.folder.path + "\\Я и камера.mp4",
                         .outputMode = CaptureParams::WebcamAlone,
                         .sampleRate = 44100,
                         .channels = 2,
                         .webcamWidth = 320,
                         .webcamHeight = 240,
                         .webcamAudio = true};
    WebcamRecorder recorder;
};

} // namespace

TEST_F(Webcam, PictureAndSoundAreInSync)
{
    RecordFor(4000);
    recorder.Stop();
    EXPECT_EQ("", recorder.Faults());
    ASSERT_EQ(params.outputPath, recorder.File());
    EXPECT_EQ(320, ProbeNumber(recorder.File(), "v", "stream=width"));
    EXPECT_NEAR(Length("v"), Length("a"), 0.05);
    const std::vector<int> numbers = FrameNumbers(recorder.File());
    EXPECT_THAT(numbers, AllOf(SizeIs(Gt(20u)), Each(Ge(0))));
    // The numbers grow by one per tick of the camera, so their difference tells how much time the
    // camera saw pass. A film that plays too fast or too slowly has another length.
    EXPECT_NEAR(Length("v"), (numbers.back() - numbers.front()) * PatternCamera::TickMs / 1000.0, 0.5);
    const std::vector<double> delays = SoundDelays(recorder.File());
    RecordProperty("delays", PrintToString(delays));
    // Four seconds contain about four clicks. Three are enough, because one may be lost at the
    // edge of the film.
    EXPECT_THAT(delays, AllOf(SizeIs(Ge(3u)), Each(DoubleNear(0, 60))));
}

TEST_F(Webcam, BeginsWhenTheMicrophoneIsOpen)
{
    microphone.opensFor = 6000;
    RecordFor(1500);
    recorder.Stop();
    EXPECT_EQ("", recorder.Faults());
    // If the film began before the microphone was open, it would start with seconds of silence.
    // With one click per second, the first must come within 1000 ms, and 100 ms are allowed on
    // top.
    EXPECT_THAT(ClickTimes(recorder.File()), Contains(Lt(1100))) << "There is a click in each second.";
}

// A screen recording pauses, and may get single frames meanwhile.
TEST_F(Webcam, PausesWithTheRecordingThatItAccompanies)
{
    // In this mode the webcam accompanies another recording: the clock from outside decides when
    // the film runs, and the file gets the suffix that is checked below.
    params.outputMode = 0;
    const auto clock = std::make_shared<SessionClock>(SteadyMicroseconds);
    recorder.Record(params, 0, clock);
    // The clock starts only when the camera delivers, otherwise the beginning of the first run
    // would have no picture.
    ASSERT_TRUE(WaitUntil([&] { return recorder.Newest() != nullptr; })) << recorder.Faults();
    // No pause is a whole number of seconds. If one got into the film, the clicks after it would
    // be shifted, by 300 ms after the pause of 700 or 1300, which is far beyond the tolerance of
    // 60.
    for (const int pause : {700, 1300, 200}) {
        clock->Continue();
        // The end is calculated once, when the lambda is created, so this waits for 1.5 s more on
        // the clock and not for a target that moves along.
        ASSERT_TRUE(WaitUntil([&, end = clock->Now() + 1500'000] { return clock->Now() >= end; }));
        clock->Pause();
        Sleep(pause); // as long as the user likes
        clock->Advance(100'000);
    }
    recorder.Stop();
    EXPECT_EQ("", recorder.Faults());
    ASSERT_EQ(params.outputPath + "_webcam.mp4", recorder.File());
    const double length = double(clock->Now()) / Second;
    EXPECT_NEAR(length, Length("v"), 0.05);
    EXPECT_NEAR(length, Length("a"), 0.1);

    // Returns the moment, in milliseconds, that belongs to a position.
    const auto momentOf = [runs = clock->Runs()](double position) {
        // Finds the first run that begins behind the position; the one before it contains the
        // position. Runs count in microseconds and positions in milliseconds. The extra
        // millisecond assigns a position that was rounded down, such as 1599.5 for a run that
        // begins at 1600, to the new run.
        const auto next = std::ranges::find_if(
            runs, [=](const SessionClock::Run& run) { return double(run.position) / 1000 > position + 1; });
        // A position before the first run is treated as part of it, since there is no element in
        // front.
        const SessionClock::Run& run = next == runs.begin() ? *next : next[-1];
        // For a run from 12,300,000 at position 1,600,000, the position 1700 gives 10,700 + 1700 =
        // 12,400 ms, which is 100 ms after the run began.
        return double(run.from - run.position) / 1000 + position;
    };
    const std::vector<double> clicks = ClickTimes(recorder.File());
    EXPECT_THAT(clicks, SizeIs(Ge(3u)));
    // The clicks are expected at the half of each second. The remainder lies between -500 and 500,
    // so a click at 12,470 gives -30 and not 970.
    for (const double click : clicks) EXPECT_NEAR(0, std::remainder(momentOf(click) - 500, 1000), 60);
    const std::vector<int> numbers = FrameNumbers(recorder.File());
    const CString lines = Probe(recorder.File(), "packet=pts_time", "-select_streams v");
    std::vector<double> delays;
    // The n-th time belongs to the n-th number, and the size of the list serves as the index. The
    // text after the nine characters of "pts_time=" is in seconds. The numbers start again after a
    // full round of the camera, so the difference is taken modulo the length of a round.
    for (const CString& line : SplitString(lines, "\n"))
        if (line.starts_with("pts_time=") && delays.size() < numbers.size())
            delays.push_back(std::remainder(momentOf(1000 * std::atof(&line[9])) -
                                                double(numbers[delays.size()]) * PatternCamera::TickMs,
                                            double(PatternCamera::Numbers) * PatternCamera::TickMs));
    EXPECT_THAT(delays, AllOf(SizeIs(Gt(60u)), Each(DoubleNear(0, 200))));
}

TEST_F(Webcam, NoticesAMutedMicrophone)
{
    params.volume = 0;
    recorder.Record(params);
    EXPECT_TRUE(WaitUntil([&] { return recorder.IsMuted(); }));
    params.volume = 100;
    // Starts anew without a Stop in between. The finding of the previous recording must not stick
    // to the new one.
    RecordFor(1000);
    EXPECT_FALSE(recorder.IsMuted());
}

// Some players only show the first piece of a film that consists of several.
TEST_F(Webcam, WritesOnePieceWithTheChosenVolume)
{
    // Records with the given volume and returns the loudest deviation from silence, so that two
    // volumes can be compared as a ratio.
    const auto loudness = [&](int volume) {
        params.volume = volume;
        RecordFor(1800);
        recorder.Stop();
        // An MP4 file that is written in fragments has a "moof" box for each of them, so a
        // finished film in one piece has none.
        EXPECT_EQ(CString::npos, ReadWholeFile(recorder.File())->find("moof"));
        EXPECT_THAT(FrameNumbers(recorder.File()), SizeIs(Gt(10u)));
        const CString raw = app.folder.path + "\\sound.raw";
        RunFFmpeg("-i \"" + recorder.File() + "\" -f u8 -ac 1 \"" + raw + "\"");
        const CString samples = *ReadWholeFile(raw);
        // In unsigned samples of 8 bits, silence is 128, so a peak of 228 gives 100. Without the
        // conversion, a signed char would turn 228 into -28, and the maximum would be wrong.
        return uint8_t(*std::ranges::max_element(samples, {}, [](char one) { return uint8_t(one); })) - 128;
    };
    const int whole = loudness(100);
    EXPECT_NEAR(0.5, double(loudness(50)) / whole, 0.1);
}

TEST_F(Webcam, TheScreenStaysOnWhileItRecords)
{
    // In Wine, the state is that of the process, and not of the thread.
    const auto staysOn = [] {
        // The function returns the previous state. Without ES_CONTINUOUS the call changes nothing
        // lasting, so asking doesn't influence the second check.
        return (SetThreadExecutionState(ES_SYSTEM_REQUIRED) & ES_DISPLAY_REQUIRED) != 0;
    };
    // Clears what was set before, so that a set flag can only come from the recording.
    SetThreadExecutionState(ES_CONTINUOUS);
    RecordFor(200);
    EXPECT_TRUE(staysOn());
    recorder.Stop();
    EXPECT_FALSE(staysOn());
}

TEST_F(Webcam, TakesSizeRateRotationAndLength)
{
    params.webcamWidth = 123; // a size that the camera doesn't offer
    params.webcamQuality = 2;
    params.webcamRotation = 1;
    params.webcamAudio = false;
    // The second argument limits the length in milliseconds, so the recording ends without Stop.
    recorder.Record(params, 1000);
    WaitForEnd();
    // A quarter turn swaps the sides, so the width of the film is the height of the camera's
    // picture.
    EXPECT_EQ(480, ProbeNumber(recorder.File(), "v", "stream=width"));
    EXPECT_NEAR(1, Length("v"), 0.01);
    EXPECT_EQ("", ProbeText(recorder.File(), "a", "stream=codec_name"));
    const CString upright = app.folder.path + "\\upright.mp4";
    // This turns the film back by a quarter, counterclockwise, as the numbers can only be read
    // from upright pictures. Five pictures per second make exactly five of one second.
    RunFFmpeg("-i \"" + recorder.File() + "\" -vf transpose=2 -r 5 \"" + upright + "\"");
    const std::vector<int> numbers = FrameNumbers(upright);
    ASSERT_THAT(numbers, SizeIs(5));
    const CameraPicture& last = *recorder.Newest();
    // Microseconds become ticks, and then the number within a round. The newest picture is still
    // available after the end.
    EXPECT_NEAR(last.time / 1000 / PatternCamera::TickMs % PatternCamera::Numbers, numbers.back(), 500);
}

TEST_F(Webcam, RotatesItsPicturesAgain)
{
    params.webcamAudio = false;
    for (const auto& [quarters, back] : {std::pair(2, "hflip,vflip"), {3, "transpose=1"}}) {
        params.webcamRotation = quarters;
        recorder.Record(params, 200);
        WaitForEnd();
        const CString upright = app.folder.path + "\\upright.mp4";
        RunFFmpeg("-i \"" + recorder.File() + "\" -vf " + back + " \"" + upright + "\"");
        const double now = recorder.Newest()->time / 1000 / PatternCamera::TickMs % PatternCamera::Numbers;
        // The upper limit is the newest picture, and the lower one excludes pictures that are left
        // over from an earlier recording.
        EXPECT_THAT(FrameNumbers(upright), AllOf(Not(IsEmpty()), Each(AllOf(Gt(now - 500), Le(now)))));
    }
}

TEST_F(Webcam, KeepsTheRecordingWhenADeviceIsRemoved)
{
    RecordFor(1600);
    microphone.isLost = true;
    ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= 2500; }));
    camera.SetFault(PatternCamera::Unplugged);
    WaitForEnd();
    EXPECT_THAT(recorder.Faults(),
                AllOf(HasSubstr("The webcam was removed, or has stopped."), HasSubstr("without sound")));
    EXPECT_GE(Length("v"), 2.5);
    // The microphone was lost at about 1.6 s and the film lasts at least 2.5 s. Unless silence
    // fills the rest, the sound would be about 0.9 s too short.
    EXPECT_NEAR(Length("v"), Length("a"), 0.05);
    EXPECT_THAT(ClickTimes(recorder.File()), Not(IsEmpty()));
}

TEST_F(Webcam, HasSoundAsSoonAsAnotherProgramReleasesTheMicrophone)
{
    microphone.isBusy = true;
    RecordFor(1500);
    EXPECT_TRUE(recorder.IsSilent());
    EXPECT_FALSE(recorder.HasOpenedSound());
    microphone.isBusy = false;
    ASSERT_TRUE(
        WaitUntil([&, end = recorder.Milliseconds() + 2500] { return recorder.Milliseconds() >= end; }));
    EXPECT_FALSE(recorder.IsSilent());
    recorder.Stop();
    // The silence before the microphone was opened must have its true length, otherwise these
    // later clicks would be shifted against the pictures.
    EXPECT_THAT(SoundDelays(recorder.File()), AllOf(SizeIs(Ge(2u)), Each(DoubleNear(0, 60))));
}

// A phone that serves as the webcam may lose its network, and then stays connected, but sends no pictures.
TEST_F(Webcam, GoesOnWhenThePicturesAreBack)
{
    RecordFor(1500);
    camera.SetFault(PatternCamera::Slow);
    ASSERT_TRUE(WaitUntil([&] { return recorder.IsCameraAway(); })) << recorder.Faults();
    Sleep(1500);
    camera.SetFault(nullptr);
    ASSERT_TRUE(WaitUntil([&] { return !recorder.IsCameraAway(); }));
    ASSERT_TRUE(recorder.IsRunning());
    ASSERT_TRUE(
        WaitUntil([&, end = recorder.Milliseconds() + 2500] { return recorder.Milliseconds() >= end; }));
    recorder.Stop();
    EXPECT_NEAR(Length("v"), Length("a"), 0.1);
    // Clicks from the time without pictures have none to match, so only two of them have to be in
    // sync, and the others may deviate.
    EXPECT_THAT(SoundDelays(recorder.File()), Contains(DoubleNear(0, 60)).Times(Ge(2)));
}

// Its pictures can't be used, so the film would stand still without a word.
TEST_F(Webcam, IsStillMissingIfItReturnsWithAnotherSize)
{
    RecordFor(500);
    camera.SetFault(PatternCamera::Unplugged);
    // Also waits until the camera is closed. Otherwise the next wait could see the old connection
    // and end before the camera was opened again.
    ASSERT_TRUE(WaitUntil([&] { return recorder.IsCameraAway() && !PatternCamera::IsOn(); }));
    camera.SetFault(PatternCamera::Wide);
    ASSERT_TRUE(WaitUntil([] { return PatternCamera::IsOn(); }));
    Sleep(1000); // while it sends some pictures
    EXPECT_TRUE(recorder.IsCameraAway());
    WaitForEnd();
    EXPECT_THAT(recorder.Faults(), HasSubstr("The webcam was removed, or has stopped."));
}

TEST_F(Webcam, GoesOnWhenALooseCableIsBack)
{
    RecordFor(1500);
    camera.SetFault(PatternCamera::Unplugged);
    ASSERT_TRUE(WaitUntil([&] { return recorder.IsCameraAway(); }));
    Sleep(2000); // until the user has noticed it
    camera.SetFault(nullptr);
    ASSERT_TRUE(WaitUntil([&] { return !recorder.IsCameraAway(); }));
    ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= 6500; }));
    recorder.Stop();
    EXPECT_EQ("", recorder.Faults());
    EXPECT_NEAR(Length("v"), Length("a"), 0.05);
    // In 6.5 s there are at least five clicks, and those after the interruption must be as exact
    // as those before it.
    EXPECT_THAT(SoundDelays(recorder.File()), AllOf(SizeIs(Ge(5u)), Each(DoubleNear(0, 60))));
}

// Beside the screen, the webcam must not be missing for the rest of the lesson.
TEST_F(Webcam, ReturnsToAScreenRecordingAtAnyTime)
{
    params.outputMode = 0;
    // A camera that sends nothing is opened again after ten seconds, and then also sends nothing.
    for (const auto& [fault, until] :
         {std::pair(PatternCamera::Unplugged, 13'000), {PatternCamera::Slow, 24'000}}) {
        SCOPED_TRACE(Narrow(fault));
        const auto clock = std::make_shared<SessionClock>(SteadyMicroseconds);
        recorder.Record(params, 0, clock);
        ASSERT_TRUE(WaitUntil([&] { return recorder.Newest() != nullptr; })) << recorder.Faults();
        clock->Continue();
        ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= 1500; }));
        camera.SetFault(fault);
        // The film has to go on without pictures, whereas a film of the webcam alone ends. If a
        // silent camera is opened again after ten seconds, this happens at about 11.5 and 21.5 s,
        // so 24 s lies behind both attempts.
        ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= until; })) << "The film doesn't go on.";
        EXPECT_TRUE(recorder.IsCameraAway());
        camera.SetFault(nullptr);
        ASSERT_TRUE(WaitUntil([&] { return !recorder.IsCameraAway(); }));
        ASSERT_TRUE(
            WaitUntil([&, end = recorder.Milliseconds() + 2500] { return recorder.Milliseconds() >= end; }));
        clock->Pause(); // as the recording of the screen does before it waits for the webcam
        recorder.Stop();
        EXPECT_THAT(recorder.Faults(), HasSubstr("removed for a while"));
        EXPECT_NEAR(double(clock->Now()) / Second, Length("v"), 0.1);
        EXPECT_NEAR(Length("v"), Length("a"), 0.1);
        EXPECT_THAT(SoundDelays(recorder.File()),
                    AllOf(SizeIs(Ge(2u)), Contains(DoubleNear(0, 60)).Times(Ge(2))));
    }
}

TEST_F(Webcam, KeepsTheTimeDuringWhichTheDiskDoesntRespond)
{
    params.webcamAudio = false;
    // Delays the answer about the disk by three seconds, which must nevertheless appear in the
    // film, although only 200 ms are asked for. The large result keeps the film in one file.
    recorder.largestFileIn = [](std::string_view) -> int64_t {
        Sleep(3000);
        return 1'000'000'000;
    };
    RecordFor(200);
    recorder.Stop();
    EXPECT_GE(Length("v"), 2.5);
}

// As on a FAT32 disk, where a file can have up to 4 GB.
TEST_F(Webcam, GoesOnInAnotherFileBeforeTheFirstIsTooLarge)
{
    recorder.largestFileIn = [](std::string_view) -> int64_t { return 40'000; };
    const CString second = WithoutExtension(params.outputPath) + "_2.mp4";
    recorder.Record(params);
    ASSERT_TRUE(WaitUntil([&] { return FileExists(second); })) << recorder.Faults();
    const int64_t before = recorder.Milliseconds();
    ASSERT_TRUE(WaitUntil([&] { return recorder.Milliseconds() >= before + 2500; }));
    recorder.Stop();
    EXPECT_THAT(recorder.Faults(), HasSubstr(second));
    double length = 0;
    int last = 0;
    size_t clicks = 0;
    CString file = params.outputPath;
    // Goes through the first file, then "_2", "_3" and so on, until a name doesn't exist.
    for (int part = 2; FileExists(file); file = NameOfPart(params.outputPath, part++)) {
        SCOPED_TRACE(file);
        EXPECT_EQ(CString::npos, ReadWholeFile(file)->find("moof"));
        const std::vector<double> delays = SoundDelays(file);
        EXPECT_THAT(delays, Each(DoubleNear(0, 60)));
        clicks += delays.size();
        const std::vector<int> numbers = FrameNumbers(file);
        ASSERT_THAT(numbers, Not(IsEmpty()));
        // Compares the last picture of a file with the first of the next one: fewer than 30 ticks
        // may be lost in the change. Zero marks the first file, which has no predecessor.
        EXPECT_TRUE(last == 0 || numbers.front() - last < 30) << last << " " << numbers.front();
        last = numbers.back();
        length += ProbeNumber(file, "v", "stream=duration");
    }
    EXPECT_NEAR(double(recorder.Milliseconds()) / 1000, length, 0.1);
    // A length of 4.8 s requires 4 - 1 = 3 clicks. The film is longer than 2.5 s, so the
    // subtraction can't go below zero.
    EXPECT_GE(clicks, size_t(length) - 1);
}

TEST_F(Webcam, ReportsWhyNothingWasRecorded)
{
    // Runs a recording that has to fail, and returns the reason. No file may remain, not even an
    // empty one.
    const auto fault = [&](const CaptureParams& used) {
        recorder.Record(used);
        WaitForEnd();
        EXPECT_EQ("", recorder.File());
        EXPECT_FALSE(FileExists(used.outputPath));
        return recorder.Faults();
    };
    CaptureParams second = params, nowhere = params;
    // There is only one camera, at place 0. Without a name the message is a general one, and with
    // a name it says that the chosen camera is missing.
    second.webcamDevice = 1;
    nowhere.outputPath = app.folder.path + "\\missing\\film.mp4";
    EXPECT_EQ("No webcam was found.", fault(second));
    second.webcamName = "Another camera";
    EXPECT_THAT(fault(second), StartsWith("The chosen webcam is not connected."));
    const CString cause = fault(nowhere);
    EXPECT_THAT(cause, StartsWith("Failed to write file."));
    EXPECT_EQ(cause, recorder.Faults()) << "several windows show it";
    camera.SetFault(PatternCamera::Busy);
    EXPECT_THAT(fault(params), HasSubstr("Another program may be using it."));
}

TEST_F(Webcam, IsFoundAtAnotherPlaceInTheList)
{
    // The place is wrong, but the name is right, and the name decides.
    params.webcamDevice = 1;
    params.webcamName = "Pattern camera";
    params.webcamAudio = false;
    recorder.Record(params, 200);
    WaitForEnd();
    EXPECT_EQ("", recorder.Faults());
    EXPECT_NE("", recorder.File());
}

TEST_F(Webcam, UsesTheSecondFormatIfTheFirstCannotBeDecoded)
{
    camera.SetFault(PatternCamera::Unknown);
    params.webcamAudio = false;
    recorder.Record(params, 500);
    WaitForEnd();
    EXPECT_EQ("", recorder.Faults());
    EXPECT_EQ(320, ProbeNumber(recorder.File(), "v", "stream=width"));
    EXPECT_THAT(FrameNumbers(recorder.File()), AllOf(Not(IsEmpty()), Each(Ge(0))));
}

TEST_F(Webcam, ConvertsFormatsForWhichWindowsHasNoConverter)
{
    params.webcamAudio = false;
    for (const wchar_t* const format : {PatternCamera::Nv12, PatternCamera::Mjpg, PatternCamera::Wide}) {
        SCOPED_TRACE(Narrow(format));
        camera.SetFault(format);
        recorder.Record(params, 500);
        WaitForEnd();
        EXPECT_EQ("", recorder.Faults());
        // Comparing the pointers is enough, because the loop copies them from these same
        // constants.
        EXPECT_EQ(format == PatternCamera::Wide ? 960 : 320,
                  ProbeNumber(recorder.File(), "v", "stream=width"));
        EXPECT_THAT(FrameNumbers(recorder.File()), AllOf(Not(IsEmpty()), Each(Ge(0))));
    }
}

TEST_F(Webcam, AHungDriverDoesntBlock)
{
    RecordFor(500);
    camera.SetFault(PatternCamera::Stuck);
    recorder.Stop();
    EXPECT_GE(Length("v"), 0.5);
}

TEST_F(Webcam, AnotherOneIsChosenWhileTheFirstDoesntRespond)
{
    // With an unlimited time for closing, the hung camera isn't given up during this test. The
    // value is static and therefore has to be restored for other tests.
    const DWORD before = std::exchange(WebcamCapture::longestClose, INFINITE);
    WebcamCapture capture;
    const auto isRunning = [&] { return capture.GetState() == WebcamCapture::Running; };
    capture.Start(0, {});
    ASSERT_TRUE(WaitUntil(isRunning));
    camera.SetFault(PatternCamera::Stuck);
    // None of these calls may wait for the hung camera. The state stays at Opening until the
    // camera responds again.
    for (int choice = 0; choice < 3; ++choice) capture.Start(0, {});
    EXPECT_EQ(WebcamCapture::Opening, capture.GetState());
    camera.SetFault(nullptr);
    EXPECT_TRUE(WaitUntil(isRunning));
    WebcamCapture::longestClose = before;
}

TEST(WebcamFile, IsReportedToTheUserIfItDoesntReachTheEditor)
{
    QuietRecorder app;
    SharedBlock editor;
    ASSERT_TRUE(editor.Create());
    // The path of the recording has 3 + 250 + 4 = 257 characters and that of the webcam 3 + 250 +
    // 11 = 264. The editor gets the first, and the user has to be told about the second.
    const CString recording = "C:\\" + CString(250, 'x');
    app.HandBack(recording + ".wqz | " + recording + "_webcam.mp4");
    EXPECT_EQ(recording + ".wqz", editor.TakeRecording());
    EXPECT_EQ("The webcam recording was saved as " + recording + "_webcam.mp4\n", app.messages);
}
