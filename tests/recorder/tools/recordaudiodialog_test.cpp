/*
 * Operates the recording dialog, the settings page that tries a microphone and the recorder
 * beneath them, and then measures the sound files they leave. A test sets the dialog's public
 * fields before Open, sends button commands, and feeds a simulated microphone or a looped tone.
 * Sections of sound with different frequencies and lengths in milliseconds tell which of them were
 * kept. Messages collect in app.messages and app.answer decides questions, so tests empty the
 * messages with std::exchange before they compare the next step.
 */
#include "recorder/tools/recordaudiodialog.h"

#include <gmock/gmock.h>

#include "audio/voice/resource.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/pages/audiosettingspage.h"
#include "recorder/settings/resource.h"
#include "recorder/tools/resource.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/heldfolder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/picture.h"
#include "tests/support/speech.h"
#include "tests/support/waiting.h"

using testing::HasSubstr;

namespace {

// Sends the command straight to the dialog, which would also reach the handler of a disabled
// button, so the state is checked first. ASSERT_TRUE only leaves this function: the calling test
// goes on after the failure.
void Press(const CWnd& dialog, int id)
{
    ASSERT_TRUE(IsWindowEnabled(dialog.Item(id))) << id;
    dialog.Send(WM_COMMAND, WPARAM(id));
}

// The status returns to this text when a take or a playback has ended by itself and also after a
// failure, so it is the signal that files and messages can be compared.
void WaitUntilReady(const CWnd& dialog)
{
    EXPECT_TRUE(WaitUntil([&] { return dialog.ItemText(IDC_VOICE_STATUS) == "Ready"; }));
}

struct RecordAudio : testing::Test
{
    // Nothing here creates new\folder. A name typed without a folder ends up in it too: "speech"
    // becomes new\folder\speech.wav.
    void SetUp() override { dialog.workingPath = Path("new\\folder\\rec.wav"); }
    void Open()
    {
        ASSERT_TRUE(dialog.Create());
        dialog.Show();
    }
    CString Path(const CString& name) const { return app.folder.path + "\\" + name; }

    QuietRecorder app;
    RecordAudioDialog dialog;
};

} // namespace

TEST_F(RecordAudio, AToneIsRecordedInTheChosenFormat)
{
    const MicrophoneTone tone(700);
    dialog.destinationPath = Path("Речь.wma");
    Open();
    ChooseLoopInput(dialog);
    // BM_CLICK goes through the button itself, which changes its own check mark and then notifies
    // the dialog. A bare WM_COMMAND as in Press would skip the button.
    for (const int id : {IDC_VOICE_MONO, IDC_VOICE_8_BIT, IDC_VOICE_22_KHZ})
        SendMessageW(dialog.Item(id), BM_CLICK, 0, 0);
    Press(dialog, IDC_VOICE_RECORD);
    // Comparing as text works because the time has a fixed width: "0:00:10" sorts after "0:00:02".
    EXPECT_TRUE(WaitUntil([&] { return dialog.ItemText(IDC_VOICE_TIME) >= "0:00:02"; }));
    TakePicture(dialog, "record-audio");
    EXPECT_EQ("", LayoutFaults(dialog));
    Press(dialog, IDC_VOICE_STOP);
    // The chosen format applies to the working file: mono, 8 bits and 22,050 Hz. The destination
    // is only encoded at OK, where the .wma name leads to wmav2.
    EXPECT_EQ("pcm_u8", ProbeText(dialog.workingPath, "a", "stream=codec_name"));
    EXPECT_EQ(22050, ProbeNumber(dialog.workingPath, "a", "stream=sample_rate"));
    EXPECT_EQ(1, ProbeNumber(dialog.workingPath, "a", "stream=channels"));

    Press(dialog, IDC_VOICE_PLAY);
    Press(dialog, IDC_VOICE_PAUSE);
    EXPECT_EQ("Paused audio playback", dialog.ItemText(IDC_VOICE_STATUS));
    Press(dialog, IDC_VOICE_PLAY);
    WaitUntilReady(dialog);
    Press(dialog, IDOK);
    EXPECT_EQ("wmav2", ProbeText(dialog.destinationPath, "a", "stream=codec_name"));
    EXPECT_GT(ToneMilliseconds(dialog.destinationPath, 700), 500);
    EXPECT_EQ("", app.messages);
}

