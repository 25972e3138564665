// These programs don't contain the FFmpeg libraries.
#include <gmock/gmock.h>

#include <windows.h>
#include <mmsystem.h>
#include <mmreg.h>
#include <msacm.h>
#include <psapi.h>
#include <mutex>
#include <set>

#include "common/files/filedialogs.h"
#include "common/files/folders.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "media/engine/libraries.h"
#include "playback/passworddialog.h"
#include "playback/resource.h"
#include "player/mediafile.h"
#include "player/playerapp.h"
#include "player/previewerdialog.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/editing/selfplayingexe.h"
#include "recfile/overlays/dibcanvas.h"
#include "spare/common/process.h"
#include "tests/support/message.h"
#include "tests/support/folder.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/loopdevice.h"
#include "tests/support/otherprogram.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

using namespace testing;

namespace {

using State = RecordingPlaybackWindow::State;

MMRESULT WINAPI FindNoDecoder(HACMSTREAM*, HACMDRIVER, WAVEFORMATEX*, WAVEFORMATEX*, WAVEFILTER*, DWORD_PTR,
                              DWORD_PTR, DWORD)
{
    return ACMERR_NOTPOSSIBLE;
}

decltype(&ReadFile) systemRead;
std::set<HANDLE> unplugged; // opened before the disk was removed
std::mutex unpluggedLock;
bool isUnplugged = false;

// Files that were open when their disk was removed stay unreadable after it has come back.
BOOL WINAPI ReadRemovedDisk(HANDLE file, LPVOID buffer, DWORD count, LPDWORD read, LPOVERLAPPED place)
{
    wchar_t name[MAX_PATH] = {};
    GetFinalPathNameByHandleW(file, name, MAX_PATH, 0);
    const std::lock_guard guard(unpluggedLock);
    if (isUnplugged && std::wstring_view(name).ends_with(L".wqz")) unplugged.insert(file);
    if (!unplugged.contains(file)) return systemRead(file, buffer, count, read, place);
    SetLastError(ERROR_DEVICE_NOT_CONNECTED);
    return FALSE;
}

// Returns the number of the picture that is visible in this part of a window.
int NumberOnScreen(HWND window, CRect rect)
{
    MapWindowPoints(window, nullptr, reinterpret_cast<POINT*>(&rect), 2);
    const DibCanvas canvas(rect.Size());
    BitBlt(canvas, 0, 0, rect.Width(), rect.Height(), CClientDC(nullptr), rect.left, rect.top, SRCCOPY);
    return FrameNumber(canvas.Pixels().data(), rect.Width(), rect.Height());
}

class Player : public Test
{
protected:
    bool Record(double seconds, const std::vector<ProfileValue>& player = {}) const
    {
        return TestRecording{.seconds = seconds, .rate = 10, .codec = Mp3Sound, .player = player}.Write(path);
    }
    bool AddQuizzes(const std::vector<QuizItem>& quizzes) const
    {
        const CString file = path + ".sqz";
        return WriteQuizItems(file, quizzes) && AppendQuizTrailer(path, file);
    }
    void Open(PlayerDialog& dialog)
    {
        ASSERT_TRUE(dialog.Create());
        dialog.Show();
        SetForegroundWindow(dialog);
        ASSERT_TRUE(WaitUntil([&] { return dialog.playback.GetCurrentFrame() >= 0; }));
    }
    static bool Shows(PlayerDialog& dialog, int number)
    {
        return WaitUntil(
            [&] { return NumberOnScreen(dialog.playback, dialog.playback.PictureRect()) == number; });
    }
    static CString Shipped(const CString& name) { return NamedFolder(L"APP_FOLDER") + "\\Recorder\\" + name; }
    static HWND WindowCalled(const wchar_t* title)
    {
        HWND window = nullptr;
        WaitUntil([&] { return IsWindowVisible(window = FindWindowW(nullptr, title)); });
        return window;
    }

