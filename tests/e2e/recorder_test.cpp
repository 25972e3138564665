// Records with the real recorder and previewer, from the start by the editor to the file that the editor
// gets.
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "framework/dc.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "recfile/recordinginfo.h"
#include "recfile/recordingreader.h"
#include "recorder/app/resource.h"
#include "recorder/settings/resource.h"
#include "recorder/tools/resource.h"
#include "spare/common/process.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/otherwindow.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

// The colours differ by far more than the tolerance of 8 in Describe, so a sampled pixel can match
// just one of them.
constexpr COLORREF Ground = RGB(30, 90, 200), Square = RGB(20, 192, 40), Black = RGB(0, 0, 0);

// A window with a square that the test moves from the left half to the right one.
struct Scene : CWnd
{
    Scene()
    {
        OnMessage(WM_PAINT, &Scene::Paint);
        // The window measures 320 × 240 pixels. The fixture makes it the recorded range, and the
        // format test expects this size.
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 420, 340}});
        UpdateWindow(*this);
    }
    void MoveSquare()
    {
        // The square's left edge goes from 40 to 200, so its centre goes from x = 80 to x = 240.
        // These are the points in the middle of each half that Describe samples.
        left += 160;
        // RDW_UPDATENOW paints before the call returns, so the new position is on the screen
        // without a message loop.
        RedrawWindow(*this, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    }
    void Paint()
    {
        const CPaintDC dc(*this);
        dc.FillSolidRect(ClientRect(), Ground);
        dc.FillSolidRect({left, 80, left + 80, 160}, Square);
    }
    int left = 40;
};

// Returns a character for the centre of each half and for each corner: "#" for the square's colour, "." for
// the background, "-" for a black bar.
CString Describe(const ImagePtr& picture)
{
    if (!picture) return "no picture";
    CString seen;
    const int width = picture->GetWidth(), height = picture->GetHeight();
    // In a picture of 320 × 240 these are (80, 120), (240, 120), (0, 0) and (319, 239). The result
    // lists them in this order, so "#..." means that the square is still on the left.
    for (const CPoint point :
         {CPoint(width / 4, height / 2), {3 * width / 4, height / 2}, {0, 0}, {width - 1, height - 1}}) {
        Gdiplus::Color color;
        picture->GetPixel(point.x, point.y, &color);
        // Compares the largest difference of the three channels, because lossy formats shift the
        // colours a little.
        const auto is = [&](COLORREF other) {
            return std::max({std::abs(color.GetR() - GetRValue(other)),
                             std::abs(color.GetG() - GetGValue(other)),
                             std::abs(color.GetB() - GetBValue(other))}) <= 8;
        };
        // An unexpected colour appears as RRGGBB, such as "(FF0000)" for pure red, so that a
        // failed comparison tells what was there. The mask removes the alpha channel.
        seen += is(Square)   ? "#"
                : is(Ground) ? "."
                : is(Black)  ? "-"
                             : Format("(%06lX)", color.GetValue() & 0xFFFFFF);
    }
    return seen;
}

// Gives each test an installation, an editor that waits for the recording, and a scene to record.
// The recorder is the last member and so is destroyed first, while the others still exist. It is
// optional because tests change settings or files before they start it, and some start it more
// than once.
struct Recorder : testing::Test
{
    Recorder()
    {
        SetRecordedRange(product, scene.WindowRect());
        // The format test relies on these 10 frames per second when it turns a number of frames
        // into seconds. A test that needs another rate overwrites the setting before the start.
        SetRecorderSettings(product, "BaseSettings", {{"luzhipinlv", "10"}});
    }
    // With this setting, a stopped recording reaches the editor without an answer in the
    // previewer. The tests call it before they start the recorder.
    void SkipPreviewer() { SetRecorderSettings(product, "RecordDest", {{"tingzhiluxianghouzanshi", "1"}}); }
    // Returns while the recording is still running, so the caller decides how it ends. Settings
    // must be written before the call.
    void Begin(int seconds)
    {
        recorder.emplace(product, editor);
        recorder->Press(IDC_RECORD);
        recorder->WaitForTime(seconds);
    }
    void OpenRange()
    {
        recorder->Press(IDC_SET_AREA);
        // The frame is a top-level window of its own, not a part of the panel. It is recognised by
        // the control that shows its size.
        WaitForTopWindow("the frame of the range",
                         [](HWND window) { return GetDlgItem(window, IDC_RANGE_SIZE) != nullptr; });
    }
    CStringArray Files() const { return ListFilesInFolder(folder); }

    const Installation product;
    const CString folder = product.path + "\\Recorder\\TempZr";
    WaitingEditor editor;
    Scene scene;
    std::optional<RunningRecorder> recorder;
};

