/*
 * Records with simulated devices in the voice and webcam pages and in the windows for the same
 * purpose, and checks the clip box, the files on the disk and the messages. A test creates its
 * devices before it presses Record, and registers dialog steps and answers before the command that
 * needs them. Flags such as isHeld and isLost change the microphone in the middle of a recording.
 * Where a stop waits for a device, a posted step runs during the wait and ends it. Work that
 * outlives its window is joined before the folder is listed.
 */
#include <gmock/gmock.h>

#include "audio/camera/cameraselectdialog.h"
#include "audio/camera/resource.h"
#include "audio/voice/resource.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "editor/app/resource.h"
#include "editor/panels/recording/newclips.h"
#include "editor/panels/recording/resource.h"
#include "editor/panels/resource.h"
#include "editor/places.h"
#include "editor/project/notices.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "tests/editor/openeditor.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/picture.h"
#include "tests/support/speech.h"
#include "tests/support/waiting.h"

using namespace testing;

namespace {

// A disabled button would ignore the click, and the test would go on with nothing done, so this is
// checked first. The click is sent and not posted: its handler has finished when this returns. The
// assertion leaves only this function, not the test that called it.
void Press(const CWnd& dialog, int id)
{
    ASSERT_TRUE(IsWindowEnabled(dialog.Item(id))) << id;
    SendMessageW(dialog.Item(id), BM_CLICK, 0, 0);
}

// Texts are compared character by character. That gives the order of times as long as they have
// the same number of digits: "0:00:03" is at least "0:00:02".
void WaitForText(const CWnd& dialog, int id, const CString& least)
{
    EXPECT_TRUE(WaitUntil([&] { return dialog.ItemText(id) >= least; })) << dialog.ItemText(id);
}

// The status begins with "No sound" if the film is recorded without any. The time still ends with
// ":00" during the first second, so after this wait the film has at least one second.
void WaitForFilm(const CWnd& dialog)
{
    WaitUntil([&] {
        const CString status = dialog.ItemText(IDC_WEBCAM_STATUS);
        const bool isRecording = status.starts_with("Recording") || status.starts_with("No sound");
        return isRecording && !status.ends_with(":00");
    });
}

// The editor is a base class here, so the tests use its answers, messages and folders like members
// of their own.
struct RecordingPages : Test, OpenEditor
{
    // Opens a page and returns the dialog inside it.
    CWnd& Show(PageNumber page)
    {
        // The pages lie over each other in the task pane, so the page must be chosen before the
        // visible one is looked up at a point near the corner. The dialog is its first child. It
        // continues to exist when another page is chosen, and tests keep the reference.
        Window().TaskPane().ChoosePage(page);
        const HWND shown = ChildWindowFromPointEx(Window().TaskPane(), {20, 20}, CWP_SKIPINVISIBLE);
        return *CWnd::FromHandle(GetWindow(shown, GW_CHILD));
    }
    CStringArray Listed()
    {
        CStringArray paths;
        for (const ClipboxRecord& clip : Project().ClipBox()) paths.push_back(clip.path);
        return paths;
    }
    // It is static so that lambdas that capture nothing can call it too.
    static void Look(HWND dialog, const char* name)
    {
        TakePicture(dialog, name);
        EXPECT_EQ("", LayoutFaults(dialog));
    }
};

} // namespace

TEST_F(RecordingPages, AToneIsRecordedInThePageAndInTheWindow)
{
    const MicrophoneTone tone(1900);
    const auto speak = [](CWnd& dialog, const char* picture) {
        ChooseLoopInput(dialog);
        Press(dialog, IDC_VOICE_RECORD);
        WaitForText(dialog, IDC_VOICE_TIME, "0:00:02");
        Look(dialog, picture);
        Press(dialog, IDC_VOICE_STOP);
    };
    // The window records first and the page second, with the same steps, so two clips are
    // expected.
    WhenDialogOpens([&](CWnd& dialog) { speak(dialog, "voice-window"); });
    PageCommand(ID_RECORD_AUDIO);
    speak(Show(PageNumber::Audio), "voice-page");
    // The names begin with the date, so a 2 must follow the folder.
    ASSERT_THAT(Listed(),
                AllOf(SizeIs(2), Each(AllOf(StartsWith(Places().ClipFolder() + "\\2"), EndsWith(".mp3")))));
    for (const CString& clip : Listed()) EXPECT_GT(ToneMilliseconds(clip, 1900), 500);
    EXPECT_EQ("", TakeMessages());
}