    PlayerApp app{PlayerApp::Player};
    TestFolder folder;
    CString path = folder.path + "\\Lektion 介绍.wqz";
};

TEST_F(Player, HasSoundAfterEverySeekWithoutTheLibraries)
{
    ASSERT_NE(0, InitFFmpegLibraries());
    for (const TestRecording& recording :
         {TestRecording{.seconds = 20, .rate = 10, .codec = Mp3Sound},
          TestRecording{.seconds = 20, .rate = 10, .sampleRate = 8000, .channels = 1}}) {
        ASSERT_TRUE(recording.Write(path));
        for (const auto& [rate, channels] : {std::pair{44100, 2}, {22050, 1}, {48000, 2}}) {
            RecordingDocument document;
            ASSERT_TRUE(document.Open(path));
            document.outputRate = rate;
            document.outputChannels = channels;
            for (const int from : {0, 17000, 3000}) {
                std::vector<int16_t> samples, piece;
                for (int at = from; at < from + 2000 && document.GetMixedAudio(at, 200, piece); at += 200)
                    samples.insert(samples.end(), piece.begin(), piece.end());
                EXPECT_THAT(ClickTimes(samples, rate, channels), Pointwise(DoubleNear(2), {500, 1500}))
                    << recording.codec << " " << rate << " " << from;
            }
        }
    }
}

TEST_F(Player, PlaysPausesSeeksAndEndsOnItsLastPicture)
{
    ASSERT_TRUE(Record(30));
    PlayerDialog dialog(path, {});
    Open(dialog);
    RecordingPlaybackWindow& playback = dialog.playback;
    EXPECT_EQ(dialog.GetText(), "Lektion 介绍.wqz");
    ASSERT_TRUE(WaitUntil([&] { return playback.GetCurrentFrame() >= 3; }));
    Click(dialog.Item(ID_PLAY));
    ASSERT_EQ(playback.GetState(), State::Paused);
    const int64_t paused = playback.Position();
    PumpMessages(300);
    EXPECT_EQ(playback.Position(), paused);
    PressKey(VK_RIGHT);
    EXPECT_TRUE(Shows(dialog, int(paused + 5000) / 100));
    TakePicture(dialog, "player");
    EXPECT_EQ(LayoutFaults(dialog), "");

    const HWND slider = dialog.Item(IDC_POSITION);
    const CRect bar = CWnd::FromHandle(slider)->ClientRect();
    Click(slider, bar.Center());
    EXPECT_NEAR(double(playback.Position()), 15000, 300) << "where the user has clicked";

    dialog.Send(UWM_SLIDER_POSITION, 0, 980);
    EXPECT_TRUE(Shows(dialog, 294));
    PressKey(VK_SPACE);
    WaitUntil([&] { return playback.GetState() == State::Ended; });
    EXPECT_TRUE(Shows(dialog, 299));
    EXPECT_EQ(dialog.ItemText(IDC_TIME), "0:00:30 / 0:00:30");
    Click(dialog.Item(ID_STOP));
    EXPECT_TRUE(Shows(dialog, 0));

    const CRect before = dialog.WindowRect();
    DoubleClick(playback, playback.ClientRect().Center());
    EXPECT_EQ(dialog.WindowRect().Height(), GetSystemMetrics(SM_CYSCREEN));
    EXPECT_GT(playback.PictureRect().Height(), 900);
    EXPECT_TRUE(Shows(dialog, 0));
    PressKey(VK_ESCAPE);
    EXPECT_TRUE(dialog.WindowRect() == before);
}

TEST_F(Player, PlaysTheFurtherPartsOfASplitRecording)
{
    ASSERT_TRUE(Record(10));
    const CString further = folder.path + "\\two.wqz";
    ASSERT_TRUE(TestRecording({.seconds = 1, .rate = 10, .firstNumber = 100}).Write(further));
    PlayerDialog dialog(path, {});
    dialog.furtherParts = {further};
    Open(dialog);
    const auto playToTheEnd = [&] {
        dialog.Send(UWM_SLIDER_POSITION, 0, 980);
        dialog.playback.Resume();
        EXPECT_TRUE(WaitUntil([&] { return dialog.GetText() == "two.wqz"; }));
        EXPECT_TRUE(Shows(dialog, 109));
        WaitUntil([&] { return dialog.playback.GetState() == State::Ended; });
    };
    playToTheEnd();
    PressKey(VK_LEFT);
    EXPECT_TRUE(Shows(dialog, 60)) << "five seconds earlier";
    playToTheEnd();
    Click(dialog.Item(ID_STOP));
    EXPECT_TRUE(Shows(dialog, 0));
    EXPECT_EQ(dialog.GetText(), "Lektion 介绍.wqz");
    EXPECT_EQ(dialog.playback.GetState(), State::Paused);
}

TEST_F(Player, TellsWhyAFurtherPartCannotBePlayedAndContinuesWithTheNext)
{
    ASSERT_TRUE(Record(1));
    const CString encrypted = folder.path + "\\two.wqz", missing = folder.path + "\\three.wqz",
                  last = folder.path + "\\four.wqz";
    ASSERT_TRUE(TestRecording({.seconds = 3, .rate = 10, .firstNumber = 200}).Write(last));
    ASSERT_TRUE(TestRecording({.seconds = 3, .rate = 10, .firstNumber = 100}).Write(encrypted));
    ASSERT_TRUE(ProtectRecording(encrypted, "secret"));
    std::atomic<bool> isTold = false;
    const CThread viewer([&](std::stop_token) {
        const HWND question = WindowCalled(L"Decrypt");
        SetDlgItemTextW(question, IDC_RECORDING_PASSWORD, L"secret");
        SendMessageW(question, WM_COMMAND, IDOK, 0);
        SendMessageW(WindowCalled(L"" PRODUCT_NAME), WM_COMMAND, IDC_MESSAGE_FIRST, 0);
        isTold = true;
    });
    PlayerDialog dialog(path, {});
    dialog.furtherParts = {encrypted, missing, last};
    Open(dialog);
    const RecordingPlaybackWindow& playback = dialog.playback;
    const auto shows = [&](int number) {
        return WaitUntil([&] {
            return playback.Overlays() && NumberOnScreen(playback, playback.PictureRect()) >= number;
        });
    };
    EXPECT_TRUE(shows(100));
    EXPECT_TRUE(WaitUntil([&] { return isTold.load(); }));
    EXPECT_TRUE(shows(200));
}

TEST_F(Player, ARecordingThatIsNotOnThisComputerYetIsNotCalledDamaged)
{
    ASSERT_TRUE(ReplaceWholeFile(path, "no recording"));
    EXPECT_EQ(DescribeUnplayable(path), "This file cannot be played:\n" + path);
    const OtherProgram cloud = OtherProgram::Holding(path, Sharing::Nothing);
    EXPECT_THAT(DescribeUnplayable(path), HasSubstr("not yet on this computer"));
}

TEST_F(Player, WorksWhileTheDiskDoesntRespond)
{
    ASSERT_TRUE(Record(60));
    HeldFolder disk(folder.path);
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    EXPECT_EQ(PlayerDialog(path, {}).DoModal(), IDCANCEL);
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    EXPECT_FALSE(PlayMediaFile(folder.path + "\\film.mp4"));
    WhenItTakesLong([&](ProgressDialog&) { disk.Release(); });
    PlayerDialog dialog(path, {});
    Open(dialog);
    EXPECT_EQ(dialog.playback.GetState(), State::Playing);
}

TEST_F(Player, ReportsALostSoundDeviceAndContinues)
{
    ASSERT_TRUE(Record(60));
    PlayerDialog dialog(path, "");
    dialog.playback.clock.openDevice = [](const PcmFormat&) { return std::make_unique<UnpluggedDevice>(); };
    Open(dialog);
    dialog.playback.Play();
    const auto showsBand = [&] { return GetPixel(CClientDC(dialog.playback), 2, 2) == RGB(56, 48, 36); };
    ASSERT_TRUE(WaitUntil(showsBand));
    TakePicture(dialog, "player-lost-sound");
    const int frame = dialog.playback.GetCurrentFrame();
    WaitUntil([&] { return dialog.playback.GetCurrentFrame() > frame; });

    // If there was no sound device from the start, there is no message about it.
    dialog.playback.clock.openDevice = [](const PcmFormat&) { return nullptr; };
    dialog.playback.Play();
    WaitUntil([&] { return !showsBand(); });
}

// As in the "N" editions of Windows.
TEST_F(Player, TellsThatWindowsCannotDecodeTheSound)
{
    ASSERT_TRUE(Record(60));
    void* const decoder =
        reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"msacm32.dll"), "acmStreamOpen"));
    void* const refusal = reinterpret_cast<void*>(&FindNoDecoder);
    ASSERT_TRUE(ReplaceImports(nullptr, decoder, refusal));
    PlayerDialog dialog(path, "");
    Open(dialog);
    dialog.playback.Play();
    WaitUntil([&] { return GetPixel(CClientDC(dialog.playback), 2, 2) == RGB(56, 48, 36); });
    TakePicture(dialog, "player-no-decoder");
    const int frame = dialog.playback.GetCurrentFrame();
    WaitUntil([&] { return dialog.playback.GetCurrentFrame() > frame; });
    ReplaceImports(nullptr, refusal, decoder);
}