constexpr const char* Extensions[] = {".wqz", ".exe", ".avi", ".wmv",
                                      ".mp4", ".flv", ".3gp"}; // in the order of the panel's list

// The parameter is an index into Extensions and at the same time the entry to choose in the
// panel's list, so both must keep the same order.
struct RecorderFormat : Recorder, testing::WithParamInterface<int>
{
};

} // namespace

TEST_P(RecorderFormat, RecordsPreviewsAndHandsBack)
{
    recorder.emplace(product, editor);
    recorder->Choose(IDC_OUTPUT_FORMAT, GetParam());
    recorder->Press(IDC_RECORD);
    recorder->WaitForState("Recording");
    // The square moves after the recording has begun, so the first frame must show it on the left
    // and the last one on the right.
    scene.MoveSquare();
    recorder->WaitForTime(2);
    recorder->Press(IDC_RECORD);
    recorder->WaitForState("Previewing");
    // The seconds follow the first five characters of the text. They are whole numbers, which the
    // tolerance for the length below takes into account.
    const int seconds = std::atoi(recorder->Text(IDC_RECORDED_TIME).substr(5).c_str());
    PressInPreviewer("Use");
    const CString path = editor.WaitForRecording();
    EXPECT_EQ(recorder->WaitForEnd(), 0);
    // The finished recording must be the sole file in the folder, so nothing temporary may remain.
    EXPECT_EQ(Files(), CStringArray{GetFileNameOfPath(path)});
    ASSERT_EQ(GetFileExtension(path), Extensions[GetParam()]);

    ImagePtr first, last;
    double length = 0, soundLength = 0;
    // Files that the reader can open are checked with it. The others are films, which FFmpeg has
    // to take apart. Both branches fill the same four variables for the common checks at the end.
    if (RecordingReader reader; reader.Open(path)) {
        EXPECT_EQ(std::tuple(reader.video.width, reader.video.height, reader.video.frameRate),
                  std::tuple(320, 240, 10));
        first = reader.DecodeFrame(0).bitmap;
        last = reader.DecodeFrame(reader.video.frameCount - 1).bitmap;
        length = reader.video.frameCount / 10.0;
        RecordingHeader header;
        std::vector<AudioStreamInfo> audio;
        std::vector<VideoStreamInfo> video;
        ReadRecordingInfo(path, header, audio, video);
        // If the recording has no sound, at() throws and the test fails here.
        soundLength = audio.at(0).duration;
    } else {
        EXPECT_EQ(ProbeText(path, "v", "stream=width"), path.ends_with(".3gp") ? "352" : "320");
        const CString still = product.folder.path + "\\still", sound = still + ".wav";
        // The passthrough mode writes the frames as they are, without repeating or dropping some
        // for a constant rate. Format turns "%%d" into the "%d" that FFmpeg replaces with the
        // number of the frame, beginning with 1.
        RunFFmpeg(Format("-i \"%s\" -fps_mode passthrough \"%s%%d.png\" -ar 8000 -ac 1 \"%s\"", path.c_str(),
                         still.c_str(), sound.c_str()));
        // As the numbers begin with 1, the count is also the number of the last picture.
        const int frames = CountMatchingFiles(still + "*.png");
        first = LoadImageFromFile(still + "1.png");
        last = LoadImageFromFile(still + Format("%d.png", frames));
        length = ProbeNumber(path, "", "format=duration");
        // One second of mono sound with 8000 samples of 16 bits takes 16000 bytes. The short
        // header of the WAV file doesn't matter at this precision.
        soundLength = GetFileSizeByName(sound) / 16000.0;
    }
    // The picture keeps its shape, so that of 3GP has bars.
    const CString corners = path.ends_with(".3gp") ? "--" : "..";
    EXPECT_EQ(Describe(first), "#." + corners);
    EXPECT_EQ(Describe(last), ".#" + corners);
    // The panel shows whole seconds, so the real length may be almost one second more. With 2
    // seconds shown, lengths from 1.9 to 3.3 pass.
    EXPECT_NEAR(length, seconds + 0.6, 0.7);
    EXPECT_NEAR(soundLength, length, 0.2);
}

// Skips the dot of the extension, since names of tests may contain just letters, digits and
// underscores: ".mp4" gives "mp4".
INSTANTIATE_TEST_SUITE_P(Every, RecorderFormat, testing::Range(0, int(std::size(Extensions))),
                         [](const auto& info) { return CString(Extensions[info.param] + 1); });