TEST_F(RecordingPages, EachSoundFormatIsInTheFile)
{
    TestMicrophone microphone;
    const CWnd& page = Show(PageNumber::Audio);
    // The choices add up from round to round. An MP3 file doesn't tell the number of bits, so the
    // rounds for 8 and 16 bits check that the stereo chosen in the second round still holds and
    // that there is a sound at all.
    const std::tuple<int, const char*, double> formats[]{
        {IDC_VOICE_MONO, "stream=channels", 1},          {IDC_VOICE_STEREO, "stream=channels", 2},
        {IDC_VOICE_11_KHZ, "stream=sample_rate", 11025}, {IDC_VOICE_22_KHZ, "stream=sample_rate", 22050},
        {IDC_VOICE_8_BIT, "stream=channels", 2},         {IDC_VOICE_44_KHZ, "stream=sample_rate", 44100},
        {IDC_VOICE_16_BIT, "stream=channels", 2}};
    for (const auto& [button, entry, value] : formats) {
        Press(page, button);
        Press(page, IDC_VOICE_RECORD);
        microphone.Say(500, 400);
        Press(page, IDC_VOICE_STOP);
        ASSERT_THAT(Listed(), Not(IsEmpty()));
        // A new clip is added at the end of the list, so the last one belongs to this round.
        EXPECT_EQ(ProbeNumber(Listed().back(), "a", entry), value) << button;
        EXPECT_NEAR(ToneMilliseconds(Listed().back(), 500), 400, 40) << button;
    }
    EXPECT_THAT(Listed(), SizeIs(std::size(formats)));
}

TEST_F(RecordingPages, CancelDuringARecordingAsksAndLeavesNoFile)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    // "No" first: the recording goes on.
    const auto cancel = [&](CWnd& dialog) {
        for (const int answer : {IDNO, IDYES}) {
            // In the second round, this shows that the window has survived the "No".
            EXPECT_TRUE(dialog.Exists());
            answers = {answer};
            PostMessageW(dialog, WM_KEYDOWN, VK_ESCAPE, 0);
            PumpMessages();
            EXPECT_EQ("Delete this recording?", TakeMessages());
        }
    };
    WhenDialogOpens([&](CWnd& dialog) {
        Press(dialog, IDC_VOICE_RECORD);
        microphone.Say(500, 300);
        cancel(dialog);
    });
    PageCommand(ID_RECORD_AUDIO);
    WhenDialogOpens([&](CWnd& dialog) {
        Press(dialog, IDC_WEBCAM_RECORD);
        WaitForFilm(dialog);
        Look(dialog, "webcam-window");
        cancel(dialog);
    });
    PageCommand(ID_RECORD_WEBCAM);
    // The files may be deleted in released threads, after the windows have closed. The pattern
    // below covers .mp3 and .mp4.
    CThread::JoinReleased(INFINITE);
    EXPECT_THAT(Listed(), IsEmpty());
    EXPECT_THAT(ListFilesInFolder(Places().ClipFolder(), "*.mp?"), IsEmpty());
}

