// Records with the webcam in the real recorder, together with the screen and alone.
#include <gmock/gmock.h>

#include "audio/camera/resource.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "recfile/recordingreader.h"
#include "recorder/app/resource.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"

using namespace testing;

namespace {

// The settings are written in the constructor, but the recorder is started by each test with
// emplace, so a test can still change settings first. The recorder is the last member and is
// therefore destroyed before the waiting editor and the installation it uses.
struct RecorderWebcam : Test
{
    RecorderWebcam()
    {
        // An area of 320 x 240 pixels.
        SetRecordedRange(product, {100, 100, 420, 340});
        // With 1, a stopped recording goes straight to the editor. With 0, the recorder shows it
        // first, as IsOffWhileTheNewRecordingIsShown needs it.
        SetRecorderSettings(product, "RecordDest", {{"tingzhiluxianghouzanshi", "1"}});
    }
    void RecordFor(int seconds)
    {
        recorder->Press(IDC_RECORD);
        recorder->WaitForTime(seconds);
    }
    // Posts the command instead of clicking, because the panel is hidden.
    void Stop() { PostMessageW(recorder->Panel(), WM_COMMAND, IDC_RECORD, 0); }

    const Installation product;
    WaitingEditor editor;
    std::optional<RunningRecorder> recorder;
};

} // namespace

TEST_F(RecorderWebcam, BesideTheScreenGivesTheEditorTwoFilms)
{
    const PatternCamera camera;
    recorder.emplace(product, editor);
    recorder->Choose(IDC_OUTPUT_FORMAT, 4);
    recorder->Press(IDC_PANEL_WEBCAM);
    RecordFor(3);
    Stop();
    // The editor gets both paths in one text, the screen first and the webcam second.
    const CStringArray files = SplitString(editor.WaitForRecording(), " | ");
    // Must be an assertion that ends the test, because files[1] is read below.
    ASSERT_THAT(files, SizeIs(2));
    // A screen recording with the title Clip comes with Clip_webcam.mp4.
    EXPECT_EQ(GetFileTitleOfPath(files[0]) + "_webcam.mp4", GetFileNameOfPath(files[1]));
    EXPECT_NEAR(ProbeNumber(files[0], "v", "stream=duration"), ProbeNumber(files[1], "v", "stream=duration"),
                1);
    // The camera's pictures carry numbers. A negative one in the list fails the test, so the
    // pattern must be readable in every frame of the film.
    EXPECT_THAT(FrameNumbers(files[1]), AllOf(SizeIs(Gt(10u)), Each(Ge(0))));
}

TEST_F(RecorderWebcam, HasNoSoundIfSoundIsSwitchedOff)
{
    const PatternCamera camera;
    SetRecorderSettings(product, "BaseSettings", {{"tongshiluzhishengyin", "0"}});
    // Asks for sound with the webcam while sound as a whole is switched off. The general setting
    // must win.
    SetRecorderSettings(product, "RecordDest",
                        {{"shexiangtou_LuYin", "1"}}); // the box of the webcam's dialog
    for (const bool isAlone : {false, true}) {
        // In the second round, this destroys the first recorder before it starts another one.
        // WaitForEnd at the end of the loop makes sure that its program has already ended.
        recorder.emplace(product, editor);
        if (isAlone) {
            // Choosing this mode opens a dialog, which has to be answered before the recording can
            // be started.
            recorder->Choose(IDC_CAPTURE_MODE, 3);
            Answer(recorder->Dialog(), IDCANCEL);
        } else {
            recorder->Press(IDC_PANEL_WEBCAM);
        }
        RecordFor(1);
        Stop();
        // There are two films with the screen and one without it. An empty codec name means that
        // the film has no audio stream.
        for (const CString& film : SplitString(editor.WaitForRecording(), " | "))
            EXPECT_EQ("", ProbeText(film, "a", "stream=codec_name")) << film;
        EXPECT_EQ(recorder->WaitForEnd(), 0);
    }
}

TEST_F(RecorderWebcam, IsOffWhileTheNewRecordingIsShown)
{
    const PatternCamera camera;
    // Replaces the value from the constructor, so it has to be written before the recorder starts.
    SetRecorderSettings(product, "RecordDest", {{"tingzhiluxianghouzanshi", "0"}});
    recorder.emplace(product, editor);
    recorder->Press(IDC_PANEL_WEBCAM);
    RecordFor(1);
    // Without this check, the test would also pass if the camera had never been switched on.
    EXPECT_TRUE(PatternCamera::IsOn());
    Stop();
    recorder->WaitForState("Previewing");
    // The camera may go off a little later than the state changes, so this waits instead of
    // checking once.
    EXPECT_TRUE(WaitUntil([] { return !PatternCamera::IsOn(); }));
    PressInPreviewer("Use");
    editor.WaitForRecording();
}