TEST_F(RecordAudio, OnlyDevicesThatItCanRecordAreListed)
{
    const PatternMicrophone unusable;
    dialog.deviceName = PatternMicrophone::Name;
    Open();
    const HWND list = dialog.Item(IDC_INPUT_DEVICES);
    EXPECT_LT(0, SendMessageW(list, LB_GETCOUNT, 0, 0));
    EXPECT_EQ(LB_ERR, SendMessageW(list, LB_FINDSTRING, WPARAM(-1), LPARAM(L"Pattern")));
    EXPECT_TRUE(WaveInput::HasInputDevice(dialog.deviceName)) << dialog.deviceName;
}

TEST_F(RecordAudio, OmitsThePauseAndEndsAtItsLength)
{
    TestMicrophone microphone;
    dialog.workingPath = dialog.destinationPath = Path("dub.mp3");
    dialog.lengthMs = 2000;
    dialog.showPath = false;
    Open();
    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(500, 1000);
    Press(dialog, IDC_VOICE_PAUSE);
    microphone.Say(1500, 3000);
    TakePicture(dialog, "record-audio-for-a-length");
    EXPECT_EQ("", LayoutFaults(dialog));
    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(1500, 50); // may belong to the pause, because it was already being processed
    // The first section used 1000 of the 2000 ms, so only about 1000 of these 5000 fit. The
    // recording then ends without Stop, which is why the test waits for Ready.
    microphone.Say(2500, 5000);
    WaitUntilReady(dialog);
    EXPECT_NEAR(1000, ToneMilliseconds(dialog.workingPath, 500), 20);
    EXPECT_EQ(0, ToneMilliseconds(dialog.workingPath, 1500));
    EXPECT_NEAR(1000, ToneMilliseconds(dialog.workingPath, 2500), 20);
}

TEST_F(RecordAudio, KeepsTheRecordedSoundAfterEveryFault)
{
    TestMicrophone microphone;
    Open();
    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(500, 600);
    microphone.isLost = true;
    WaitUntilReady(dialog);
    EXPECT_EQ("The selected input device was removed!\n", std::exchange(app.messages, {}));

    microphone.isLost = false;
    // Now opening fails, so the second attempt has no sound to offer. It must not push aside the
    // first take, whose 600 ms the last line of the test still expects.
    microphone.isBusy = true;
    Press(dialog, IDC_VOICE_RECORD);
    WaitUntilReady(dialog);
    EXPECT_THAT(std::exchange(app.messages, {}), HasSubstr("could not be opened"));

    dialog.SetItemText(IDC_VOICE_PATH, Path("missing\\speech.wav"));
    Press(dialog, IDOK);
    EXPECT_THAT(app.messages, HasSubstr("Failed to write file."));
    ASSERT_TRUE(dialog.Exists());
    dialog.SetItemText(IDC_VOICE_PATH, Path("speech.wav"));
    Press(dialog, IDOK);
    EXPECT_EQ(600, ToneMilliseconds(Path("speech.wav"), 500));
}