TEST_F(Player, UsesTheSettingsOfTheRecording)
{
    ASSERT_TRUE(Record(1, {{"putong", "1"},
                           {"chuangkoubiaoti", "Tour"},
                           {"beijingse", "255"},
                           {"quchuchuangkoubiankuang", "1"},
                           {"bofangkongzhi1", "1"}}));
    PlayerDialog looping(path, {});
    Open(looping);
    EXPECT_EQ(looping.GetText(), "Tour");
    EXPECT_TRUE(looping.playback.RectInParent() == looping.ClientRect()) << "neither frame nor controls";
    PressKey('C');
    EXPECT_FALSE(IsWindowVisible(looping.Item(ID_PLAY)));
    EXPECT_EQ(GetPixel(CClientDC(looping.playback), 2, 2), RGB(255, 0, 0));
    WaitUntil([&] { return looping.playback.Position() > 500; });
    WaitUntil(
        [&] { return looping.playback.Position() < 500 && looping.playback.GetState() == State::Playing; });
}

TEST_F(Player, ShowsOnDemandThatItPreparesTheRecording)
{
    ASSERT_TRUE(Record(5, {{"putong", "1"}, {"bofangkongzhi5", "1"}}));
    CWnd looker;
    looker.Create({.style = WS_POPUP});
    HWND progress = nullptr;
    looker.Post([&] {
        progress = GetTopWindow(nullptr);
        while (progress && !(IsWindowVisible(progress) && GetDlgItem(progress, IDC_PROGRESS_BAR)))
            progress = GetWindow(progress, GW_HWNDNEXT);
        TakePicture(progress, "player-progress");
    });
    PlayerDialog dialog(path, {});
    Open(dialog);
    EXPECT_TRUE(progress);
    EXPECT_FALSE(IsWindow(progress));
}

TEST_F(Player, WaitsForTheAnswersOfAQuiz)
{
    ASSERT_TRUE(Record(2));
    QuizItem quiz{.startMs = 500, .name = "What have you learnt?"};
    quiz.questions = {
        {.text = "Which key stops a recording?\r\nChoose one.", .answers = {{"F7"}, {"F8"}, {"Ctrl & C"}}},
        {.text = "Which are formats?",
         .answerType = FillingAnswer,
         .numbering = 5,
         .answers = {{"MP4"}, {"WMV"}}},
        {.text = "Anything else?", .answerType = SimpleAnswer}};
    ASSERT_TRUE(AddQuizzes({QuizItem{.startMs = 900, .name = "No questions"}, quiz}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    using Quiz = QuizPresentationWindow;
    Quiz& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    EXPECT_GE(dialog.playback.Position(), 500);
    Click(window.Item(Quiz::FirstAnswer));
    Click(window.Item(Quiz::FirstAnswer + 1));
    TakePicture(dialog, "player-quiz");
    EXPECT_EQ(LayoutFaults(window), "");
    const auto letterHeight = [&] {
        LOGFONTW font{};
        GetObjectW(HFONT(SendMessageW(window.Item(Quiz::FirstAnswer), WM_GETFONT, 0, 0)), sizeof font, &font);
        return std::abs(font.lfHeight);
    };
    const CRect place = window.RectInParent();
    window.Move(CRect(0, 0, 640, 360));
    const int usual = letterHeight();
    window.Move(CRect(0, 0, 1280, 720));
    EXPECT_NEAR(letterHeight(), 2 * usual, 2) << "the quiz grows with the picture";
    EXPECT_EQ(LayoutFaults(window), "");
    window.Move(place);
    EXPECT_EQ(window.ItemText(Quiz::FirstAnswer + 1), "b. F8");
    Click(window.Item(Quiz::NextButton));
    EXPECT_EQ(window.ItemText(Quiz::FirstAnswer + 1), "2) WMV");
    Click(window.Item(Quiz::FirstAnswer));
    Click(window.Item(Quiz::NextButton));
    TypeText("a c");
    Click(window.Item(Quiz::PreviousButton));
    EXPECT_EQ(SendMessageW(window.Item(Quiz::FirstAnswer), BM_GETCHECK, 0, 0), BST_CHECKED);
    EXPECT_EQ(window.Responses(),
              (std::vector<std::vector<QuizResponse>>{{{}, {true}, {}}, {{true}, {}}, {{false, "a c"}}}));
    Click(window.Item(Quiz::CommitButton));
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window) && window.Responses().empty(); }));
    PressKey(VK_RETURN);
    WaitUntil([&] { return dialog.playback.GetState() == State::Ended; });
}