// The microphone responds only after the user has seen the windows work.
TEST_F(RecordingPages, TheEditorWorksWhileADeviceDoesntRespond)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    const auto record = [&](CWnd& dialog, int button) {
        microphone.isHeld = true;
        Press(dialog, button);
        if (button == IDC_VOICE_RECORD)
            microphone.Say(500, 300);
        else
            WaitForFilm(dialog);
    };
    const std::tuple<PageNumber, int, int, int, int> recorders[]{
        {PageNumber::Audio, ID_RECORD_AUDIO, IDC_VOICE_RECORD, IDC_VOICE_STOP, IDC_VOICE_STATUS},
        {PageNumber::Webcam, ID_RECORD_WEBCAM, IDC_WEBCAM_RECORD, IDC_WEBCAM_RECORD, IDC_WEBCAM_STATUS}};
    for (const auto& [number, command, start, stop, status] : recorders) {
        CWnd& page = Show(number);
        // The film must need the microphone as well, or holding it would not delay the end of the
        // recording.
        if (start == IDC_WEBCAM_RECORD) CheckDlgButton(page, IDC_WEBCAM_SOUND, TRUE);
        record(page, start);
        // This step is posted before Stop is pressed, and runs while Stop waits for the
        // microphone. That it runs at all shows that the editor still handles messages. It must
        // also free the microphone, because Stop ends only after that.
        page.Post([&] {
            EXPECT_EQ("Saving ...", page.ItemText(status));
            microphone.isHeld = false;
        });
        Press(page, stop);
        EXPECT_EQ("Ready", page.ItemText(status));

        Show(PageNumber::Clipbox);
        WhenDialogOpens([&](CWnd& dialog) {
            if (start == IDC_WEBCAM_RECORD) CheckDlgButton(dialog, IDC_WEBCAM_SOUND, TRUE);
            record(dialog, start);
            // Here nothing frees the microphone. The posted step presses Cancel during the wait
            // for saving, the question is answered with "Yes", and the window closes although the
            // device is still held.
            answers = {IDYES};
            dialog.Post([&] { Press(dialog, IDCANCEL); });
            Press(dialog, stop);
        });
        PageCommand(command);
        microphone.isHeld = false;
    }
    // Each recorder has kept the clip of its page and dropped that of its window.
    EXPECT_THAT(Listed(), SizeIs(2));
    CThread::JoinReleased(INFINITE);
    EXPECT_THAT(ListFilesInFolder(Places().ClipFolder(), "*.mp?"), SizeIs(2))
        << "the cancelled ones are gone";
    EXPECT_EQ("Delete this recording?\nDelete this recording?", TakeMessages());
}

TEST_F(RecordingPages, AreReadyAgainIfTheirDiskDoesntRespond)
{
    const TestMicrophone microphone;
    const PatternCamera camera;
    const std::tuple<PageNumber, int, int> recorders[]{
        {PageNumber::Audio, IDC_VOICE_RECORD, IDC_VOICE_STATUS},
        {PageNumber::Webcam, IDC_WEBCAM_RECORD, IDC_WEBCAM_STATUS}};
    for (const auto& [number, start, status] : recorders) {
        CWnd& page = Show(number);
        // The folder is held for one round only, as this object is destroyed at the end of the
        // loop body. The new clip can't be created meanwhile, and when the wait is cancelled, the
        // page must be ready for another attempt.
        const HeldFolder disk(Places().ClipFolder());
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        Press(page, start);
        EXPECT_EQ("Ready", page.ItemText(status));
    }
    EXPECT_THAT(Listed(), IsEmpty());
}

TEST_F(RecordingPages, LeavingTheEditorDuringARecordingKeepsPictureAndSound)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    Places().programFolder = folder.path; // without a recorder
    // The editor is still there after the first command, because no recorder can be started. Exit
    // must therefore be the last one. The sound was started first and comes first in the list, so
    // its clip is at "before" and the film behind it.
    for (const int command : {ID_RECORD_SCREEN, ID_EXIT}) {
        const size_t before = Listed().size();
        Press(Show(PageNumber::Audio), IDC_VOICE_RECORD);
        microphone.Say(500, 400);
        Press(Show(PageNumber::Webcam), IDC_WEBCAM_RECORD);
        WaitForFilm(Show(PageNumber::Webcam));
        answers = {IDYES};
        Command(command);
        ASSERT_THAT(Listed(), SizeIs(before + 2));
        EXPECT_NEAR(400, ToneMilliseconds(Listed()[before], 500), 20);
        EXPECT_GE(ProbeNumber(Listed()[before + 1], "v", "stream=duration"), 1);
    }
}