TEST_F(Recorder, IsControlledByKeysAndHidesWhileRecording)
{
    SkipPreviewer();
    // Replaces the 10 frames per second of the fixture. The recording covers the full screen, and
    // each of its frames is decoded below.
    SetRecorderSettings(product, "BaseSettings", {{"luzhipinlv", "2"}});
    recorder.emplace(product, editor);
    OpenRange(); // it stays open until another area is chosen
    recorder->Choose(IDC_CAPTURE_MODE, 0);
    CRect panel;
    // The place must be read before the start, while the panel is still shown. The pixels below
    // are chosen by it.
    GetWindowRect(recorder->Panel(), &panel);
    PressKey(VK_F8);
    recorder->WaitForState("Recording");
    EXPECT_FALSE(IsWindowVisible(recorder->Panel()));
    PressKey(VK_F2);
    PressKey(VK_F7);
    recorder->WaitForState("Paused");
    // The time at the pause is the base for the check that the recording goes on afterwards.
    const int paused = std::atoi(recorder->Text(IDC_RECORDED_TIME).substr(5).c_str());
    scene.MoveSquare();
    PressKey(VK_F6);
    // The time must still advance after the second press, so a repeated F6 may not pause the
    // recording again.
    PressKey(VK_F6);
    recorder->WaitForTime(paused + 1);
    PressKey(VK_F8);

    const CString path = editor.WaitForRecording();
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path)) << path;
    // Entry 0 of the list records the whole screen. The test needs a screen of exactly this size.
    EXPECT_EQ(CSize(reader.video.width, reader.video.height), CSize(1920, 1080));
    Gdiplus::Color under, beside, square;
    const ImagePtr first = reader.DecodeFrame(0).bitmap;
    // One point lies 3 pixels inside the panel's former place and the other 50 pixels to the left
    // of it. On a plain desktop they have the same colour if the panel wasn't recorded.
    first->GetPixel(panel.left + 3, panel.Center().y, &under);
    first->GetPixel(panel.left - 50, panel.Center().y, &beside);
    EXPECT_EQ(under.GetValue(), beside.GetValue());
    // The scene begins at (100, 100) and the moved square covers 200 to 280 and 80 to 160 in it,
    // so its centre on the screen is (340, 220).
    reader.DecodeFrame(reader.video.frameCount - 1).bitmap->GetPixel(340, 220, &square);
    EXPECT_EQ(square.ToCOLORREF(), Square);
    // The test pressed F8, F2, F7 and F6, and none of them may appear as a pressed key in a frame.
    for (int frame = 0; frame < reader.video.frameCount; ++frame)
        EXPECT_EQ(reader.DecodeFrame(frame).marks.key, -1) << "a key of the recorder";
    EXPECT_TRUE(ReadTextFile(path + ".marks.txt").starts_with("0:0:"));
}

// A panel outside the recorded area stays open, and in current versions of Windows also one within it.
TEST_F(Recorder, WhatIsTypedAfterTheStartGoesToTheOtherProgram)
{
    SkipPreviewer();
    CWnd page;
    page.Create({.className = L"EDIT", .style = WS_POPUP | WS_VISIBLE, .rect = {400, 300, 700, 340}});
    recorder.emplace(product, editor);
    recorder->Press(IDC_RECORD);
    recorder->WaitForState("Recording");
    // Typed text goes to the window with the focus. It arrives in the page only if the panel has
    // given the focus back after the click on its button.
    TypeText("one two");
    WaitUntil("the text", [&] { return WindowText(page) == "one two"; });
    Click(recorder->Panel(), {5, 5}); // activates the panel
    WaitUntil("the panel", [&] { return GetForegroundWindow() == recorder->Panel(); });
    // In an active dialog, these keys would normally press a button or close it. Here they must
    // neither stop nor pause the recording.
    for (const WORD key : {VK_SPACE, VK_RETURN, VK_ESCAPE}) PressKey(key);
    // Waits until the time has advanced once more, because the state alone could be read before a
    // wrongly accepted key takes effect.
    recorder->WaitForTime(std::atoi(recorder->Text(IDC_RECORDED_TIME).substr(5).c_str()) + 1);
    recorder->WaitForState("Recording");
}