TEST_F(RecordAudio, CompletesATypedNameAndReplacesNoFileUnasked)
{
    TestMicrophone microphone;
    Open();
    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(500, 600);
    Press(dialog, IDC_VOICE_STOP);
    const CString speech = Path("new\\folder\\speech.wav");
    ASSERT_TRUE(ReplaceWholeFile(speech, "precious"));
    dialog.SetItemText(IDC_VOICE_PATH, "Lesson 1: Start");
    Press(dialog, IDOK);
    EXPECT_THAT(std::exchange(app.messages, {}), HasSubstr("characters"));
    dialog.SetItemText(IDC_VOICE_PATH, "speech");
    Press(dialog, IDOK);
    // Without an answer set by the test, the question counts as declined: the dialog stays and the
    // old content is untouched.
    EXPECT_EQ("The file exists already. Replace it?\n" + speech + "\n", std::exchange(app.messages, {}));
    ASSERT_TRUE(dialog.Exists());
    EXPECT_EQ("precious", ReadWholeFile(speech));

    app.answer = IDYES;
    Press(dialog, IDOK);
    EXPECT_FALSE(dialog.Exists());
    EXPECT_EQ(600, ToneMilliseconds(speech, 500));
    EXPECT_FALSE(FileExists(dialog.workingPath)) << "the recording has another name now";
}

// Most players expect another sound in an Ogg file than the libraries can encode.
TEST_F(RecordAudio, ANameCanContainADateOrAnUnsupportedExtension)
{
    TestMicrophone microphone;
    // In both names the part after the last dot doesn't count as an extension, so .wav is added:
    // "greeting.ogg" becomes "greeting.ogg.wav".
    for (const char* name : {"Greeting 24.12.2026", "greeting.ogg"}) {
        Open();
        Press(dialog, IDC_VOICE_RECORD);
        microphone.Say(500, 600);
        dialog.SetItemText(IDC_VOICE_PATH, name);
        Press(dialog, IDOK);
        EXPECT_EQ(600, ToneMilliseconds(Path("new\\folder\\") + name + ".wav", 500));
        EXPECT_EQ("", app.messages);
    }
}

TEST_F(RecordAudio, KeepsEveryTake)
{
    TestMicrophone microphone;
    Open();
    const CString first = dialog.workingPath;
    for (const int milliseconds : {400, 700}) {
        Press(dialog, IDC_VOICE_RECORD);
        microphone.Say(500, milliseconds);
        Press(dialog, IDC_VOICE_STOP);
    }
    // The third attempt can't open the device. OK must then save the second take of 700 ms, not an
    // empty third one.
    microphone.isBusy = true;
    Press(dialog, IDC_VOICE_RECORD);
    WaitUntilReady(dialog);
    Press(dialog, IDOK);
    EXPECT_EQ(400, ToneMilliseconds(first, 500));
    EXPECT_EQ(700, ToneMilliseconds(dialog.destinationPath, 500));
}

TEST_F(RecordAudio, AsksBeforeItReplacesTheOnlyTake)
{
    TestMicrophone microphone;
    dialog.showPath = false; // as for dubbing
    Open();
    const auto take = [&](int milliseconds) {
        Press(dialog, IDC_VOICE_RECORD);
        microphone.Say(500, milliseconds);
        Press(dialog, IDC_VOICE_STOP);
    };
    take(400);
    // Here the takes share one file, so a new one would destroy the old. Declining starts no
    // recording and leaves the 400 ms.
    Press(dialog, IDC_VOICE_RECORD); // "No"
    EXPECT_EQ(LoadText(IDS_REPLACE_TAKE) + "\n", app.messages);
    EXPECT_EQ(400, ToneMilliseconds(dialog.workingPath, 500));
    app.answer = IDYES;
    take(700);
    EXPECT_EQ(700, ToneMilliseconds(dialog.workingPath, 500));
    Press(dialog, IDOK);
}

TEST_F(RecordAudio, ClosesInTheMiddleOfARecording)
{
    TestMicrophone microphone;
    for (const int button : {IDOK, IDCANCEL}) {
        Open();
        Press(dialog, IDC_VOICE_RECORD);
        // IDOK is 1 and IDCANCEL is 2, so the rounds record 300 and 600 ms, and a file left from
        // the other round would be recognized.
        microphone.Say(500, 300 * button);
        Press(dialog, button);
        EXPECT_FALSE(dialog.Exists());
        CThread::JoinReleased(INFINITE); // completes the file after Cancel
        EXPECT_EQ(300 * button, ToneMilliseconds(dialog.workingPath, 500));
        const CString kept = "The recording is kept:\n" + dialog.workingPath + "\n";
        // Cancel doesn't delete the sound but tells where it is; after OK there is nothing to
        // tell.
        EXPECT_EQ(button == IDCANCEL ? kept : "", std::exchange(app.messages, {}));
    }
}