// Otherwise, the recorder would record the sound.
TEST_F(RecordingPages, PlayNoVoiceInTheHiddenEditor)
{
    TestMicrophone microphone;
    CWnd& page = Show(PageNumber::Audio);
    Press(page, IDC_VOICE_RECORD);
    // A minute of sound, so that it is still playing when the window is hidden. "Ready" then comes
    // from the hiding.
    microphone.Say(500, 60'000);
    Press(page, IDC_VOICE_STOP);
    Press(page, IDC_VOICE_PLAY);
    EXPECT_EQ("Playing ...", page.ItemText(IDC_VOICE_STATUS));
    Window().Show(false);
    EXPECT_TRUE(WaitUntil([&] { return page.ItemText(IDC_VOICE_STATUS) == "Ready"; }));
    Window().Show();
}

// The drivers respond only after the user has cancelled the wait for each recording.
TEST_F(RecordingPages, ExitDoesntWaitForADeviceThatDoesntRespond)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    Press(Show(PageNumber::Audio), IDC_VOICE_RECORD);
    microphone.Say(500, 400);
    CWnd& webcam = Show(PageNumber::Webcam);
    CheckDlgButton(webcam, IDC_WEBCAM_SOUND, TRUE);
    Press(webcam, IDC_WEBCAM_RECORD);
    WaitForFilm(webcam);
    // The device must work until both recordings are running, and stop responding just before the
    // exit.
    microphone.isHeld = true;
    int cancelled = 0;
    // The handler registers itself again until two waits are cancelled, one for each recording.
    // The exchange returns the earlier value, so a job that is met twice is counted once. A lambda
    // can't name itself, hence the std::function.
    const std::function<void(ProgressDialog&)> cancel = [&](ProgressDialog& progress) {
        if (!progress.job->isCancelled.exchange(true)) ++cancelled;
        if (cancelled < 2) WhenItTakesLong(cancel);
    };
    WhenItTakesLong(cancel);
    answers = {IDYES};
    Command(ID_EXIT);
    EXPECT_EQ(2, cancelled);
    EXPECT_THAT(Listed(), IsEmpty());
    // The threads left behind by the exit can now finish their files. The clip box is no longer
    // filled by then, so the markers remain next to the clips for the next start.
    microphone.isHeld = false;
    CThread::JoinReleased(INFINITE);
    const CStringArray kept = ListFilesInFolder(Places().ClipFolder(), "*.mp3");
    ASSERT_THAT(kept, SizeIs(1));
    EXPECT_NEAR(400, ToneMilliseconds(Places().ClipFolder() + "\\" + kept[0], 500), 20);
    EXPECT_THAT(ListFilesInFolder(Places().ClipFolder(), "*.unfinished"), SizeIs(2)) << "for the next start";
}

TEST_F(RecordingPages, ARecordingBelongsToTheProjectInWhichItWasStarted)
{
    TestMicrophone microphone;
    const CString project = Project().Files().Path();
    Press(Show(PageNumber::Audio), IDC_VOICE_RECORD);
    microphone.Say(500, 400);
    Show(PageNumber::Clipbox);
    // The new project must not get the clip. It is saved with the project that was open when
    // Record was pressed, and appears when that one is opened again.
    Command(ID_NEW_PROJECT);
    EXPECT_THAT(Listed(), IsEmpty());
    chosenFiles = {project};
    Command(ID_OPEN_PROJECT);
    ASSERT_THAT(Listed(), SizeIs(1));
    EXPECT_NEAR(400, ToneMilliseconds(Listed()[0], 500), 20);
}

