#include "recorder/app/recordingcontroller.h"

#include <gtest/gtest.h>

#include "common/drawing/capture.h"
#include "common/files/folders.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recfile/recordingdocument.h"
#include "recorder/resource.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherwindow.h"
#include "tests/support/patterncamera.h"
#include "tests/support/speech.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

struct ControlledRecording : testing::Test
{
    ControlledRecording() { EXPECT_TRUE(panel.Create()); }

    QuietRecorder recorder;
    const CWnd commander;
    RecorderPanel panel{recorder.settings, commander};
    RecordingController controller{recorder.settings, panel, [] {}};
};

} // namespace

static std::atomic<bool> isDiskHeld = false;
static decltype(&WriteFile) systemWrite;

static BOOL WINAPI WriteToHeldDisk(HANDLE file, LPCVOID data, DWORD count, LPDWORD written,
                                   LPOVERLAPPED place)
{
    wchar_t path[MAX_PATH * 2] = {};
    GetFinalPathNameByHandleW(file, path, std::size(path), 0);
    while (isDiskHeld && Narrow(path).ends_with("_webcam.mp4")) Sleep(5);
    return systemWrite(file, data, count, written, place);
}

// The webcam's film is on a disk that doesn't respond. A recorder that waits for it never gets to the end of
// the test.
TEST_F(ControlledRecording, SavesTheScreenAndAWebcamFilmWithoutItsEndAtLogOff)
{
    const PatternCamera camera;
    recorder.settings.recordWebcam = true;
    controller.Start(false, true);
    const CString film = WithoutExtension(recorder.settings.recordingPath) + "_webcam.mp4";
    ASSERT_TRUE(WaitUntil([&] { return !FrameNumbers(film).empty(); })) << recorder.messages;

    isDiskHeld = true;
    systemWrite = &WriteFile;
    ASSERT_TRUE(ReplaceImports(nullptr, systemWrite, &WriteToHeldDisk));
    const CString recording = controller.FinishAtOnce();
    EXPECT_EQ(recording, recorder.settings.recordingPath + " | " + film);
    EXPECT_FALSE(FrameNumbers(film).empty());
    isDiskHeld = false;
    ReplaceImports(nullptr, &WriteToHeldDisk, systemWrite);
}

TEST_F(ControlledRecording, AddsTheClickingSoundToARecordingWithoutMicrophone)
{
    recorder.settings.clickSound = true;
    controller.Start(false, true);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 300; })) << recorder.messages;
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = {300, 300, 500, 500}});
    Click(window);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 2000; }));
    controller.Stop();
    const std::optional<CString> recording = controller.Finish(false, recorder.folder.path);
    ASSERT_TRUE(recording);
    RecordingDocument document;
    ASSERT_TRUE(document.Open(*recording));
    std::vector<int16_t> samples;
    ASSERT_EQ(1u, document.Streams().size());
    EXPECT_TRUE(document.GetAudio(0, 0, 1500, samples));
    EXPECT_GT(std::ranges::max(samples), 8000);
}

// Nobody may look at the panel, or a question for the user is open there.
TEST_F(ControlledRecording, SwitchesTheWebcamOffWhenTheRecordingEndsByItself)
{
    const PatternCamera camera;
    CWnd window;
    window.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE, .rect = {300, 300, 620, 540}});
    recorder.settings.captureMode = CaptureWindow;
    recorder.settings.targetWindow = WindowPart(window);
    recorder.settings.recordWebcam = true;
    controller.Start(false, true);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 500; })) << recorder.messages;
    EXPECT_TRUE(PatternCamera::IsOn());
    window.Destroy();
    EXPECT_TRUE(WaitUntil([] { return !PatternCamera::IsOn(); }));
    EXPECT_EQ(RecorderState::Saving, controller.State());
    EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
}

// The format in the settings is only for recordings of the screen.
TEST_F(ControlledRecording, AWebcamFilmLosesNoSoundToTheFormatOfTheScreen)
{
    const PatternCamera camera;
    recorder.settings.captureMode = CaptureWebcam;
    recorder.settings.outputFormat = OutputFormat::Swf;
    controller.Start(true, true);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 1000; })) << recorder.messages;
    controller.Stop();
    const std::optional<CString> film = controller.Finish(false, recorder.folder.path);
    ASSERT_TRUE(film);
    EXPECT_TRUE(film->ends_with(".mp4")) << *film;
    EXPECT_EQ(recorder.messages.find(LoadText(IDS_SWF_HAS_NO_SOUND)), CString::npos) << recorder.messages;
}