TEST_F(RecordAudio, ADoubleClickOnOkSavesOnce)
{
    TestMicrophone microphone;
    dialog.destinationPath = Path("speech.mp3");
    Open();
    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(500, 600);
    // Queued before the first OK, so it runs if that OK handles messages while it saves. Send is
    // used because Press would fail if the button is disabled by then.
    dialog.Post([&] { dialog.Send(WM_COMMAND, IDOK); });
    Press(dialog, IDOK);
    EXPECT_FALSE(dialog.Exists());
    EXPECT_NEAR(600, ToneMilliseconds(dialog.destinationPath, 500), 50);
    EXPECT_EQ("", app.messages);
}

TEST_F(RecordAudio, WritesAnMp3FileOfEveryFormat)
{
    TestMicrophone microphone;
    VoiceRecorder recorder;
    for (const int rate : SampleRates)
        for (const int channels : {1, 2}) {
            // Mono is recorded with 8 bits and stereo with 16, since the second number is 8 *
            // channels. The same recorder and file serve every round, so each Start must cope with
            // what the last one left.
            recorder.Start(Path("voice.mp3"), {{channels, 8 * channels, rate}});
            microphone.Say(500, 500);
            recorder.Stop();
            EXPECT_EQ(VoiceRecorder::NoFault, recorder.GetFault());
            EXPECT_EQ(rate, ProbeNumber(Path("voice.mp3"), "a", "stream=sample_rate"));
            EXPECT_EQ(channels, ProbeNumber(Path("voice.mp3"), "a", "stream=channels"));
            EXPECT_EQ("Speech", ProbeText(Path("voice.mp3"), "a", "format_tags=genre"));
        }
}