TEST_F(Recorder, TheHintForTheStopKeyIsNotInTheFilm)
{
    SkipPreviewer();
    SetRecorderSettings(product, "RecordDest", {{"luxiangshiyincangben", "1"}});
    recorder.emplace(product, editor);
    PressKey(VK_F8);
    recorder->WaitForState("Recording");
    EXPECT_TRUE(IsWindowVisible(recorder->Panel())) << "it tells the key, outside the range";
    // The panel is visible at first and must then hide by itself, without a further key.
    WaitUntil([&] { return !IsWindowVisible(recorder->Panel()); });
    PressKey(VK_F8);
    editor.WaitForRecording();
    EXPECT_EQ(recorder->WaitForEnd(), 0);

    // A point near the lower right corner of a screen of 1920 × 1080, which the next recording
    // covers completely.
    const CPoint aboveTray(1850, 1030);
    MoveMouse(scene, {10, 10}); // and not to the icon, which would show its tip
    // The colour is read before the second recorder starts, so it is that of the desktop without a
    // hint. A device context for a null window covers the whole screen.
    const COLORREF desktop = GetPixel(CClientDC(nullptr), aboveTray.x, aboveTray.y);
    recorder.emplace(product, editor);
    recorder->Choose(IDC_CAPTURE_MODE, 0);
    PressKey(VK_F8);
    recorder->WaitForTime(2);
    TakePicture(GetDesktopWindow(), "recorder-full-screen");
    PressKey(VK_F8);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(editor.WaitForRecording()));
    // The hint might be visible for a short time only, so every frame is compared.
    for (int frame = 0; frame < reader.video.frameCount; ++frame) {
        Gdiplus::Color seen;
        reader.DecodeFrame(frame).bitmap->GetPixel(aboveTray.x, aboveTray.y, &seen);
        EXPECT_EQ(seen.ToCOLORREF(), desktop) << frame;
    }
}

TEST_F(Recorder, ItsQuestionIsNotInTheFilm)
{
    SkipPreviewer();
    MoveMouse(scene, {10, 10}); // and not to the icon, which would show its tip
    recorder.emplace(product, editor);
    recorder->Choose(IDC_CAPTURE_MODE, 0);
    PressKey(VK_F8);
    recorder->WaitForTime(1);
    // The message is posted because a sent one would block the test for as long as the question is
    // open.
    PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
    const HWND question = WaitForTopWindow(
        "the question", [](HWND window) { return GetDlgItem(window, IDC_MESSAGE_SECOND) != nullptr; });
    CRect place;
    GetWindowRect(question, &place);
    // A point inside the question, far enough from its edge to miss the border.
    const CPoint corner = place.TopLeft() + CPoint(20, 20);
    // Keeps the question open for a second while the recording goes on. At 10 frames per second, a
    // question that is recorded would be in about ten frames.
    PumpMessages(1000);
    // This is the colour of the question itself, read from the screen while it is open. The loop
    // counts the frames that have it at the same point.
    const COLORREF shown = GetPixel(CClientDC(nullptr), corner.x, corner.y);
    // The second button lets the recording continue, otherwise the wait for the third second would
    // fail.
    Answer(question, IDC_MESSAGE_SECOND);
    recorder->WaitForTime(3);
    PressKey(VK_F8);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(editor.WaitForRecording()));
    int seenFor = 0;
    for (int frame = 0; frame < reader.video.frameCount; ++frame) {
        Gdiplus::Color seen;
        reader.DecodeFrame(frame).bitmap->GetPixel(corner.x, corner.y, &seen);
        seenFor += seen.ToCOLORREF() == shown;
    }
    // It was open for at least ten frames. A busy computer may need a moment to repaint the screen.
    EXPECT_LE(seenFor, 2);
}

TEST_F(Recorder, KeysWorkWhileTheHelpOfThePanelIsOpen)
{
    SkipPreviewer();
    constexpr int help = 61003; // the command of the "?" in the caption
    recorder.emplace(product, editor);
    // Opens the help and returns its window. The command is posted, since the help is a dialog and
    // a sent command would not return before it closes.
    const auto openHelp = [&] {
        PostMessageW(recorder->Panel(), WM_COMMAND, help, 0);
        return recorder->Dialog();
    };
    openHelp();
    PressKey(VK_F8);
    recorder->WaitForTime(1);

    // Above it, the help about the keyboard or a menu may be open.
    const HWND tips = openHelp();
    // Opens a second dialog on top of the first, so that the key has to work through two levels.
    PostMessageW(tips, WM_COMMAND, help, 0);
    WaitForTopWindow("the help about the keyboard", [=](HWND window) {
        return GetWindow(window, GW_OWNER) == tips && ShowsControls(window);
    });
    PressKey(VK_F7);
    // Pausing must also close the help, together with the dialog above it.
    WaitUntil("the end of the help", [=] { return !IsWindow(tips); });
    recorder->WaitForState("Paused");
    // The position -1 means that the menu was requested with the keyboard, so no mouse position is
    // needed.
    PostMessageW(GetDlgItem(openHelp(), IDC_TIP_TEXT), WM_CONTEXTMENU, 0, -1);
    // 32768 is the class atom that Windows uses for popup menus. They have no control by which
    // they could be found.
    WaitForTopWindow("the menu", [](HWND window) { return GetClassLongPtrW(window, GCW_ATOM) == 32768; });
    PressKey(VK_F8);
    // Durations of recordings are in milliseconds, so one recorded second gives at least 1000.
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
}