// The recorder is used already when the recording is found, and would record a message.
TEST_F(RecordingPages, OneThatWasInterruptedIsOfferedAtTheNextStart)
{
    CloseWindow();
    Places().NewClipPath(".mp3"); // creates the folder
    const CString earlier = Places().ClipFolder() + "\\20240506_070809.mp3";
    // An interrupted recording leaves its clip and an empty file with ".unfinished" after the
    // name. The content need not be a real sound, as the clip is only listed here.
    ASSERT_TRUE(ReplaceWholeFile(earlier, "spoken") && ReplaceWholeFile(earlier + ".unfinished", ""));
    EditorMainWindow next(libraries, {});
    next.Create();
    // The clip must be added while the editor is hidden, but the message with its path must wait
    // until the window is shown.
    next.Show(false);
    EXPECT_TRUE(WaitUntil(
        [&] { return std::ranges::count(next.Project().ClipBox(), earlier, &ClipboxRecord::path) > 0; }));
    EXPECT_EQ("", TakeMessages());
    next.Show();
    EXPECT_TRUE(WaitUntil([&] { return TakeMessages().ends_with(earlier); }));
}

// The programs may share a folder.
TEST_F(RecordingPages, WhatAnotherEditorRecordsIsNotInterrupted)
{
    Places().NewClipPath(".mp3"); // creates the folder
    const CString voice = Places().ClipFolder() + "\\20240506_070809.mp3",
                  webcam = Places().ClipFolder() + "\\20240506_070810.mp4";
    for (const CString& clip : {voice, webcam})
        ASSERT_TRUE(ReplaceWholeFile(clip, "spoken") && ReplaceWholeFile(clip + ".unfinished", ""));
    {
        // A clip that is still open for writing belongs to a running recording and must not be
        // taken. Both ways of opening are tried. The first call must also leave the markers in
        // place, or the second one, after the handles are closed, would find nothing.
        const CHandle voiceWriter = OpenFileHandle(voice, GENERIC_WRITE, FILE_SHARE_READ, OPEN_EXISTING),
                      webcamWriter = OpenFileForWrite(webcam);
        EXPECT_THAT(TakeUnfinishedClips("2025"), IsEmpty());
    }
    EXPECT_THAT(TakeUnfinishedClips("2025"), UnorderedElementsAre(voice, webcam));
}

TEST_F(RecordingPages, OneThatWasInterruptedFollowsTheUserIntoTheFirstOpenedProject)
{
    // If the first project is still unused, the clip moves into the project that is opened next.
    // Once something has been put into it, the clip stays there, and neither of the opened
    // projects gets it.
    for (const bool isUsed : {false, true}) {
        CStringArray projects;
        for (const char* name : {"Tour", "Lesson"}) {
            projects.push_back(folder.path + "\\" + name + (isUsed ? "2" : "") + ".umproj");
            ASSERT_EQ(ProjectFiles(projects.back()).Write({}, {}, AllParts), ProjectFiles::Written);
        }
        Places().NewClipPath(".mp3"); // creates the folder
        // The round becomes the last digit: 20240506_070800.mp3 and then 20240506_070801.mp3. So
        // the second round doesn't meet the clip of the first.
        const CString clip = Places().ClipFolder() + Format("\\20240506_07080%d.mp3", int(isUsed));
        ASSERT_TRUE(ReplaceWholeFile(clip, "spoken") && ReplaceWholeFile(clip + ".unfinished", ""));
        EditorMainWindow next(libraries, {});
        next.Create();
        const auto hasClip = [&] {
            return std::ranges::count(next.Project().ClipBox(), clip, &ClipboxRecord::path) > 0;
        };
        const auto open = [&](const CString& path) {
            chosenFiles = {path};
            next.Send(WM_COMMAND, ID_OPEN_PROJECT);
            EXPECT_EQ(next.Project().Files().Path(), path);
        };
        ASSERT_TRUE(WaitUntil(hasClip));
        if (isUsed)
            next.Project().Change([](ProjectContent& content) {
                content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 3000)};
            });
        open(projects[0]);
        EXPECT_EQ(hasClip(), !isUsed);
        open(projects[1]);
        EXPECT_FALSE(hasClip());
        // Opening Tour again shows that the clip was stored with it, and that it didn't move on to
        // Lesson.
        open(projects[0]);
        EXPECT_EQ(hasClip(), !isUsed);
    }
}