// A film that the user dubs runs by the clock of the computer.
TEST_F(RecordAudio, FollowsTheClockOfTheComputer)
{
    TestMicrophone microphone;
    for (const double speed : {0.995, 1.005}) {
        VoiceRecorder recorder;
        // The simulated device runs 0.5 % slow or fast against the computer's clock. Sixty seconds
        // of its sound therefore last about 60,302 ms at 0.995 and 59,701 ms at 1.005.
        microphone.speed = speed;
        recorder.Start(Path("voice.wav"), {{1, 16, 8000}});
        for (const int seconds : {40, 20}) {
            microphone.Say(500, seconds * 1000);
            recorder.Pause(true);
            microphone.Say(500, 5000);
            recorder.Pause(false);
        }
        recorder.Stop();
        // A plain 60,000 would be some 300 ms off, so this tolerance tells a corrected length from
        // an uncorrected one.
        EXPECT_NEAR(60'000 / speed, double(recorder.Milliseconds()), 100);
        EXPECT_NEAR(60'000 / speed, ToneMilliseconds(Path("voice.wav"), 500), 400);
    }
}

TEST_F(RecordAudio, LeavesOutTheTimeAsleep)
{
    TestMicrophone microphone;
    VoiceRecorder recorder;
    recorder.Start(Path("voice.wav"), {{1, 16, 8000}});
    microphone.Say(500, 2000);
    // An hour passes for the clock without sound. A recorder that follows the clock could take it
    // for missing sound, but the result has to be exactly the two sections: 2000 + 2000 ms.
    microphone.asleep = 3600 * Second;
    microphone.Say(500, 2000);
    recorder.Stop();
    EXPECT_EQ(4000, recorder.Milliseconds());
    EXPECT_EQ(4000, ToneMilliseconds(Path("voice.wav"), 500));
}

TEST_F(RecordAudio, TellsThatTheMicrophoneIsMuted)
{
    TestMicrophone microphone;
    Open();
    Press(dialog, IDC_VOICE_RECORD);
    const auto waitFor = [&](const CString& text) {
        return WaitUntil(text, [&] { return dialog.ItemText(IDC_VOICE_STATUS).find(text) != CString::npos; });
    };
    // Nine seconds at frequency 0 are enough silence for the hint. The sound that follows must
    // take it back, so this take ends without a message.
    microphone.Say(0, 9000);
    EXPECT_TRUE(waitFor("muted"));
    TakePicture(dialog, "record-audio-muted");
    EXPECT_EQ("", LayoutFaults(dialog));
    microphone.Say(500, 500);
    EXPECT_TRUE(waitFor("recording"));
    Press(dialog, IDC_VOICE_STOP);
    WaitUntilReady(dialog);
    EXPECT_EQ("", app.messages);

    Press(dialog, IDC_VOICE_RECORD);
    microphone.Say(0, 9000);
    Press(dialog, IDC_VOICE_STOP);
    WaitUntilReady(dialog);
    EXPECT_EQ(MicrophoneWasMuted + CString("\n"), app.messages);
}

// Some devices need seconds to open, and the user speaks as soon as the window says that it records.
TEST_F(RecordAudio, SaysThatItStartsUntilTheFirstSoundArrives)
{
    TestMicrophone microphone;
    Open();
    for (int take = 0; take < 2; ++take) {
        Press(dialog, IDC_VOICE_RECORD);
        EXPECT_EQ("Starting ...", dialog.ItemText(IDC_VOICE_STATUS));
        Press(dialog, IDC_VOICE_PAUSE);
        EXPECT_EQ("Paused audio recording", dialog.ItemText(IDC_VOICE_STATUS));
        Press(dialog, IDC_VOICE_RECORD);
        PauseWithMessages(300); // The window checks the recording regularly.
        EXPECT_EQ("Starting ...", dialog.ItemText(IDC_VOICE_STATUS));
        microphone.Say(500, 600);
        EXPECT_TRUE(
            WaitUntil([&] { return dialog.ItemText(IDC_VOICE_STATUS) == "Auditioning/recording audio..."; }));
        Press(dialog, IDC_VOICE_STOP);
        EXPECT_EQ("Ready", dialog.ItemText(IDC_VOICE_STATUS));
    }

    CWnd sheet;
    sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 600, 500}});
    AudioSettingsPage page(app.settings);
    ASSERT_TRUE(page.Create(sheet));
    page.Show();
    Press(page, IDC_TRY_RECORDING);
    EXPECT_TRUE(WaitUntil([&] { return page.ItemText(IDC_TRY_SECONDS) == "Starting ..."; }));
    TakePicture(page, "try-recording");
    EXPECT_EQ("", LayoutFaults(page));
    microphone.Say(500, 1500);
    EXPECT_TRUE(WaitUntil([&] { return page.ItemText(IDC_TRY_SECONDS) == "1"; }));
    Press(page, IDC_STOP_TRYING);
    EXPECT_EQ("", page.ItemText(IDC_TRY_SECONDS));
    EXPECT_EQ("", app.messages);
}

// The real function, through which the replacement below answers. It must be set before the import
// is replaced.
static decltype(&waveInGetNumDevs) systemCount;
static std::atomic<bool> isDriverHeld = false;

static UINT WINAPI CountWithHeldDriver()
{
    while (isDriverHeld) Sleep(5);
    return systemCount();
}

TEST_F(RecordAudio, ADriverThatDoesntRespondDoesntBlockTheSettingsPage)
{
    systemCount = &waveInGetNumDevs;
    ASSERT_TRUE(ReplaceImports(nullptr, systemCount, &CountWithHeldDriver));
    isDriverHeld = true;
    CWnd sheet;
    sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 600, 500}});
    AudioSettingsPage page(app.settings);
    ASSERT_TRUE(page.Create(sheet));
    EXPECT_EQ("Default device", page.ItemText(IDC_SOURCE));
    Press(page, IDC_TRY_RECORDING);
    Press(page, IDC_STOP_TRYING);
    EXPECT_TRUE(IsWindowEnabled(page.Item(IDC_TRY_RECORDING)));
    // Must come before the join: a thread waiting in CountWithHeldDriver would otherwise never
    // end. The import is restored last, when those threads are done.
    isDriverHeld = false;
    CThread::JoinReleased(INFINITE);
    ReplaceImports(nullptr, &CountWithHeldDriver, systemCount);
}