TEST_F(Recorder, TheStopKeyAnswersTheQuestionWhetherToStop)
{
    Begin(1);
    PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
    recorder->Dialog();
    // The key has to count as the answer to stop. Nothing is pressed in a previewer afterwards, so
    // the recording must reach the editor directly.
    PressKey(VK_F8);
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
    EXPECT_EQ(recorder->WaitForEnd(), 0);
}

// What follows a pause may be private.
TEST_F(Recorder, ADoubleClickStartsAndPauses)
{
    SkipPreviewer();
    recorder.emplace(product, editor);
    // During a recording this button says "Stop", so the second click of the pair would end the
    // recording at once if it were accepted.
    DoubleClick(GetDlgItem(recorder->Panel(), IDC_RECORD), {10, 10});
    recorder->WaitForTime(1);
    // The button turns into "Continue" when the recording pauses, so here the second click could
    // resume it.
    DoubleClick(GetDlgItem(recorder->Panel(), IDC_PAUSE), {10, 10});
    recorder->WaitForState("Paused");
    // The state is checked again after half a second, as a delayed second click might resume the
    // recording after the first check.
    PumpMessages(500);
    recorder->WaitForState("Paused");
    recorder->Press(IDC_RECORD);
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
}

TEST_F(Recorder, AWmvRecordingWithoutItsPlaceIsKeptForTheNextStart)
{
    SetRecorderSettings(product, "BaseSettings", {{"WMV", "1"}});
    Begin(1);
    // While a WMV recording runs, its pictures are in a file with this ending.
    const CString pictures = ListFilesInFolder(folder, "*.part.wmv").at(0);
    // Cuts the name at its first dot: "take.part.wmv" leads to "take.wmv", the name of the
    // finished film.
    const CString target = folder + "\\" + pictures.substr(0, pictures.find('.')) + ".wmv";
    // A folder with the name of the film keeps the recorder from creating a file there.
    CreateDirectoryW(Wide(target).c_str(), nullptr);
    recorder->Press(IDC_RECORD);
    Answer(WaitForTopWindow("the message",
                            [](HWND window) { return GetDlgItem(window, IDC_MESSAGE_FIRST) != nullptr; }),
           IDC_MESSAGE_FIRST);
    // The note about missing parts of Windows doesn't appear, because the disk has refused the film.
    recorder->WaitForState("Ready");
    PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
    // An empty path means that the recorder has ended without a recording for the editor. The
    // pictures must nevertheless stay on the disk.
    EXPECT_EQ(editor.WaitForRecording(), "");
    EXPECT_TRUE(FileExists(folder + "\\" + pictures));
}

TEST_F(Recorder, ShowsEachStateAndAsksBeforeItEnds)
{
    recorder.emplace(product, editor);
    TakePicture(recorder->Panel(), "recorder-idle");
    OpenRange();
    TakePicture(GetDesktopWindow(), "recorder-range");
    recorder->Press(IDC_RECORD);
    recorder->WaitForTime(1);
    EXPECT_EQ(recorder->Text(IDC_RECORD), "Stop");
    // The settings must not be changed during a recording.
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(recorder->Panel(), IDC_SETTINGS)));
    TakePicture(recorder->Panel(), "recorder-recording");
    recorder->Press(IDC_PAUSE);
    recorder->WaitForState("Paused");
    EXPECT_EQ(recorder->Text(IDC_PAUSE), "Continue");
    TakePicture(recorder->Panel(), "recorder-paused");

    // The second button returns to the paused recording, which the wait at the start of the next
    // pass confirms. The first button then stops it and hands it over.
    for (const int answer : {IDC_MESSAGE_SECOND, IDC_MESSAGE_FIRST}) {
        recorder->WaitForState("Paused");
        PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
        Answer(recorder->Dialog(), answer);
    }
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
    EXPECT_EQ(recorder->WaitForEnd(), 0);
}

// The recorded program may cover it. Who wants to record again would otherwise speak for nothing.
TEST_F(Recorder, TheStartKeyShowsThePreviewerThatMustBeAnsweredFirst)
{
    Begin(1);
    recorder->Press(IDC_RECORD);
    recorder->WaitForState("Previewing");
    const HWND previewer = WaitForTopWindow("the previewer", [](HWND window) {
        DWORD process = 0;
        GetWindowThreadProcessId(window, &process);
        // The recorder starts the previewer, so the test has no handle of it and finds the process
        // by its name.
        return process == FindProcessIdByName("Previewer.exe");
    });
    // Covers the previewer, so that it has to be brought to the front by the key.
    const OtherWindow film(CRect(0, 0, 1900, 1000));
    film.Activate();
    // A recording that awaits an answer has precedence: the key must show the previewer instead of
    // starting a new one.
    PressKey(VK_F8);
    WaitUntil("the previewer in front", [=] { return GetForegroundWindow() == previewer; });
    PressInPreviewer("Use");
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
}