// The length of a recording is rounded, so its last quiz may be a little later.
TEST_F(Player, AHebrewQuizStartsAtTheRight)
{
    ASSERT_TRUE(Record(1));
    const QuizItem quiz{.feedback = "כל הכבוד!",
                        .feedbackAfterAll = true,
                        .questions = {{.text = "איזה מקש עוצר?", .answers = {{"ראשון."}, {"F8"}}},
                                      {.text = "מה עוד?", .answerType = SimpleAnswer}}};
    ASSERT_TRUE(AddQuizzes({quiz}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    QuizPresentationWindow& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    const auto startsAtTheRight = [&](int control, int above) {
        constexpr int AnyText = 160;
        const CRect answer = CWnd::FromHandle(window.Item(control))->WindowRect();
        const DibCanvas canvas({answer.Width() - 8, answer.Height() + above - 4});
        BitBlt(canvas, 0, 0, canvas.Size().cx, canvas.Size().cy, CClientDC(nullptr), answer.left + 4,
               answer.top - above, SRCCOPY);
        int left = 0, right = 0;
        for (size_t i = 0; i < canvas.Pixels().size(); ++i)
            if (uint8_t(canvas.Pixels()[i]) > AnyText)
                ++(int(i) % canvas.Size().cx < canvas.Size().cx / 2 ? left : right);
        return left == 0 && right > 50;
    };
    constexpr int firstAnswer = QuizPresentationWindow::FirstAnswer, questionHeight = 30;
    TakePicture(dialog, "player-quiz-hebrew");
    EXPECT_TRUE(startsAtTheRight(firstAnswer, questionHeight));
    Click(window.Item(QuizPresentationWindow::NextButton));
    TypeText("שלום.");
    TakePicture(dialog, "player-quiz-hebrew-typed");
    EXPECT_TRUE(startsAtTheRight(firstAnswer, questionHeight));
    Click(window.Item(QuizPresentationWindow::CommitButton));
    TakePicture(dialog, "player-quiz-hebrew-feedback");
    EXPECT_TRUE(startsAtTheRight(QuizPresentationWindow::FeedbackBox, -4));
}

TEST_F(Player, OnlyTheAnswersEndAQuizAndTheLastOneIsAskedToo)
{
    ASSERT_TRUE(TestRecording({.seconds = 1, .rate = 30}).Write(path));
    QuizItem first{.startMs = 0, .name = "First"}, last{.startMs = 1001, .name = "Last"};
    for (const char* text : {"One", "Two", "Three"})
        first.questions.push_back({.text = text, .answers = {{"A"}}});
    last.questions = {{.text = "Four", .answers = {{"A"}}}};
    ASSERT_TRUE(AddQuizzes({first, last}));
    PlayerDialog dialog(path, {});
    std::atomic<int> heard = 0;
    dialog.playback.clock.openDevice = [&](const PcmFormat&) {
        ++heard;
        return nullptr;
    };
    Open(dialog);
    QuizPresentationWindow& window = dialog.playback.quizWindow;
    const auto isAsked = [&](size_t questions) {
        return WaitUntil([&] { return IsWindowVisible(window) && window.Responses().size() == questions; });
    };
    ASSERT_TRUE(isAsked(3));
    EXPECT_EQ(heard, 0) << "the recording has begun before its first quiz";
    PressKey(VK_ESCAPE);
    Click(dialog.Item(ID_PLAY));
    PressKey(VK_F11);
    EXPECT_EQ(dialog.WindowRect().Height(), GetSystemMetrics(SM_CYSCREEN));
    SetFocus(window.Item(QuizPresentationWindow::NextButton));
    PressKey(VK_ESCAPE);
    EXPECT_LT(dialog.WindowRect().Height(), GetSystemMetrics(SM_CYSCREEN))
        << "Esc only leaves the full screen";
    for (int question = 0; question < 3; ++question) {
        EXPECT_EQ(dialog.playback.GetState(), State::Asking) << question;
        PressKey(VK_RETURN);
    }
    ASSERT_TRUE(isAsked(1));
    PressKey(VK_RETURN);
    ASSERT_TRUE(WaitUntil([&] { return dialog.playback.GetState() == State::Ended; }));
    PressKey(VK_ESCAPE); // must not reach the quiz, which is hidden
    EXPECT_NE(dialog.playback.GetState(), State::Playing);
}

TEST_F(Player, PlaysAgainAfterADragToTheEndAndFillsAMaximisedWindow)
{
    ASSERT_TRUE(Record(20));
    PlayerDialog dialog(path, {});
    Open(dialog);
    Click(dialog.Item(ID_PLAY));
    ASSERT_EQ(dialog.playback.GetState(), State::Paused);
    dialog.Send(UWM_SLIDER_POSITION, 0, 1000);
    EXPECT_TRUE(Shows(dialog, 199));
    Click(dialog.Item(ID_PLAY));
    EXPECT_TRUE(WaitUntil([&] { return dialog.playback.Position() > 300; }));
    EXPECT_EQ(dialog.playback.GetState(), State::Playing);
    EXPECT_LT(dialog.playback.Position(), 19000);

    ShowWindow(dialog, SW_MAXIMIZE);
    const CRect picture = dialog.playback.PictureRect(), view = dialog.playback.ClientRect();
    EXPECT_TRUE(picture.Width() == view.Width() || picture.Height() == view.Height());
}

// A quiz at the end is earlier than the end of the last picture.
TEST_F(Player, ADragToTheEndDoesntSkipTheLastQuiz)
{
    ASSERT_TRUE(TestRecording({.seconds = 10, .rate = 29.97f}).Write(path));
    RecordingReader recording;
    ASSERT_TRUE(recording.Open(path));
    const int64_t lastPictureMs =
        ConvertRecordingTime(recording.video.frameCount - 1, false, recording.video.frameRate);
    for (const int64_t quizMs : {lastPictureMs, lastPictureMs + 20}) {
        const QuizItem quiz{.startMs = quizMs, .questions = {{.text = "One", .answers = {{"A"}}}}};
        ASSERT_TRUE(WriteQuizItems(path + ".sqz", {quiz}));
        const CString asked = path + Format("%lld.wqz", static_cast<long long>(quizMs));
        ASSERT_TRUE(CopyFileW(WidePath(path).c_str(), WidePath(asked).c_str(), TRUE));
        ASSERT_TRUE(AppendQuizTrailer(asked, path + ".sqz"));
        PlayerDialog dialog(asked, {});
        Open(dialog);
        ASSERT_GT(dialog.playback.ReadDuration(), quizMs);
        CRect slider;
        GetClientRect(dialog.Item(IDC_POSITION), &slider);
        Click(dialog.Item(IDC_POSITION), {slider.right - 2, slider.Center().y});
        ASSERT_TRUE(WaitUntil([&] { return dialog.playback.GetState() == State::Asking; })) << quizMs;
        PumpMessages(100);
        EXPECT_EQ(dialog.playback.GetState(), State::Asking);
        PressKey(VK_RETURN);
        EXPECT_TRUE(WaitUntil([&] { return dialog.playback.GetState() == State::Ended; }));
    }
}

TEST(PlayerSize, RecordingsAreLargeEnoughAndSharpOnEveryScreen)
{
    const CSize full(1920, 1080), fourK(3840, 2160), small(1280, 720);
    const struct
    {
        CSize recording, screen;
        int percent, factor;
    } cases[]{{small, full, 100, 1},  {small, full, 150, 1},       {small, fourK, 100, 1},
              {small, fourK, 150, 2}, {small, fourK, 175, 2},      {small, fourK, 250, 2},
              {full, fourK, 250, 2},  {{640, 360}, fourK, 250, 3}, {{640, 360}, full, 150, 2}};
    for (const auto& [recording, screen, percent, factor] : cases)
        EXPECT_EQ(RecordingPlaybackWindow::UsualSizeOf(recording, screen, 96 * percent / 100).cx,
                  recording.cx * factor)
            << recording.cx << " on " << screen.cx << " with " << percent << "%";
}

TEST_F(Player, GivesTheFeedbackThatFitsTheAnswers)
{
    ASSERT_TRUE(Record(2));
    QuizItem quiz{.startMs = 100, .name = "Keys", .feedback = "Thank you!", .feedbackAfterAll = true};
    quiz.questions = {{.text = "Which key stops?",
                       .feedback = "Try again.",
                       .showFeedback = true,
                       .answers = {{"F7"}, {"F8", "Right.", "The tray's icon\r\ndoes so, too."}}},
                      {.text = "Why?", .answerType = SimpleAnswer, .feedback = "Switched off."}};
    ASSERT_TRUE(AddQuizzes({quiz, QuizItem{.startMs = 200, .feedback = "Switched off."}}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    using Quiz = QuizPresentationWindow;
    Quiz& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    for (const auto& [answer, feedback] : {std::pair{-1, "Try again."},
                                           {0, "a. F7\r\nTry again."},
                                           {1, "b. F8\r\nRight.\r\nThe tray's icon\r\ndoes so, too."}}) {
        if (answer >= 0) {
            Click(window.Item(Quiz::PreviousButton));
            EXPECT_FALSE(IsWindowVisible(window.Item(Quiz::FeedbackBox)));
            Click(window.Item(Quiz::FirstAnswer + answer));
        }
        const HWND commit = window.Item(Quiz::CommitButton);
        DoubleClick(commit, {10, 10});
        EXPECT_TRUE(IsWindowVisible(window.Item(Quiz::FeedbackBox)));
        EXPECT_EQ(window.ItemText(Quiz::FeedbackBox),
                  "Thank you!\r\n\r\nWhich key stops?\r\n" + CString(feedback));
        EXPECT_EQ(dialog.playback.GetState(), State::Asking);
    }
    TakePicture(dialog, "player-quiz-feedback");
    EXPECT_EQ(LayoutFaults(window), "");
    PressKey(VK_RETURN);
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window) && window.Responses().empty(); }));
    EXPECT_EQ(window.ItemText(Quiz::CommitButton), "Submit");
    PressKey(VK_RETURN);
    WaitUntil([&] { return dialog.playback.GetState() == State::Ended; });
}