TEST_F(RecordAudio, TheSettingsPageReturnsToTheDefaultDevice)
{
    CWnd sheet;
    sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 600, 500}});
    AudioSettingsPage page(app.settings);
    ASSERT_TRUE(page.Create(sheet));
    // Press returns only after the chooser is closed, so the work in it is posted beforehand and
    // runs while the chooser handles messages. That is also why the references captured here stay
    // valid.
    const auto choose = [&](const std::function<void(HWND chooser)>& use) {
        page.Post([&] {
            const HWND chooser = GetLastActivePopup(sheet);
            use(chooser);
            SendMessageW(chooser, WM_COMMAND, IDCANCEL, 0);
        });
        Press(page, IDC_CHOOSE_SOURCE);
        return page.ItemText(IDC_SOURCE);
    };
    const auto look = [](HWND) {};
    EXPECT_EQ("Default device", choose(look));
    EXPECT_THAT(choose(ChooseLoopInput), HasSubstr("Monitor of Loop"));
    EXPECT_THAT(choose(look), HasSubstr("Monitor of Loop"));
    EXPECT_EQ("Default device", choose([](HWND chooser) {
                  // LB_SETCURSEL sends no notification, so the change is reported to the chooser
                  // by hand. Entry 0 is the default device.
                  SendDlgItemMessageW(chooser, IDC_INPUT_DEVICES, LB_SETCURSEL, 0, 0);
                  SendMessageW(chooser, WM_COMMAND, MAKEWPARAM(IDC_INPUT_DEVICES, LBN_SELCHANGE),
                               LPARAM(GetDlgItem(chooser, IDC_INPUT_DEVICES)));
              }));
    EXPECT_EQ("", app.messages);
}

TEST_F(RecordAudio, TheSettingsPageTriesTheChosenDevice)
{
    const MicrophoneTone tone(1100);
    CWnd sheet;
    sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 600, 500}});
    AudioSettingsPage page(app.settings);
    ASSERT_TRUE(page.Create(sheet));
    page.Post([&] {
        const HWND chooser = GetLastActivePopup(sheet);
        ChooseLoopInput(chooser);
        TakePicture(chooser, "audio-source");
        EXPECT_EQ("", LayoutFaults(chooser));
        SendMessageW(chooser, WM_COMMAND, IDCANCEL, 0);
    });
    Press(page, IDC_CHOOSE_SOURCE);
    EXPECT_THAT(page.ItemText(IDC_SOURCE), HasSubstr("Monitor of Loop"));

    // The recording has to keep up although its folder responds slowly. The delay is lifted before
    // the file is measured and set again for the playback.
    std::optional<SlowFolder> disk(app.TempFolder());
    Press(page, IDC_TRY_RECORDING);
    // atoi gives 0 for a text without a number, such as "Starting ...", so the wait goes on until
    // seconds are counted.
    EXPECT_TRUE(WaitUntil([&] { return std::atoi(page.ItemText(IDC_TRY_SECONDS).c_str()) >= 2; }));
    Press(page, IDC_STOP_TRYING);
    disk.reset();
    EXPECT_GT(ToneMilliseconds(app.TempFolder() + "\\tryrec.mp3", 1100), 500);
    disk.emplace(app.TempFolder());
    Press(page, IDC_PLAY_TRIED);
    EXPECT_TRUE(IsWindowEnabled(page.Item(IDC_STOP_TRYING)));
    Press(page, IDC_TRY_RECORDING); // continues while the page is closed
    EXPECT_EQ("", app.messages);
}