TEST_F(RecorderWebcam, PausesWithTheScreenAndIsSavedAtLogOff)
{
    const PatternCamera camera;
    recorder.emplace(product, editor);
    recorder->Press(IDC_PANEL_WEBCAM);
    // Two seconds are recorded, followed by a pause of at least three. A webcam that ran on during
    // the pause would make its film about three seconds longer than the screen's.
    RecordFor(2);
    recorder->Press(IDC_PAUSE);
    recorder->WaitForState("Paused");
    TakePicture(recorder->Panel(), "recorder-paused-webcam");
    Sleep(3000); // as long as the user likes
    // The recording is neither continued nor stopped before, so logging off alone must finish both
    // files.
    recorder->LogOff();
    const CStringArray files = SplitString(editor.WaitForRecording(), " | ");
    ASSERT_THAT(files, SizeIs(2));
    // Two nearly empty files would also have equal lengths, so the comparison below needs this
    // one.
    EXPECT_GT(ProbeNumber(files[1], "v", "stream=duration"), 1);
    RecordingReader screen;
    ASSERT_TRUE(screen.Open(files[0]));
    // The length of the screen recording is computed from its frames: 30 frames at 15 per second
    // are two seconds.
    EXPECT_NEAR(screen.video.frameCount / screen.video.frameRate,
                ProbeNumber(files[1], "v", "stream=duration"), 0.3);
}

TEST_F(RecorderWebcam, WhenItIsBusyTheScreenCanStillBeRecorded)
{
    PatternCamera camera;
    // Set before the recorder starts, so that the camera is busy from its first attempt.
    camera.SetFault(PatternCamera::Busy);
    recorder.emplace(product, editor);
    recorder->Press(IDC_PANEL_WEBCAM);
    recorder->Press(IDC_RECORD);
    Answer(recorder->Dialog(), IDC_MESSAGE_FIRST); // records without it
    recorder->WaitForTime(1);
    Stop();
    // One path without a separator, so there is no second film.
    EXPECT_THAT(editor.WaitForRecording(), AllOf(Not(IsEmpty()), Not(HasSubstr("|"))));
}

TEST_F(RecorderWebcam, WithoutTheScreenIsAnMp4FileAndSurvivesAMissingCamera)
{
    PatternCamera camera;
    // If the webcam recording had the caption of the screen, the caption would cover every picture.
    SetRecorderSettings(product, "UserInfoEdit",
                        {{"xianshiwenzi", "1"},
                         {"xianshineirong", "Screen"},
                         {"Xzuobiao1", "0"},
                         {"Yzuobiao1", "0"},
                         {"shuipingjuli", "1000"},
                         {"chuizhijuli", "1000"},
                         {"shifouxianshiwenzibeijingse", "1"}});
    // The silent sound device of the tests would be reported after some seconds.
    SetRecorderSettings(product, "BaseSettings", {{"tongshiluzhishengyin", "0"}});
    recorder.emplace(product, editor);
    recorder->Choose(IDC_CAPTURE_MODE, 3);
    const HWND chooser = recorder->Dialog(), sizes = WaitForControl(chooser, IDC_CAMERA_RESOLUTION);
    Click(WaitForControl(chooser, IDC_CAMERA_LIST), {100, 32});
    // The list of sizes is filled only after a camera has been chosen, and selecting an entry
    // before that would have no effect.
    WaitUntil("the sizes", [&] { return SendMessageW(sizes, CB_GETCOUNT, 0, 0) == 3; });
    // The first size is the one that is 320 pixels wide, as the width of the film confirms below.
    SendMessageW(sizes, CB_SETCURSEL, 0, 0);
    TakePicture(chooser, "recorder-camera-select");
    MoveMouseAway();
    Answer(chooser, IDOK);
    // The recorder must tell the user beforehand that the text from the settings will be missing.
    EXPECT_TRUE(
        WaitUntil([&] { return recorder->Text(IDC_STATE_LINE).find("has no time, text") != CString::npos; }));
    TakePicture(recorder->Panel(), "recorder-webcam-without-text");

    RecordFor(2);
    // The camera disappears during the recording. Stop isn't called here: answering the message
    // must be enough to get the film with everything recorded so far.
    camera.SetFault(PatternCamera::Unplugged);
    Answer(recorder->Dialog(), IDCANCEL);
    const CString film = editor.WaitForRecording();
    EXPECT_THAT(film, EndsWith(".mp4"));
    EXPECT_EQ(320, ProbeNumber(film, "v", "stream=width"));
    EXPECT_EQ("15/1", ProbeText(film, "v", "stream=r_frame_rate")) << "the normal quality";
    EXPECT_THAT(FrameNumbers(film), AllOf(SizeIs(Gt(10u)), Each(Ge(0))));
}