// The user records the screen, and the devices fail meanwhile. A message would be in the recording.
TEST_F(RecordingPages, SayOnlyInTheVisibleEditorThatADeviceIsLost)
{
    TestMicrophone microphone;
    PatternCamera camera;
    Press(Show(PageNumber::Audio), IDC_VOICE_RECORD);
    microphone.Say(500, 400);
    CWnd& webcam = Show(PageNumber::Webcam);
    Press(webcam, IDC_WEBCAM_RECORD);
    WaitForFilm(webcam);
    Window().Show(false);
    microphone.isLost = true;
    camera.SetFault(PatternCamera::Unplugged);
    // Both losses happen while the window is hidden. The three seconds give a message that comes
    // too early the time to appear.
    PumpMessages(3000);
    EXPECT_EQ("", TakeMessages());
    Window().Show();
    // What was recorded before the loss is kept, so both clips are in the list.
    EXPECT_TRUE(WaitUntil([this] { return Listed().size() == 2; }));
    EXPECT_THAT(TakeMessages(), AllOf(HasSubstr("input device was removed"), HasSubstr("webcam")));
}

// The user stops a recording whose device doesn't respond, and goes on to record the screen.
TEST_F(RecordingPages, SayOnlyInTheVisibleEditorThatSavingHasFailed)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    const std::tuple<PageNumber, int, int> recorders[]{
        {PageNumber::Audio, IDC_VOICE_RECORD, IDC_VOICE_STOP},
        {PageNumber::Webcam, IDC_WEBCAM_RECORD, IDC_WEBCAM_RECORD}};
    for (const auto& [number, start, stop] : recorders) {
        CWnd& page = Show(number);
        if (number == PageNumber::Webcam) CheckDlgButton(page, IDC_WEBCAM_SOUND, TRUE);
        Press(page, start);
        number == PageNumber::Audio ? microphone.Say(500, 300) : WaitForFilm(page);
        // Because the microphone is held, Stop has to wait. When it is freed, it turns out to be
        // lost, and the saving ends with a message.
        microphone.isHeld = true;
        microphone.isLost = true;
        if (number == PageNumber::Webcam)
            WaitUntil([&] { return page.ItemText(IDC_WEBCAM_STATUS).starts_with("No sound"); });
        // Runs while Stop waits: it hides the editor and lets the saving fail. The thread shows
        // the window again a second later, and posts this so that it happens in the thread of the
        // window. The message must hold back until then.
        page.Post([&] {
            Window().Show(false);
            microphone.isHeld = false;
            CThread([this, post = Window().Poster()](std::stop_token) {
                Sleep(1000);
                post([this] { Window().Show(); });
            }).Release();
        });
        bool wasVisible = false;
        // Is called while the message is shown, the one moment at which the visibility counts. It
        // must be set before Stop is pressed.
        duringMessage = [&] { wasVisible = IsWindowVisible(Window()); };
        Press(page, stop);
        EXPECT_TRUE(wasVisible);
        EXPECT_THAT(TakeMessages(), HasSubstr("was removed"));
        // The microphone is used again by the webcam in the next round.
        microphone.isLost = false;
    }
}

TEST_F(RecordingPages, TellThatTheMicrophoneOfAWebcamFilmWasMuted)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    CWnd& page = Show(PageNumber::Webcam);
    CheckDlgButton(page, IDC_WEBCAM_SOUND, TRUE);
    Press(page, IDC_WEBCAM_RECORD);
    WaitForFilm(page);
    // A tone of 0 is silence: the microphone goes on delivering, but there is nothing to hear. The
    // film must still be kept, with a message about it.
    microphone.Say(0, 9000);
    Press(page, IDC_WEBCAM_RECORD);
    EXPECT_THAT(TakeMessages(), HasSubstr("delivered no sound"));
    EXPECT_THAT(Listed(), SizeIs(1));
}