TEST_F(Player, OpensAProtectedRecordingWithItsPasswordOnly)
{
    ASSERT_TRUE(Record(1));
    EXPECT_EQ(AskRecordingPassword(path), "");
    ASSERT_TRUE(ProtectRecording(path, "secret"));
    CWnd owner;
    owner.Create({.style = WS_POPUP});
    const auto enter = [](const wchar_t* text) {
        const HWND dialog = WindowCalled(L"Decrypt");
        SetDlgItemTextW(dialog, IDC_RECORDING_PASSWORD, text);
        TakePicture(dialog, "player-password");
        EXPECT_EQ(LayoutFaults(dialog), "");
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
    };
    owner.Post([&] {
        enter(L"wrong");
        owner.Post([&] {
            SendMessageW(WindowCalled(L"" PRODUCT_NAME), WM_COMMAND, IDC_MESSAGE_FIRST, 0);
            owner.Post([&] { enter(L" secret "); });
        });
    });
    EXPECT_EQ(AskRecordingPassword(path), "secret");
    PlayerDialog dialog(path, "secret");
    Open(dialog);
    EXPECT_TRUE(Shows(dialog, 9));
}

// Some Vietnamese keyboards type the letter in two parts.
TEST_F(Player, APasswordDoesntDependOnTheKeyboard)
{
    const CString whole = "m\u1EADt", inParts = "m\u00E2\u0323t";
    EXPECT_EQ(ComposedPassword(inParts), whole);
    CWnd owner;
    owner.Create({.style = WS_POPUP});
    for (const auto& [stored, typed] : {std::pair(whole, inParts), {inParts, inParts}}) {
        ASSERT_TRUE(Record(1));
        ASSERT_TRUE(ProtectRecording(path, stored));
        owner.Post([&] {
            const HWND dialog = WindowCalled(L"Decrypt");
            SetDlgItemTextW(dialog, IDC_RECORDING_PASSWORD, Wide(typed).c_str());
            SendMessageW(dialog, WM_COMMAND, IDOK, 0);
        });
        EXPECT_EQ(AskRecordingPassword(path), stored);
    }
}

TEST_F(Player, ThePreviewerReturnsTheChoiceOfTheUser)
{
    ASSERT_TRUE(Record(1, {{"bofangkongzhi3", "1"}}));
    const auto result = [&](const std::function<void(PreviewerDialog&)>& act) {
        PreviewerDialog dialog(path, {}, true);
        Open(dialog);
        EXPECT_TRUE(Shows(dialog, 9));
        TakePicture(dialog, "previewer");
        EXPECT_EQ(LayoutFaults(dialog), "");
        act(dialog);
        return dialog.Exists() ? "open" : dialog.Result();
    };
    const auto deleting = [](int answer) {
        return [answer](PreviewerDialog& dialog) {
            dialog.Post([=] { SendMessageW(WindowCalled(L"" PRODUCT_NAME), WM_COMMAND, answer, 0); });
            dialog.Send(WM_COMMAND, IDC_DELETE);
        };
    };
    EXPECT_EQ(result([](auto& dialog) { Click(dialog.Item(IDC_USE)); }), "1\r\n");
    EXPECT_EQ(result(deleting(IDC_MESSAGE_SECOND)), "open");
    EXPECT_EQ(result(deleting(IDC_MESSAGE_FIRST)), "3\r\n");
    CString suggestion;
    const auto usual = std::exchange(AskForFiles, [&](const FileQuestion& question) {
        suggestion = question.path;
        return FileAnswer{{"C:\\film"}, 1};
    });
    EXPECT_EQ(result([](auto& dialog) { Click(dialog.Item(IDC_CONVERT)); }), "2\r\nC:\\film.wmv\r\n");
    EXPECT_EQ(suggestion, folder.path + "\\Lektion 介绍.mp4");

    // An imported film can't be converted to a Flash movie or a self-playing file.
    AskForFiles = [&](const FileQuestion& question) {
        suggestion = question.path;
        return FileAnswer{{"C:\\film"}, question.filters.size() - 1};
    };
    PreviewerDialog film(folder.path + "\\film.mp4", {}, true);
    ASSERT_TRUE(film.Create());
    film.Send(WM_COMMAND, IDC_CONVERT);
    EXPECT_EQ(film.Result(), "2\r\nC:\\film.3gp\r\n");
    EXPECT_EQ(suggestion, folder.path + "\\film.wmv") << "not the film itself";
    AskForFiles = usual;
}

// The previewer appears while the user is typing in another program.
TEST_F(Player, TypedTextDeletesNoNewRecording)
{
    ASSERT_TRUE(Record(1));
    PreviewerDialog dialog(path, {}, true);
    Open(dialog);
    TypeText("and add the wind");
    PumpMessages();
    EXPECT_TRUE(dialog.Exists() && IsWindowEnabled(dialog));
    EXPECT_EQ(dialog.Result(), "1\r\n");

    dialog.Post([&] {
        const HWND question = WindowCalled(L"" PRODUCT_NAME);
        PressKey(VK_SPACE);
        PressKeyInMessage(question, VK_SPACE);
    });
    dialog.Send(WM_COMMAND, IDC_DELETE);
    EXPECT_TRUE(dialog.Exists()) << "a blank has answered Yes";
}