TEST_F(ControlledRecording, AsksBeforeItRecordsWithoutTheWebcam)
{
    recorder.settings.recordWebcam = true;
    const CString question = "\n" + LoadText(IDS_RECORD_WITHOUT_WEBCAM) + "\n";
    const auto start = [&](int answer) {
        recorder.messages.clear();
        recorder.answer = answer;
        controller.Start(false, true);
        return recorder.messages;
    };
    EXPECT_EQ("No webcam was found." + question, start(QuietRecorder::Preselected));
    EXPECT_EQ(RecorderState::Idle, controller.State());
    PatternCamera camera;
    camera.SetFault(PatternCamera::Slow); // as if its driver hangs
    EXPECT_EQ("The webcam could not be started. Another program may be using it." + question, start(IDYES));
    EXPECT_TRUE(WaitUntil([] { return !PatternCamera::IsOn(); }));
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 300; }));
    controller.Stop();
    EXPECT_EQ(recorder.settings.recordingPath, controller.Finish(false, recorder.folder.path));
}

TEST_F(ControlledRecording, TellsThatTheWindowWasClosedWhileTheWebcamOpened)
{
    PatternCamera camera;
    camera.SetFault(PatternCamera::Slow);
    CWnd window;
    window.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE, .rect = {300, 300, 620, 540}});
    recorder.settings.captureMode = CaptureWindow;
    recorder.settings.targetWindow = WindowPart(window);
    recorder.settings.recordWebcam = true;
    std::function<void()> close = [&] {
        if (!PatternCamera::IsOn()) return panel.Post(close);
        window.Destroy();
        camera.SetFault(nullptr);
    };
    panel.Post(close);
    controller.Start(false, true);
    EXPECT_EQ(LoadText(IDS_WINDOW_NOT_SHOWN) + "\n", recorder.messages);
    EXPECT_EQ(RecorderState::Idle, controller.State());
    EXPECT_TRUE(WaitUntil([] { return !PatternCamera::IsOn(); }));
    EXPECT_EQ(CStringArray(), ListFilesInFolder(recorder.settings.outputFolder));
}

// Otherwise, the first pictures would show through it what lies behind it.
TEST_F(ControlledRecording, BeginsWhenAMinimisedWindowHasFadedIn)
{
    const OtherWindow window(CRect(300, 300, 620, 540));
    ShowWindow(window, SW_MINIMIZE);
    recorder.settings.captureMode = CaptureWindow;
    recorder.settings.targetWindow = WindowPart(window);
    const ULONGLONG start = GetTickCount64();
    controller.Start(false, true);
    EXPECT_GE(GetTickCount64() - start, TimeToFadeIn);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 0; })) << recorder.messages;
    controller.Stop();
    EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
}

TEST_F(ControlledRecording, TellsThatTheMicrophoneIsMuted)
{
    TestMicrophone microphone;
    microphone.clicks = true;
    recorder.settings.volume = 0;
    recorder.settings.clickSound = true; // needs no microphone
    for (const bool hasMicrophone : {true, false}) {
        controller.Start(hasMicrophone, true);
        ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 9000; })) << recorder.messages;
        CStringArray faults;
        for (const RecordingFault& fault : controller.Faults()) faults.push_back(fault.text);
        EXPECT_EQ(faults, CStringArray{LoadText(hasMicrophone ? IDS_MICROPHONE_MUTED : IDS_NO_MICROPHONE)});
        if (!hasMicrophone) { // The panel must not stay open for it.
            EXPECT_TRUE(WaitUntil([&] { return controller.Faults().empty(); }));
            EXPECT_TRUE(controller.LacksMicrophone());
        }
        recorder.messages.clear();
        controller.Stop();
        EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
        EXPECT_EQ(recorder.messages, hasMicrophone ? MicrophoneWasMuted + CString("\n") : "");
    }
}

// The key of the pause may have been meant for the recorded program.
TEST_F(ControlledRecording, RemindsOfAPauseWhileTheUserWorks)
{
    controller.Start(false, true);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 300; })) << recorder.messages;
    const auto isReminded = [&] {
        return std::ranges::count(controller.Faults(), LoadText(IDS_PAUSED), &RecordingFault::text) > 0;
    };
    const auto look = [&](bool works) {
        for (int i = 0; i < 60; ++i) {
            if (works) mouse_event(MOUSEEVENTF_MOVE, i % 2 ? 3 : DWORD(-3), 0, 0, 0);
            PumpMessages(20);
            controller.LookAtScreen();
        }
    };
    look(true);
    EXPECT_FALSE(isReminded()) << "before the pause";
    controller.PauseOrContinue();
    look(false);
    EXPECT_FALSE(isReminded()) << "while nobody works";
    look(true);
    EXPECT_TRUE(isReminded());
    controller.PauseOrContinue();
    controller.LookAtScreen();
    EXPECT_FALSE(isReminded()) << "after the pause";
    controller.Stop();
    EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
}

enum MonitorPlace
{
    RecordedScreen,
    OtherScreen,
    Off
};
struct TwoMonitors
{
    MonitorPlace laptop, external;
};
static TwoMonitors monitors;