TEST_F(Recorder, ReturnsNoDeletedRecordings)
{
    Begin(1);
    recorder->Press(IDC_RECORD);
    const HWND previewer = PressInPreviewer("Delete");
    // GetLastActivePopup returns the window itself while it has no popup, so a different result
    // means that the question is open.
    WaitUntil("the question", [=] { return GetLastActivePopup(previewer) != previewer; });
    PressInPreviewer("Yes");
    EXPECT_EQ(editor.WaitForRecording(), "");
    EXPECT_EQ(Files(), CStringArray());
}

TEST_F(Recorder, ReturnsTheFilmThatThePreviewerHadConverted)
{
    Begin(1);
    recorder->Press(IDC_RECORD);
    const HWND previewer = PressInPreviewer("Convert...");
    WaitUntil("the file dialog", [=] { return GetLastActivePopup(previewer) != previewer; });
    const HWND dialog = GetLastActivePopup(previewer);
    // The name has letters outside ASCII, which must survive the way from the dialog through the
    // previewer and the recorder to the editor. The film lies outside the recorder's folder, so
    // Files doesn't list it.
    const CString film = product.folder.path + "\\Grüße.mp4";
    // The identifier of the box for the file name in the common file dialogs of Windows.
    constexpr int FileNameBox = 1148;
    SendMessageW(WaitForControl(dialog, FileNameBox), WM_SETTEXT, 0, LPARAM(Wide(film).c_str()));
    Answer(dialog, IDOK);
    EXPECT_EQ(editor.WaitForRecording(), film);
    EXPECT_EQ(ProbeText(film, "a", "stream=codec_name"), "aac");
    // FFmpeg's seconds become milliseconds here. The film may differ from the recording, which is
    // still in the folder, by 1 millisecond.
    EXPECT_NEAR(1000 * ProbeNumber(film, "v", "stream=duration"),
                GetRecordingDuration(folder + "\\" + Files().at(0)), 1);
}

TEST_F(Recorder, WorksWithoutThePreviewer)
{
    // With this folder gone, no previewer can be asked, and the recording must go straight to the
    // editor.
    DeleteFolderTree(product.path + "\\Recorder\\Player");
    Begin(1);
    recorder->Press(IDC_RECORD);
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
}

TEST_F(Recorder, SavesWhenTheUserLogsOff)
{
    Begin(1);
    // No button is pressed, so the end of the session alone must finish the recording and hand it
    // over.
    recorder->LogOff();
    EXPECT_GE(GetRecordingDuration(editor.WaitForRecording()), 1000);
    EXPECT_EQ(recorder->WaitForEnd(), 0);
}

TEST_F(Recorder, RecoversFromACrashAtItsNextStart)
{
    // These are indexes into Extensions: 0 is ".wqz" and 4 is ".mp4".
    for (const int format : {0, 4}) {
        // Removes the result of the former pass, because exactly one file is expected after the
        // recovery.
        EmptyFolder(folder);
        SetRecorderSettings(product, "UserInfoEdit", {{"xianshiwenzi", "1"}, {"xianshineirong", "© us"}});
        recorder.emplace(product, editor);
        recorder->Choose(IDC_OUTPUT_FORMAT, format);
        recorder->Press(IDC_RECORD);
        recorder->WaitForTime(3);
        const HWND panel = recorder->Panel();
        // Destroying the object in the middle of the recording stands for the crash.
        recorder.reset();
        // The next recorder would take the former one for running while this shared memory exists.
        // The temporary handle is closed at once, so the test itself doesn't keep the memory
        // alive.
        WaitUntil("the crash", [=] {
            return !IsWindow(panel) && !CHandle(OpenFileMappingW(FILE_MAP_READ, FALSE, L"vtrlecstd"));
        });

        recorder.emplace(product, editor);
        const HWND message = recorder->Dialog();
        TakePicture(message, "recorder-recovered");
        Answer(message, IDC_MESSAGE_FIRST);
        ASSERT_EQ(Files().size(), 1u);
        const CString path = folder + "\\" + Files()[0];
        EXPECT_EQ(GetFileExtension(path), Extensions[format]);
        // FFmpeg reports seconds and GetRecordingDuration milliseconds, so the former are
        // multiplied. At least one of the three recorded seconds must be recovered.
        EXPECT_GE(format ? 1000 * ProbeNumber(path, "v", "stream=duration") : GetRecordingDuration(path),
                  1000);
        // The caption is checked in recordings that the reader opens, where it is stored as text.
        // The sign "©" shows whether its encoding survives.
        if (RecordingReader reader; reader.Open(path)) {
            EXPECT_EQ(FieldText(reader.overlays->caption.text), "© us");
        }
        PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
        // A recovered recording stays in the folder and isn't handed to the editor.
        EXPECT_EQ(editor.WaitForRecording(), "");
        EXPECT_EQ(recorder->WaitForEnd(), 0);
    }
}