TEST_F(Player, EnterClosesNoPreviewerThatAsksNothing)
{
    ASSERT_TRUE(Record(1));
    PreviewerDialog dialog(path, {}, false);
    Open(dialog);
    PressKey(VK_RETURN);
    EXPECT_TRUE(dialog.Exists());
}

TEST_F(Player, TheShippedPreviewerWritesItsResultWhenItIsClosed)
{
    ASSERT_TRUE(ReplaceWholeFile(folder.path + "\\film.mp4", "any film"));
    const CString result = folder.path + "\\1.prv";
    const CHandle process =
        RunCommandLine(Shipped("Player\\Previewer.exe"), {folder.path + "\\film.mp4", result}, true);
    const HWND window = WindowCalled(L"film.mp4");
    TakePicture(window, "previewer-film");
    EXPECT_TRUE(IsWindowEnabled(GetDlgItem(window, IDC_CONVERT)));
    PostMessageW(window, WM_CLOSE, 0, 0);
    ASSERT_TRUE(WaitForHandleWithMessages(process, 20000));
    EXPECT_EQ(ReadWholeFile(result), "1\r\n");
}

// The second one isn't a result file.
TEST_F(Player, TheShippedPreviewerPlaysTwoRecordingsThatWereDroppedOnIt)
{
    ASSERT_TRUE(Record(1));
    const CString second = folder.path + "\\second.wqz", bytes = *ReadWholeFile(path);
    ASSERT_TRUE(ReplaceWholeFile(second, bytes));
    const CHandle process = RunCommandLine(Shipped("Player\\Previewer.exe"), {path, second}, true);
    PostMessageW(WindowCalled(L"Lektion 介绍.wqz"), WM_CLOSE, 0, 0);
    ASSERT_TRUE(WaitForHandleWithMessages(process, 20000));
    EXPECT_EQ(ReadWholeFile(second), bytes);
}

TEST_F(Player, ThePreviewerStartsNoProgramWithTheNameOfAFilm)
{
    const CString program = folder.path + "\\hidden.exe";
    ASSERT_TRUE(
        CopyFileW(WidePath(Shipped("Player\\WqzPlayer.exe")).c_str(), WidePath(program).c_str(), TRUE));
    CString address = "file:///" + program;
    std::ranges::replace(address, '\\', '/');
    // If there is a second argument, the previewer asks what to do with the file.
    for (const CStringArray& more : {CStringArray(), CStringArray{folder.path + "\\1.prv"}}) {
        CStringArray arguments{address + "%00\\holiday.mp4"};
        arguments.insert(arguments.end(), more.begin(), more.end());
        const CHandle process = RunCommandLine(Shipped("Player\\Previewer.exe"), arguments, true);
        DWORD owner = 0;
        const HWND message = WindowCalled(L"" PRODUCT_NAME);
        GetWindowThreadProcessId(message, &owner);
        EXPECT_EQ(owner, GetProcessId(process));
        EXPECT_FALSE(IsProcessRunning("hidden.exe"));
        KillProcessesByName("hidden.exe");
        PostMessageW(message, WM_CLOSE, 0, 0);
        EXPECT_TRUE(WaitForHandleWithMessages(process, 20000));
        TerminateProcess(process, 1);
    }
}

TEST_F(Player, ReportsWhyItIsSilent)
{
    ASSERT_TRUE(Record(20));
    PlayerDialog dialog(path, {});
    Open(dialog);
    dialog.playback.Resume();
    ASSERT_TRUE(WaitUntil([&] { return dialog.playback.GetCurrentFrame() > 1; }));
    EXPECT_EQ(dialog.title, "Lektion 介绍.wqz");
    dialog.playback.clock.openDevice = [](const PcmFormat&) { return nullptr; };
    dialog.playback.Seek(0);
    WaitUntil([&] { return dialog.title.ends_with("No sound device"); });
}

// The viewer sees that there is no device, and connects one.
TEST_F(Player, IsHeardAfterAPauseInWhichADeviceWasConnected)
{
    ASSERT_TRUE(Record(60));
    for (const bool wasLost : {false, true}) {
        PlayerDialog dialog(path, {});
        std::atomic<int> opened = 0;
        dialog.playback.clock.openDevice = [=](const PcmFormat&) {
            return wasLost ? std::make_unique<UnpluggedDevice>() : nullptr;
        };
        Open(dialog);
        dialog.playback.Seek(20000);
        // The title may still be that of the first position.
        ASSERT_TRUE(WaitUntil([&] {
            return dialog.playback.clock.LacksDevice() && dialog.title.ends_with("No sound device");
        }));
        PressKey(VK_SPACE);
        ASSERT_EQ(dialog.playback.GetState(), State::Paused);
        dialog.playback.clock.openDevice = [&](const PcmFormat& format) {
            ++opened;
            return OpenLoop(format);
        };
        PressKey(VK_SPACE);
        ASSERT_TRUE(WaitUntil([&] { return opened == 1; })) << wasLost;
        ASSERT_TRUE(WaitUntil([&] { return dialog.title == "Lektion 介绍.wqz"; }));
        EXPECT_GE(dialog.playback.Position(), 20000);
        // A device that works is used on.
        PressKey(VK_SPACE);
        PressKey(VK_SPACE);
        const int64_t position = dialog.playback.Position();
        WaitUntil([&] { return dialog.playback.Position() > position + 200; });
        EXPECT_EQ(opened, 1);
    }
}

TEST_F(Player, IsHeardSoonAfterADeviceIsConnected)
{
    ASSERT_TRUE(Record(60));
    PlayerDialog dialog(path, {});
    const auto isConnected = std::make_shared<std::atomic<bool>>(false);
    dialog.playback.clock.openDevice = [=](const PcmFormat& format) {
        return *isConnected ? OpenLoop(format) : nullptr;
    };
    Open(dialog);
    dialog.playback.Seek(20000);
    ASSERT_TRUE(WaitUntil(
        [&] { return dialog.playback.Position() > 20500 && dialog.title.ends_with("No sound device"); }));
    *isConnected = true;
    ASSERT_TRUE(WaitUntil([&] { return dialog.title == "Lektion 介绍.wqz"; }));
    const int64_t position = dialog.playback.Position();
    EXPECT_GT(position, 20500);
    WaitUntil([&] { return dialog.playback.Position() > position + 200; });
    EXPECT_FALSE(dialog.playback.clock.LacksDevice());
}