static BOOL WINAPI ListTwoMonitors(LPCWSTR screen, DWORD index, DISPLAY_DEVICEW* device, DWORD)
{
    std::vector<const wchar_t*> names{L"recorded", L"other"};
    if (screen) {
        const MonitorPlace place = screen == std::wstring_view(L"recorded") ? RecordedScreen : OtherScreen;
        names.clear();
        if (monitors.laptop == place) names.push_back(L"laptop");
        if (monitors.external == place) names.push_back(L"external");
    }
    if (index >= names.size()) return FALSE;
    wcscpy_s(device->DeviceName, names[index]);
    wcscpy_s(device->DeviceID, names[index]);
    device->StateFlags = DISPLAY_DEVICE_ACTIVE; // The recorded screen needn't be the main one.
    return TRUE;
}

static BOOL WINAPI DescribeTwoScreens(LPCWSTR screen, DWORD, DEVMODEW* mode)
{
    const CRect place = VirtualScreenRect();
    mode->dmPelsWidth = place.Width();
    mode->dmPelsHeight = place.Height();
    mode->dmPosition = {screen == std::wstring_view(L"recorded") ? place.left : place.right, place.top};
    return TRUE;
}

// The cable of the recorded monitor comes loose, or a laptop is put into its dock.
TEST_F(ControlledRecording, TellsThatAnotherMonitorIsInTheRecording)
{
    const auto systemList = &EnumDisplayDevicesW;
    const auto systemSettings = &EnumDisplaySettingsW;
    ASSERT_TRUE(ReplaceImports(nullptr, systemList, &ListTwoMonitors));
    ASSERT_TRUE(ReplaceImports(nullptr, systemSettings, &DescribeTwoScreens));
    recorder.settings.recordSound = false;
    recorder.settings.range = {0, 0, 320, 240};
    const std::tuple<int, TwoMonitors, TwoMonitors> events[] = {
        {CaptureFullScreen, {OtherScreen, RecordedScreen}, {RecordedScreen, Off}},
        {CaptureRange, {RecordedScreen, Off}, {OtherScreen, RecordedScreen}}};
    for (const auto& [mode, before, after] : events) {
        SCOPED_TRACE(mode);
        recorder.settings.captureMode = mode;
        recorder.messages.clear();
        monitors = before;
        controller.Start(false, true);
        ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 300; })) << recorder.messages;
        for (const TwoMonitors& harmless : {before, {RecordedScreen, RecordedScreen}}) {
            monitors = harmless;
            controller.LookAtScreen();
            EXPECT_TRUE(controller.Faults().empty()) << "Both may show the same.";
        }
        monitors = after;
        controller.LookAtScreen();
        EXPECT_EQ(controller.Faults(),
                  (std::vector<RecordingFault>{{LoadText(IDS_OTHER_MONITOR), RecordingFault::Serious}}));
        ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 3000; }));
        controller.LookAtScreen();
        controller.Stop();
        EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
        const CString text = LoadText(IDS_OTHER_MONITOR_WAS_SHOWN);
        EXPECT_TRUE(recorder.messages.starts_with(text.substr(0, text.find('%')))) << recorder.messages;
    }
    ReplaceImports(nullptr, &ListTwoMonitors, systemList);
    ReplaceImports(nullptr, &DescribeTwoScreens, systemSettings);
}

// Its monitor was unplugged while it was minimised.
TEST_F(ControlledRecording, BringsThePanelBackToTheScreen)
{
    controller.Start(false, true);
    ASSERT_TRUE(WaitUntil([&] { return controller.Milliseconds() > 300; })) << recorder.messages;
    panel.Move(panel.WindowRect().Moved(5000, 0));
    ShowWindow(panel, SW_MINIMIZE);
    controller.Stop();
    EXPECT_TRUE(controller.Finish(false, recorder.folder.path));
    EXPECT_EQ(PartOnMonitors(panel.WindowRect()), panel.WindowRect());
}

// The panel has taken the keyboard.
TEST_F(ControlledRecording, ReturnsTheKeyboardToTheWindowOfTheUser)
{
    const OtherWindow document(CRect(100, 100, 500, 400)), pinned(CRect(600, 100, 900, 400));
    SetWindowPos(pinned, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    const auto expect = [&](HWND window, const char* when) {
        ShowWindow(panel, SW_SHOWNORMAL);
        SetForegroundWindow(panel);
        SetWindowPos(panel, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
        SetWindowPos(pinned, panel, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        EXPECT_TRUE(WaitUntil([&] { return GetWindow(panel, GW_HWNDNEXT) == pinned; }));
        controller.ReturnKeyboard();
        EXPECT_TRUE(WaitUntil([=] { return GetForegroundWindow() == window; })) << when;
    };
    expect(document, "A chat is pinned above it.");
    pinned.Activate();
    controller.LookAtScreen();
    expect(pinned, "The user has typed there.");

    CWnd program, dialog;
    program.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 520, 340}});
    dialog.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {250, 150, 400, 300}, .parent = program});
    SetForegroundWindow(dialog);
    EnableWindow(program, FALSE);
    recorder.settings.captureMode = CaptureWindow;
    recorder.settings.targetWindow = WindowPart(program);
    expect(dialog, "The recorded program shows a dialog.");
}