// The user clicks "Record screen" again while the former recorder still waits for a disk.
TEST_F(Recorder, StartsWhenTheFormerOneHasEnded)
{
    // The test takes the place of the former recorder by holding the shared memory that marks the
    // first instance.
    CHandle former;
    ASSERT_TRUE(IsFirstInstance(L"vtrlecstd", former));
    const auto endFormer = [&](DWORD delay) {
        // The delay is copied, because the parameter is gone when the thread runs. The handle is
        // captured by reference, so that the thread closes the one of the test.
        return CThread([&, delay](std::stop_token) {
            Sleep(delay);
            former.Reset();
        });
    };
    {
        const CThread ending = endFormer(2000);
        recorder.emplace(product, editor);
        PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
        EXPECT_EQ(editor.WaitForRecording(), "");
        EXPECT_EQ(recorder->WaitForEnd(), 0);
    }
    // After a restart of the editor, the first recorder hands its recording to the new one.
    ASSERT_TRUE(IsFirstInstance(L"vtrlecstd", former));
    editor.block.SetEditorWindow(editor.window);
    const Program second(product.path + "\\Recorder\\Vestrel.exe");
    // Acts as the first recorder and hands over a text instead of a path, while the second one
    // still waits for the shared memory.
    ASSERT_TRUE(editor.block.HandOver("film"));
    const CThread ending = endFormer(2000);
    EXPECT_EQ(second.WaitForEnd(), 0);
    EXPECT_EQ(editor.WaitForRecording(), "film");
}

TEST_F(Recorder, DoesntChangeForeignFiles)
{
    CreateDirectoryW(Wide(folder).c_str(), nullptr);
    ASSERT_TRUE(TestClip{.options = "-c:v mpeg4"}.Write(folder + "\\holiday.part.avi"));
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(folder + "\\gift.wqz"));
    // Both files are named like the beginning of a date. One lies in the recorder's folder and the
    // other outside, where the crafted recordings refer to it.
    const CString own = folder + "\\2024", elsewhere = product.folder.path + "\\2024";
    for (const CString& other : {folder + "\\holiday.part.mp3", own, elsewhere})
        ASSERT_TRUE(ReplaceWholeFile(other, "precious"));
    // The upper half of a FILETIME counts steps of about 429 seconds from 1601, so this is a date
    // in 2009. Even such an old file must stay if it isn't the recorder's own.
    const FILETIME longAgo{0, 30'000'000};
    SetFileTime(OpenFileHandle(own, GENERIC_WRITE, 0, OPEN_EXISTING), &longAgo, &longAgo, &longAgo);
    // This is how an unfinished recording looks whose sound is in another file.
    CString gift = *ReadWholeFile(folder + "\\gift.wqz");
    // The header begins after the first 4 bytes of the file. A total size of zero marks the
    // recording as unfinished.
    gift.replace(4 + offsetof(RecordingHeader, totalBytes), 4, 4, '\0');
    // Replaces as many characters as it inserts, so the rest of the file keeps its place. Recovery
    // must not take or delete the file that is named here.
    gift.replace(4 + offsetof(RecordingHeader, soundPart), elsewhere.size(), elsewhere);
    // The same content gets a foreign name and one with date and time. Only the latter may be
    // recovered, so "gift.wqz.part" has to remain in the list below.
    for (const char* name : {"\\gift.wqz.part", "\\2024-05-06_070809.wqz.part"})
        ASSERT_TRUE(ReplaceWholeFile(folder + name, gift));
    DeleteFileW(Wide(folder + "\\gift.wqz").c_str());

    recorder.emplace(product, editor);
    Answer(recorder->Dialog(), IDC_MESSAGE_FIRST);
    PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
    EXPECT_EQ(recorder->WaitForEnd(), 0);
    CStringArray files = Files();
    std::ranges::sort(files);
    EXPECT_EQ(files, (CStringArray{"2024", "2024-05-06_070809.wqz", "gift.wqz.part", "holiday.part.avi",
                                   "holiday.part.mp3"}));
    EXPECT_EQ(ReadWholeFile(elsewhere), "precious");
}