// It was not copied completely, or its stick was removed.
TEST_F(Player, SaysThatAPartOfTheFilmIsMissing)
{
    ASSERT_TRUE(TestRecording({.seconds = 20, .rate = 10}).Write(path));
    const CString whole = *ReadWholeFile(path);
    RecordingDocument document;
    ASSERT_TRUE(document.Open(path));
    const size_t soundBytes = document.Streams().front().dataBytes;
    const auto showsBand = [](PlayerDialog& dialog) {
        return GetPixel(CClientDC(dialog.playback), 2, 2) == RGB(56, 48, 36);
    };
    for (const size_t missing : {size_t(0), soundBytes, soundBytes + (whole.size() - soundBytes) / 10}) {
        const CString copy = folder.path + Format("\\%zu.wqz", missing);
        ASSERT_TRUE(ReplaceWholeFile(copy, whole.substr(0, whole.size() - missing)));
        PlayerDialog dialog(copy, {});
        Open(dialog);
        if (missing) {
            EXPECT_TRUE(WaitUntil([&] { return showsBand(dialog); })) << missing;
            continue;
        }
        ASSERT_TRUE(WaitUntil([&] { return dialog.playback.GetCurrentFrame() > 3; }));
        EXPECT_FALSE(showsBand(dialog));
        const CHandle file =
            OpenFileHandle(copy, GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
        FILE_END_OF_FILE_INFO end{};
        ASSERT_TRUE(SetFileInformationByHandle(file, FileEndOfFileInfo, &end, sizeof end));
        EXPECT_TRUE(WaitUntil([&] { return showsBand(dialog); })) << "while it plays";
        TakePicture(dialog, "player-part-missing");
    }
}

TEST_F(Player, ContinuesWhenItsDiskIsBack)
{
    ASSERT_TRUE(Record(60));
    PlayerDialog dialog(path, {});
    Open(dialog);
    RecordingPlaybackWindow& playback = dialog.playback;
    const auto showsBand = [&] { return GetPixel(CClientDC(playback), 2, 2) == RGB(56, 48, 36); };
    const auto unplug = [](bool isAway) {
        const std::lock_guard guard(unpluggedLock);
        isUnplugged = isAway;
    };
    systemRead = &ReadFile;
    ASSERT_TRUE(ReplaceImports(nullptr, systemRead, &ReadRemovedDisk));
    unplug(true);
    playback.Seek(20000);
    EXPECT_TRUE(WaitUntil(showsBand));
    TakePicture(dialog, "player-disk-removed");
    playback.Seek(30000); // still without success
    unplug(false);
    EXPECT_TRUE(WaitUntil([&] {
        playback.Pause();
        playback.Seek(40000);
        return !showsBand() && playback.GetCurrentFrame() == 400;
    }));
    EXPECT_TRUE(Shows(dialog, 400));
    playback.Resume();
    EXPECT_TRUE(WaitUntil([&] { return playback.GetCurrentFrame() > 410; }));
    EXPECT_FALSE(showsBand());
    ReplaceImports(nullptr, &ReadRemovedDisk, systemRead);
}

TEST_F(Player, FillsTheScreenAlsoAfterItHasChanged)
{
    ASSERT_TRUE(Record(1));
    PlayerDialog dialog(path, {});
    Open(dialog);
    const CRect before = dialog.WindowRect();
    dialog.Send(WM_DISPLAYCHANGE);
    EXPECT_TRUE(dialog.WindowRect() == before);
    PressKey(VK_F11);
    const CRect screen = dialog.WindowRect();
    dialog.Move(CRect(0, 0, 3000, 2000)); // as if the screen had been larger
    dialog.Send(WM_DISPLAYCHANGE);
    EXPECT_TRUE(dialog.WindowRect() == screen);
    PressKey(VK_ESCAPE);
    EXPECT_TRUE(dialog.WindowRect() == before);
}

TEST_F(Player, ALongQuestionIsReadableAsAWhole)
{
    ASSERT_TRUE(Record(2));
    CString text = "What do you do?";
    while (text.size() < 1500) text = "A customer calls to change the address of an order. " + text;
    const QuizItem quiz{.questions = {{.text = text, .answers = {{"Call the warehouse"}, {"Wait"}}}}};
    ASSERT_TRUE(AddQuizzes({quiz}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    QuizPresentationWindow& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    for (const CSize size : {CSize(1280, 720), CSize(1920, 1080)}) {
        window.Move(CRect({}, size));
        const CWnd* const answer = CWnd::FromHandle(window.Item(QuizPresentationWindow::FirstAnswer));
        const CRect place = answer->RectInParent();
        const CClientDC dc(window);
        const SelectGuard font(dc, answer->GetFont());
        const CString above = "Title\n\n\n\n";
        EXPECT_GT(place.top, dc.WrappedHeight(above + text, place.Width())) << size.cx;
        EXPECT_EQ(LayoutFaults(window), "") << size.cx;
    }
}

TEST_F(Player, ALongAnswerTakesTheRoomOfShortOnes)
{
    ASSERT_TRUE(Record(1));
    CString text;
    while (text.size() < 250) text += "First ask the customer for the number of the order. ";
    QuizQuestion few{.text = "What do you do?", .answers = {{"Wait"}, {"Nothing"}, {text}, {"Call"}}};
    QuizQuestion many = few;
    for (const char* more : {"Write", "Ask", "Pay", "Leave"}) many.answers.push_back({more});
    ASSERT_TRUE(AddQuizzes({QuizItem{.questions = {few, many}}}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    QuizPresentationWindow& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    for (const QuizQuestion& question : {few, many}) {
        for (const CSize size : {CSize(1280, 720), CSize(1920, 1080)}) {
            window.Move(CRect({}, size));
            EXPECT_EQ(LayoutFaults(window), "") << question.answers.size() << " on " << size.cx;
        }
        window.Send(WM_COMMAND, QuizPresentationWindow::NextButton);
    }
}

// The viewer wants to pause the recording at the moment when the quiz appears.
TEST_F(Player, TheKeyForAPauseSkipsNoQuiz)
{
    ASSERT_TRUE(Record(1));
    const QuizItem quiz{.questions = {{.text = "One", .answers = {{"A"}, {"B"}}}}};
    ASSERT_TRUE(AddQuizzes({quiz}));
    PlayerDialog dialog(path, {});
    Open(dialog);
    QuizPresentationWindow& window = dialog.playback.quizWindow;
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(window); }));
    PressKey(VK_SPACE);
    EXPECT_EQ(dialog.playback.GetState(), State::Asking);
    Click(window.Item(QuizPresentationWindow::FirstAnswer + 1));
    SetFocus(window.Item(QuizPresentationWindow::CommitButton));
    PressKey(VK_SPACE);
    EXPECT_EQ(dialog.playback.GetState(), State::Playing);
}

TEST_F(Player, ASelfPlayingFilePlaysAloneAndEndsByItself)
{
    ASSERT_TRUE(Record(4, {{"putong", "1"}, {"quchuchuangkoubiankuang", "1"}, {"bofangkongzhi3", "1"}}));
    const TestFolder empty;
    const CString exe = empty.path + "\\Tour.exe";
    ASSERT_TRUE(BuildSelfPlayingExe(exe, {Shipped("PlayerEnv.dat"), path}, Shipped("Player\\WqzPlayer.exe")));
    const CHandle process = RunCommandLine(exe, {}, true);
    const HWND window = WindowCalled(L"Tour.exe");
    CRect client;
    GetClientRect(window, &client);
    const CRect picture(client.Center() - CPoint(160, 120), CSize(320, 240));
    WaitUntil([&] { return NumberOnScreen(window, picture) > 5; });
    ASSERT_TRUE(WaitForHandleWithMessages(process, 30000));
    DWORD code = 1;
    GetExitCodeProcess(process, &code);
    EXPECT_EQ(code, 0u);
    EXPECT_THAT(ListFilesInFolder(empty.path), ElementsAre("Tour.exe"));
}

// The viewer may not know that there is a second file.
TEST_F(Player, ContinuesWithTheFurtherPartsThatLieBesideTheFirst)
{
    const CString title = folder.path + "\\2024-05-06_070809", player = Shipped("Player\\WqzPlayer.exe");
    for (const char* number : {"", "_2"}) {
        ASSERT_TRUE(Record(2, {{"putong", "1"}, {"bofangkongzhi3", "1"}}));
        ASSERT_TRUE(BuildSelfPlayingExe(title + number + ".exe", {Shipped("PlayerEnv.dat"), path}, player));
        ASSERT_TRUE(MoveFileW(WidePath(path).c_str(), WidePath(title + number + ".wqz").c_str()));
    }
    const CHandle alone = RunCommandLine(title + ".exe", {}, true);
    EXPECT_TRUE(WindowCalled(L"2024-05-06_070809_2.exe"));
    EXPECT_TRUE(WaitForHandleWithMessages(alone, 30000));
    const CHandle opened = RunCommandLine(player, {title + ".wqz"}, true);
    EXPECT_TRUE(WindowCalled(L"2024-05-06_070809_2.wqz"));
    EXPECT_TRUE(WaitForHandleWithMessages(opened, 30000));
}

// Returns whether Windows always loads this library from its own folder.
bool IsKnownToWindows(CString library)
{
    std::ranges::transform(library, library.begin(), [](char c) { return char(tolower(c)); });
    constexpr const char* Known[]{"advapi32.dll", "comctl32.dll", "comdlg32.dll", "gdi32.dll",
                                  "gdiplus.dll",  "kernel32.dll", "msvcrt.dll",   "ole32.dll",
                                  "shell32.dll",  "shlwapi.dll",  "user32.dll"};
    return library.starts_with("api-ms-win-") || std::ranges::count(Known, library) > 0;
}

// Returns the libraries that Windows loads before the program starts to run.
CStringArray ImportedLibraries(HMODULE program)
{
    const char* const base = reinterpret_cast<const char*>(program);
    const auto& headers = *reinterpret_cast<const IMAGE_NT_HEADERS*>(
        base + reinterpret_cast<const IMAGE_DOS_HEADER*>(base)->e_lfanew);
    CStringArray names;
    for (auto entry = reinterpret_cast<const IMAGE_IMPORT_DESCRIPTOR*>(
             base + headers.OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT].VirtualAddress);
         entry->Name; ++entry)
        names.push_back(base + entry->Name);
    return names;
}

TEST_F(Player, ASelfPlayingFileImportsOnlyWhatWindowsKnows)
{
    const HMODULE program = LoadLibraryExW(WidePath(Shipped("Player\\WqzPlayer.exe")).c_str(), nullptr,
                                           DONT_RESOLVE_DLL_REFERENCES);
    ASSERT_TRUE(program);
    const CStringArray imported = ImportedLibraries(program);
    EXPECT_GT(imported.size(), 5u);
    for (const CString& library : imported) EXPECT_TRUE(IsKnownToWindows(library)) << library;
    FreeLibrary(program);
}

TEST_F(Player, ASelfPlayingFileRunsNoLibraryThatLiesBesideIt)
{
    ASSERT_TRUE(Record(30, {{"putong", "1"}, {"quchuchuangkoubiankuang", "1"}}));
    const TestFolder downloads;
    const CString exe = downloads.path + "\\Found.exe";
    ASSERT_TRUE(BuildSelfPlayingExe(exe, {Shipped("PlayerEnv.dat"), path}, Shipped("Player\\WqzPlayer.exe")));
    for (const CString& name : ListFilesInFolder(Shipped(""), "*.dll"))
        ASSERT_TRUE(
            CopyFileW(WidePath(Shipped(name)).c_str(), WidePath(downloads.path + "\\" + name).c_str(), TRUE));
    // Replaces libraries of Windows by another one, which must not be loaded. Leaves out uxtheme and version,
    // because Wine's comctl32 imports them.
    for (const char* name : {"bcrypt", "dwmapi", "mmdevapi", "msacm32", "msimg32", "winmm", "winmmbase"})
        ASSERT_TRUE(CopyFileW(WidePath(Shipped("libwinpthread-1.dll")).c_str(),
                              WidePath(downloads.path + "\\" + name + ".dll").c_str(), TRUE));
    const CHandle process = RunCommandLine(exe, {}, true);
    const HWND window = WindowCalled(L"Found.exe");
    CRect client;
    GetClientRect(window, &client);
    WaitUntil([&] {
        return NumberOnScreen(window, CRect(client.Center() - CPoint(160, 120), CSize(320, 240))) > 5;
    });

    HMODULE modules[256];
    DWORD bytes = 0;
    EXPECT_TRUE(EnumProcessModules(process, modules, sizeof modules, &bytes));
    for (const HMODULE module : std::span(modules, bytes / sizeof(HMODULE))) {
        wchar_t file[MAX_PATH] = {};
        GetModuleFileNameExW(process, module, file, MAX_PATH);
        EXPECT_THAT(Narrow(file), AnyOf(exe, Not(StartsWith(downloads.path))));
    }
    TerminateProcess(process, 0);
    WaitForHandleWithMessages(process, 30000);
}

} // namespace