TEST_F(RecordingPages, ADoubleClickStartsTheWebcamAndDoesntStopIt)
{
    const PatternCamera camera;
    CWnd& page = Show(PageNumber::Webcam);
    // The same button starts and stops the film, so the second click of a double click would end
    // it at once. The single click below comes later and must stop it.
    DoubleClick(page.Item(IDC_WEBCAM_RECORD), {10, 10});
    WaitForFilm(page);
    EXPECT_THAT(page.ItemText(IDC_WEBCAM_STATUS), StartsWith("No sound")) << "Its box isn't ticked.";
    Click(page.Item(IDC_WEBCAM_RECORD));
    EXPECT_THAT(Listed(), SizeIs(1));
}

TEST_F(RecordingPages, TheChosenCameraIsRecordedToTheEndOfTheVideo)
{
    PatternCamera camera;
    CWnd& page = Show(PageNumber::Webcam);
    WhenDialogOpens([&](CWnd& dialog) {
        // No webcam is selected yet, so OK shows a message and leaves the dialog open for the next
        // steps.
        Press(dialog, IDOK);
        EXPECT_EQ("Please select a webcam.", TakeMessages());
        Click(dialog.Item(IDC_CAMERA_LIST), {100, dialog.Scale(32)});
        const HWND sizes = dialog.Item(IDC_CAMERA_RESOLUTION);
        // The sizes come some time after the click on the camera, so the list is read only when
        // the expected one is shown.
        WaitUntil([&] { return WindowText(sizes) == "640 * 480"; });
        EXPECT_EQ(3, SendMessageW(sizes, CB_GETCOUNT, 0, 0));
        Look(dialog, "camera-select");
        MoveMouseAway();
        // Setting the selection this way sends no notification to the dialog. The first size is
        // 320 wide, which the finished film must show below.
        SendMessageW(sizes, CB_SETCURSEL, 0, 0);
        Press(dialog, IDC_CAMERA_PREVIEW);
        Press(dialog, IDOK);
    });
    Press(page, IDC_WEBCAM_SETTINGS);
    Press(page, IDC_WEBCAM_SOUND);
    Press(page, IDC_UNTIL_VIDEO_END);
    // The timeline is still empty, so the video has no end to record to, and the page refuses.
    Press(page, IDC_WEBCAM_RECORD);
    EXPECT_THAT(TakeMessages(), HasSubstr("end of the video"));

    Project().Change([](ProjectContent& content) {
        content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 3000)};
    });
    // From 1000 to the end of the picture at 3000 the film must last 2 seconds, and it stops
    // without a click.
    Project().SetPlayPosition(1000);
    Press(page, IDC_WEBCAM_RECORD);
    ASSERT_TRUE(WaitUntil([&] { return !Listed().empty(); }));
    Look(page, "webcam-page");
    EXPECT_EQ(320, ProbeNumber(Listed()[0], "v", "stream=width"));
    EXPECT_NEAR(2, ProbeNumber(Listed()[0], "a", "stream=duration"), 0.05);
    EXPECT_EQ("", TakeMessages());

    Press(page, IDC_UNTIL_CLIP_END);
    Press(page, IDC_WEBCAM_RECORD);
    EXPECT_THAT(TakeMessages(), HasSubstr("select a clip"));
    Project().Change([](ProjectContent& content) {
        content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 2000),
                                            Clip(ItemKind::Picture, 2000, 3000)};
    });
    // The selected clip ends at 2000, before the end of the video. A length of 1 second shows that
    // the recording started at 1000 again and stopped at the end of the clip.
    Project().Select({ElementKind::Item, 0, 0});
    Press(page, IDC_WEBCAM_RECORD);
    ASSERT_TRUE(WaitUntil([&] { return Listed().size() == 2; }));
    EXPECT_NEAR(1, ProbeNumber(Listed()[1], "a", "stream=duration"), 0.05);

    // A camera that is in use gives a message and no clip, and the page returns to "Ready".
    camera.SetFault(PatternCamera::Busy);
    Press(page, IDC_WEBCAM_RECORD);
    WaitUntil([&] { return page.ItemText(IDC_WEBCAM_STATUS) == "Ready"; });
    EXPECT_THAT(TakeMessages(), HasSubstr("Another program"));
    EXPECT_THAT(Listed(), SizeIs(2));
}