TEST_F(Recorder, KeepsItsRecordingsInItsTemporaryFolders)
{
    SkipPreviewer();
    // CreateDirectoryW creates one level at a time, so the outer folder has to come first.
    for (const char* name : {"\\Temp", "\\Temp\\Work"}) {
        const CString temp = product.path + "\\Recorder" + name;
        CreateDirectoryW(Wide(temp).c_str(), nullptr);
        SetRecorderSettings(product, "BaseSettings", {{"linshiwenjianjia", temp}});
        Begin(1);
        recorder->Press(IDC_RECORD);
        const CString path = editor.WaitForRecording();
        EXPECT_EQ(GetFolderOfPath(path), temp);
        EXPECT_EQ(recorder->WaitForEnd(), 0);
        EXPECT_GE(GetRecordingDuration(path), 1000);
        // Another start and end must not clear away the finished recording, although it lies in a
        // folder for temporary files.
        recorder.emplace(product, editor);
        PostMessageW(recorder->Panel(), WM_CLOSE, 0, 0);
        EXPECT_EQ(recorder->WaitForEnd(), 0);
        EXPECT_GE(GetRecordingDuration(path), 1000);
    }
}

TEST_F(Recorder, ReportsAMissingMicrophoneBeforeTheRecording)
{
    SkipPreviewer();
    SetRecorderSettings(product, "SoundSettings", {{"morenluyinshebei", "Unplugged microphone"}});
    recorder.emplace(product, editor);
    recorder->Press(IDC_RECORD);
    // The second button goes on without the microphone, as the advancing time then shows.
    Answer(recorder->Dialog(), IDC_MESSAGE_SECOND);
    recorder->WaitForTime(1);
    recorder->Press(IDC_RECORD);
    RecordingHeader header;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    EXPECT_TRUE(ReadRecordingInfo(editor.WaitForRecording(), header, audio, video));
    // The recorder may not silently use another device in place of the chosen one.
    EXPECT_TRUE(audio.empty()) << "another microphone was recorded";
}

TEST_F(Recorder, ArrowKeysSelectEveryAreaWithoutOpeningADialog)
{
    recorder.emplace(product, editor);
    recorder->Choose(IDC_CAPTURE_MODE, 0);
    const HWND list = GetDlgItem(recorder->Panel(), IDC_CAPTURE_MODE);
    // The keys wait behind the work that closing the list has posted, like those of a user.
    const auto press = [&](int key, int mode) {
        PostMessageW(list, WM_KEYDOWN, key, 0);
        // Waits for each selection before the next key. The list belongs to another process, but
        // this message passes just numbers and works there too.
        WaitUntil([&] { return SendMessageW(list, CB_GETCURSEL, 0, 0) == mode; });
    };
    // Goes down through the entries 1, 2 and 3. The step back to 2 shows that the last entry
    // hasn't trapped the selection.
    for (int mode = 1; mode < 4; ++mode) press(VK_DOWN, mode);
    press(VK_UP, 2);
    // A modal dialog disables its owner, so an enabled panel means that none is open.
    EXPECT_TRUE(IsWindowEnabled(recorder->Panel()))
        << "a dialog has opened: " << WindowText(GetLastActivePopup(recorder->Panel()));
}

TEST_F(Recorder, ARestartedEditorGetsTheRecording)
{
    SkipPreviewer();
    Begin(1);
    // Gives up the shared block of the first editor, as if that editor had ended.
    editor.block = {};
    WaitingEditor newEditor;
    // Starts for the new editor while the first recorder is still recording. It must wait and
    // leave that recording alone.
    const RunningRecorder second(product, newEditor);
    recorder->WaitForTime(2);
    EXPECT_TRUE(second.IsRunning());
    recorder->Press(IDC_RECORD);
    const int code = second.WaitForEnd();
    EXPECT_TRUE(code == 0 || code == 1) << code << "; 1 when the first had ended before it looked for it";
    // The first recorder has to deliver the whole recording to the new editor, including the part
    // made after the change.
    EXPECT_GE(GetRecordingDuration(newEditor.block.TakeRecording().value_or("")), 2000);
}

TEST_F(Recorder, ShowsThePathOfTheRecordingIfTheEditorIsClosed)
{
    SkipPreviewer();
    Begin(1);
    editor.block = {};
    recorder->Press(IDC_RECORD);
    // WaitForWindow without a title accepts any visible window of the program. The panel must be
    // gone first, or it would be taken for the message.
    WaitUntil("the panel's end", [&] { return !IsWindow(recorder->Panel()); });
    Answer(recorder->WaitForWindow(), IDC_MESSAGE_FIRST);
    EXPECT_EQ(recorder->WaitForEnd(), 0);
    EXPECT_EQ(Files().size(), 1u);
}

TEST_F(Recorder, EndsAtOnceWithoutAnEditorsWindow)
{
    // Stands for two cases: no editor has entered its window, or the entered handle doesn't belong
    // to a window. Both must give the exit code 1.
    for (const HWND window : {HWND(nullptr), HWND(0x7FF0)}) {
        editor.block.SetEditorWindow(window);
        EXPECT_EQ(Program(product.path + "\\Recorder\\Vestrel.exe").WaitForEnd(), 1);
    }
}