TEST_F(RecordingPages, ThePageAndEachWindowUseTheCameraThatWasChosenLast)
{
    const PatternCamera camera;
    const TestMicrophone microphone;
    const auto record = [](CWnd& dialog) {
        Press(dialog, IDC_WEBCAM_RECORD);
        WaitForFilm(dialog);
        Press(dialog, IDC_WEBCAM_RECORD);
    };
    // The page is created before a camera is chosen in the window. It must still use that choice
    // later, and not what it knew when it was created.
    CWnd& page = Show(PageNumber::Webcam);
    Show(PageNumber::Clipbox);
    WhenDialogOpens([&](CWnd& dialog) {
        // The settings dialog keeps the click on its button from returning, so this step is posted
        // beforehand. If the dialog isn't the active window yet, it posts itself again and tries
        // later.
        std::function<void()> choose = [&] {
            auto* const list = dynamic_cast<CameraSelectDialog*>(CWnd::FromHandle(GetActiveWindow()));
            if (!list) return dialog.Post(choose);
            Click(list->Item(IDC_CAMERA_LIST), {100, list->Scale(32)});
            const HWND sizes = list->Item(IDC_CAMERA_RESOLUTION);
            WaitUntil([&] { return WindowText(sizes) == "640 * 480"; });
            SendMessageW(sizes, CB_SETCURSEL, 0, 0);
            Press(*list, IDOK);
        };
        dialog.Post(choose);
        Press(dialog, IDC_WEBCAM_SETTINGS);
        Press(dialog, IDC_WEBCAM_SOUND);
        record(dialog);
    });
    PageCommand(ID_RECORD_WEBCAM);
    // The second window chooses nothing, neither camera nor sound. Its film must have the width
    // 320 and a sound all the same.
    WhenDialogOpens(record);
    PageCommand(ID_RECORD_WEBCAM);
    Show(PageNumber::Webcam);
    record(page);
    ASSERT_THAT(Listed(), SizeIs(3));
    for (const CString& film : Listed()) EXPECT_EQ(320, ProbeNumber(film, "v", "stream=width"));
    EXPECT_GT(ProbeNumber(Listed()[1], "a", "stream=duration"), 0.5) << "The sound is also remembered.";
}

TEST_F(RecordingPages, AddWhatEndedDuringADialogWhenItIsClosed)
{
    TestMicrophone microphone;
    const PatternCamera camera;
    // The picture ends after one second, so the film comes to its end by itself while the dialog
    // is open.
    Project().Change([](ProjectContent& content) {
        content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 1000)};
    });
    Press(Show(PageNumber::Audio), IDC_VOICE_RECORD);
    microphone.Say(500, 400);
    CWnd& webcam = Show(PageNumber::Webcam);
    Press(webcam, IDC_UNTIL_VIDEO_END);
    Press(webcam, IDC_WEBCAM_RECORD);
    WhenDialogOpens([&](CWnd& dialog) {
        // Both recordings end during the dialog, the voice by the loss of its device. Until the
        // dialog is closed, neither a clip nor a message may appear; the four seconds leave time
        // for that.
        microphone.isLost = true;
        PumpMessages(4000);
        EXPECT_THAT(Listed(), IsEmpty());
        EXPECT_EQ("", TakeMessages());
        dialog.Send(WM_COMMAND, IDCANCEL);
    });
    Command(ID_SHOW_WELCOME);
    EXPECT_TRUE(WaitUntil([this] { return Listed().size() == 2; }));
    EXPECT_THAT(TakeMessages(), HasSubstr("input device was removed"));
}
