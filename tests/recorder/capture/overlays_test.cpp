// Tests what is added to the pictures of a recording: the cursor, clicks, keys, the time and the caption.
#include "spare/common/bitmaps.h"
#include "tests/recorder/capture/capturefixture.h"

#include <set>

#include "common/drawing/bitmap.h"
#include "common/drawing/bmpfile.h"
#include "recfile/recordingreader.h"
#include "recorder/settings/positionsizedialog.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/media.h"
#include "tests/support/otherwindow.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

// A mask of zeros makes the cursor opaque, and the set pixels make it white. The pattern replaces
// the bits of the first row, so different patterns give different cursors that still look like a
// white square of 32 pixels.
CIcon MakeCursor(int pattern, CPoint hotSpot)
{
    std::array<uint32_t, 32> mask{}, pixels{};
    pixels.fill(~0u);
    pixels[0] = pattern;
    return CIcon(
        CreateCursor(GetModuleHandleW(nullptr), hotSpot.x, hotSpot.y, 32, 32, mask.data(), pixels.data()));
}

// A dark window that sets the cursor for the test and is recorded.
struct Overlays : testing::Test, CWnd
{
    Overlays()
    {
        // Windows sends this message when the mouse moves over the window. Without the handler,
        // the default one would replace the cursor of the test. That is why tests assign to the
        // member and also call SetCursor(): one is for later messages, the other takes effect at
        // once.
        OnMessage(WM_SETCURSOR, &Overlays::ShowOwnCursor);
        OnMessage(WM_PAINT, &Overlays::Paint);
        // The window is 480 by 360 pixels and has no frame, so points in the window are also
        // points in the recorded picture.
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 680, 460}});
        SetForegroundWindow(*this);
        MoveMouse(*this, {50, 60});
    }
    void ShowOwnCursor() { SetCursor(cursor); }
    void Paint() { CPaintDC(*this).FillSolidRect(ClientRect(), Ground); }

    // Records the real screen at the place of the window, with the cursor, while the time still
    // comes from the fixture. The area is fixed and doesn't follow the window. Start() of the
    // fixture also records frame 0, so the first Pass(1) of a test makes frame 1.
    void Start(CaptureFixture& fixture)
    {
        fixture.settings.recordCursor = true;
        fixture.sources.pictures = std::make_unique<ScreenSource>(WindowRect());
        fixture.Start();
    }

    static constexpr COLORREF Ground = RGB(20, 60, 40);
    HCURSOR cursor = LoadCursorW(nullptr, IDC_ARROW);
};

testing::AssertionResult Shows(Gdiplus::Bitmap& picture, CPoint point, COLORREF expected)
{
    Gdiplus::Color color;
    picture.GetPixel(point.x, point.y, &color);
    // The channel that differs most decides. Films are compressed with losses, so a difference of
    // up to 39 is accepted; Ground and white differ by 235 in red.
    const int distance =
        std::max({std::abs(color.GetR() - GetRValue(expected)), std::abs(color.GetG() - GetGValue(expected)),
                  std::abs(color.GetB() - GetBValue(expected))});
    return testing::AssertionResult(distance < 40) << Format("%08lX", color.GetValue());
}

} // namespace

TEST_F(Overlays, CursorAndClicksAreStoredBesideThePicture)
{
    // The two have the same picture but different handles. Frames 1 and 2 must both refer to shape
    // 1, so shapes have to be compared by their content.
    const CIcon own = MakeCursor(1, {7, 9}), twin = MakeCursor(1, {7, 9});
    CaptureFixture fixture;
    fixture.settings.clickSound = true;
    Start(fixture);
    SetCursor(cursor = own);
    Click(*this, {100, 80});
    fixture.Pass(1);
    SetCursor(cursor = twin);
    fixture.Pass(1);
    RightClick(*this, {110, 90});
    fixture.Pass(1);
    // Hides the cursor without changing it, so frame 4 has shape -1 but still gets the key.
    ShowCursor(FALSE);
    PressKey('C', VK_CONTROL);
    fixture.Pass(1);
    ShowCursor(TRUE);
    fixture.session->Pause();
    Click(*this, {110, 90});
    // The clock moves on by 200 ms, but no frames are added: the next one after the pause is frame
    // 5.
    fixture.Pass(2);
    fixture.session->Continue();
    fixture.Pass(1);
    std::vector<CIcon> many;
    // Cursor i is in frame i + 4, so the loop fills frames 6 to 135. Shape 0 is the arrow and
    // shape 1 the cursor from above, so cursor 126 in frame 130 gets number 126.
    for (int i = 2; i < 132; ++i) {
        SetCursor(many.emplace_back(MakeCursor(i, {7, 9})));
        fixture.Pass(1);
    }

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    const auto at = [&](int frame) { return reader.DecodeFrame(frame).marks.cursor; };
    EXPECT_EQ(at(0).shape, 0);
    // The stored position is the upper left corner of the cursor: the click at (100, 80) minus the
    // hot spot (7, 9) gives (93, 71).
    EXPECT_EQ(at(1), (CursorState{.shape = 1, .x = 93, .y = 71, .click = CursorState::LeftClick}));
    EXPECT_EQ(at(2), (CursorState{.shape = 1, .x = 93, .y = 71, .click = CursorState::LeftClick}));
    EXPECT_EQ(at(3), (CursorState{.shape = 1, .x = 103, .y = 81, .click = CursorState::RightClick}));
    EXPECT_EQ(at(4).shape, -1);
    EXPECT_EQ(at(5).click, CursorState::NoClick) << "it was in the pause";
    EXPECT_EQ(reader.DecodeFrame(4).marks.key, 0);
    EXPECT_EQ(reader.DecodeFrame(5).marks.key, -1) << "it was before the pause";
    EXPECT_EQ(at(130).shape, 126);
    // The list is full with 127 shapes, so later cursors are stored as shape 0, the arrow.
    EXPECT_EQ(at(135).shape, 0);
    ASSERT_EQ(reader.overlays->cursors.size(), 127u);
    // The position has to match the hot spot of the shape that is stored, not of the cursor that
    // was on the screen. Only then does their sum give the place of the mouse.
    EXPECT_EQ(CPoint(at(135).x, at(135).y) + reader.overlays->cursors[0].hotSpot, CPoint(110, 90));
    EXPECT_EQ(reader.overlays->cursors[1].hotSpot, CPoint(7, 9));
    // The decoded picture is still without the cursor, which is drawn when a finished frame is
    // requested. The square from (93, 71) to (125, 103) covers this point.
    EXPECT_TRUE(Shows(*reader.DecodeFrame(1).bitmap, {110, 90}, Ground));
    EXPECT_TRUE(Shows(*reader.GetFrameAtTime(0, 100), {110, 90}, RGB(255, 255, 255)));
    std::vector<double> clicks = ClicksIn(fixture.settings.recordingPath);
    // Later clicks of the microphone are not compared. If fewer than three were found, the list is
    // filled up with zeros, and the comparison fails.
    clicks.resize(3);
    // The pause takes 200 ms out of the recording, so a click at 1500 ms of the clock is at 1300
    // ms in the file.
    EXPECT_TRUE(AreNear(clicks, {100, 300, 1300}, 3)) << "two of the mouse, then the microphone's";
}

// Programs do so while the user types or watches a film.
TEST_F(Overlays, ACursorIsHiddenIfItsProgramSetsNone)
{
    CaptureFixture fixture;
    Start(fixture);
    // Frame 0 was recorded in Start() with the arrow, so the two frames show the change from a
    // shape to none.
    SetCursor(cursor = nullptr);
    fixture.Pass(1);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    EXPECT_EQ(reader.DecodeFrame(0).marks.cursor.shape, 0);
    EXPECT_EQ(reader.DecodeFrame(1).marks.cursor.shape, -1);
}

// Only a recording in our own format can't store all of them.
TEST(CursorShapes, AreToldApartInALongRecording)
{
    CursorShapes shapes;
    // Keeps all cursors alive until the end. Otherwise Windows could give the handle of a
    // destroyed cursor to a new one.
    std::vector<CIcon> cursors;
    std::set<const CursorShape*> found;
    // The set holds addresses, so its size is the number of different shapes. 200 is more than the
    // 127 that a recording in the own format stores.
    for (int i = 0; i < 200; ++i)
        found.insert(&shapes.ShapeOf(cursors.emplace_back(MakeCursor(i, {})), GetSystemMetrics(SM_CXCURSOR)));
    EXPECT_EQ(found.size(), 200u);
}

static std::atomic<int> hookCount = 0;
static std::array<HHOOK, 2> firstHooks;
static decltype(&SetWindowsHookExW) systemSetHook;

// Sets the hook as usual and remembers the first two. The counter is atomic and is read and raised
// in one step, so two threads can't get the same index.
static HHOOK WINAPI SetCountedHook(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread)
{
    const HHOOK hook = systemSetHook(kind, procedure, module, thread);
    if (const int index = hookCount++; index < std::ssize(firstHooks)) firstHooks[index] = hook;
    return hook;
}

// Windows does so without a word if the computer was too busy for a moment, as after sleep.
TEST_F(Overlays, ClicksAreRecordedAfterWindowsHasRemovedTheHooks)
{
    // The real function must be stored before the import is replaced, because the replacement
    // calls it. It is also what the last line puts back for the tests that follow.
    systemSetHook = &SetWindowsHookExW;
    ASSERT_TRUE(ReplaceImports(nullptr, systemSetHook, &SetCountedHook));
    CaptureFixture fixture;
    Start(fixture);
    for (const HHOOK hook : firstHooks) EXPECT_TRUE(UnhookWindowsHookEx(hook));
    // The first two hooks are gone now, and a count of 4 means that two more have been set. A
    // click before that could be missed.
    ASSERT_TRUE(WaitUntil([] { return hookCount >= 4; }));
    Click(*this, {100, 80});
    fixture.Pass(1);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    EXPECT_EQ(reader.DecodeFrame(1).marks.cursor.click, CursorState::LeftClick);
    ReplaceImports(nullptr, &SetCountedHook, systemSetHook);
}

// The ring around a click would hardly be seen in a single frame. Both clicks of a double click are visible.
TEST_F(Overlays, QuickClicksAreShownForAMoment)
{
    CaptureFixture fixture;
    Start(fixture);
    // The second click comes five frames after the first, the third only one frame after the
    // second.
    for (const int frames : {5, 1, 5}) {
        Click(*this, {100, 80});
        fixture.Pass(frames);
    }
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    CString clicks;
    for (int frame = 1; frame <= 11; ++frame)
        clicks += reader.DecodeFrame(frame).marks.cursor.click == CursorState::LeftClick ? 'o' : '.';
    // A click is shown for three frames, here 1 to 3. The third click falls into the time of the
    // second one, so frame 7 stays empty to separate them, and only frames 8 and 9 show the rest.
    EXPECT_EQ(clicks, "ooo..o.oo..");
}

TEST_F(Overlays, CommandsAreRecordedAndTypedTextIsNot)
{
    CaptureFixture fixture;
    fixture.settings.hotKeys[OneFrameKey] = {.code = 'K', .ctrl = true};
    Start(fixture);
    const std::pair<WORD, WORD> typed[] = {{'A', 0}, {'A', VK_SHIFT}, {'7', 0}, {VK_SPACE, 0}, {VK_BACK, 0}};
    // These only write or delete text, also with Shift, so none of them may appear in frame 1.
    for (const auto& [key, held] : typed) PressKey(key, held);
    fixture.Pass(1);
    // The recorder's own hot keys control it and don't belong in the recording. Each gets a frame
    // of its own, so a failure shows which one was recorded.
    for (const HotKey& own : fixture.settings.hotKeys) {
        PressKey(WORD(own.code), own.ctrl ? VK_CONTROL : 0);
        fixture.Pass(1);
    }
    // Windows reports AltGr as the left Ctrl key together with the right Alt key. Taken for a
    // shortcut, it would reveal typed characters.
    keybd_event(VK_LCONTROL, 0, 0, 0);
    keybd_event(VK_RMENU, 0, KEYEVENTF_EXTENDEDKEY, 0);
    PressKey('Q'); // "@" on many keyboards
    keybd_event(VK_RMENU, 0, KEYEVENTF_EXTENDEDKEY | KEYEVENTF_KEYUP, 0);
    keybd_event(VK_LCONTROL, 0, KEYEVENTF_KEYUP, 0);
    TypeText("sëcret");
    fixture.Pass(1);
    PressKey('C', VK_CONTROL);
    fixture.Pass(12);
    PressKey(VK_F9);
    fixture.Pass(1);
    PressKey('C', VK_CONTROL);
    fixture.Pass(1);

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    std::vector<int> keys;
    for (int frame = 0; frame < reader.video.frameCount; ++frame)
        keys.push_back(reader.DecodeFrame(frame).marks.key);
    // Frame 0, one for the typed keys, one for each hot key, and one for AltGr and the text.
    constexpr int framesBefore = 3 + HotKeyCount;
    const auto commands = keys.begin() + framesBefore;
    EXPECT_EQ(std::vector(keys.begin(), commands), std::vector(framesBefore, -1));
    // Ctrl+C is shown for ten frames, which is one second, and then for two frames there is no
    // key. F9 is replaced after one frame by the next key.
    EXPECT_EQ(std::vector(commands, keys.end()), (std::vector{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, -1, -1, 1, 0}));
    // Ctrl+C was pressed twice but is stored once, and both times the frames refer to entry 0.
    EXPECT_EQ(reader.overlays->keys.size(), 2u);
}

static constexpr DWORD_PTR Direct = 0, Hiragana = IME_CMODE_NATIVE | IME_CMODE_FULLSHAPE | IME_CMODE_ROMAN;
static std::atomic<DWORD_PTR> inputMode;

// Takes the place of SendMessageTimeoutW. A question for the conversion mode gets the mode of the
// current case, other questions get 1. The result is 0 for other messages, which callers of the
// real function take for a failure.
static LRESULT WINAPI AnswerLikeAnInputMethod(HWND, UINT message, WPARAM question, LPARAM, UINT, UINT,
                                              PDWORD_PTR answer)
{
    constexpr WPARAM conversionMode = 1;
    *answer = question == conversionMode ? inputMode.load() : 1;
    return message == WM_IME_CONTROL;
}

static std::atomic<LANGID> keyboardLanguage;

static HKL WINAPI LayoutOfTheLanguage(DWORD)
{
    // The low word of a keyboard layout handle is the language, so the language alone is enough
    // here.
    return reinterpret_cast<HKL>(ULONG_PTR(keyboardLanguage));
}

// In a Japanese text, Enter accepts each phrase, and the arrow keys choose its characters. The input method
// stays on when the user works with a table. In Chinese and Korean, it is always on.
TEST_F(Overlays, KeysThatOnlyEditAPhraseAreNotRecorded)
{
    const auto system = reinterpret_cast<decltype(&SendMessageTimeoutW)>(
        GetProcAddress(GetModuleHandleW(L"user32.dll"), "SendMessageTimeoutW"));
    const auto systemLayout = &GetKeyboardLayout;
    ASSERT_TRUE(ReplaceImports(nullptr, system, &AnswerLikeAnInputMethod));
    ASSERT_TRUE(ReplaceImports(nullptr, systemLayout, &LayoutOfTheLanguage));
    constexpr LANGID Japanese = 0x411, Chinese = 0x804, Korean = 0x412;
    // No key has the code 0, so it can mark a mouse click in the list of keys.
    constexpr WORD ClickThere = 0;
    // A letter in Japanese begins a phrase, and until Enter accepts it or a click ends it, editing
    // keys belong to the phrase. So Enter alone is recorded, Enter after "A" isn't, and after "1"
    // and Enter the second Enter is. In direct input, and in Chinese and Korean, there is no such
    // exception, as the mode doesn't tell whether a phrase is open.
    const struct
    {
        LANGID language;
        DWORD_PTR mode;
        std::vector<WORD> before;
        WORD key, held;
        bool isRecorded;
    } typed[] = {{Japanese, Hiragana, {}, VK_RETURN, 0, true},
                 {Japanese, Hiragana, {'A'}, VK_RETURN, 0, false},
                 {Japanese, Hiragana, {'A', VK_SPACE}, VK_LEFT, VK_SHIFT, false},
                 {Japanese, Hiragana, {}, VK_RETURN, VK_CONTROL, true},
                 {Japanese, Hiragana, {'1', VK_RETURN}, VK_RETURN, 0, true},
                 {Japanese, Hiragana, {'A', ClickThere}, VK_DELETE, 0, true},
                 {Japanese, Direct, {'A'}, VK_RETURN, 0, true},
                 {Chinese, Hiragana, {'A'}, VK_RETURN, 0, true},
                 {Korean, Hiragana, {'A'}, VK_DOWN, 0, true},
                 // These choose the language or the input method.
                 {Korean, Direct, {}, VK_SPACE, VK_LWIN, false},
                 {Chinese, Direct, {}, VK_SPACE, VK_CONTROL, false},
                 {Japanese, Direct, {}, VK_SPACE, VK_CONTROL, true}};
    CaptureFixture fixture;
    Start(fixture);
    for (const auto& one : typed) {
        keyboardLanguage = one.language;
        inputMode = one.mode;
        for (const WORD key : one.before) key == ClickThere ? Click(*this, {300, 200}) : PressKey(key);
        // Gives the keys before a frame of their own, so that the next frame shows what became of
        // the tested key.
        fixture.Pass(1);
        PressKey(one.key, one.held);
        fixture.Pass(12); // until it is no longer shown
    }
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    ReplaceImports(nullptr, &AnswerLikeAnInputMethod, system);
    ReplaceImports(nullptr, &LayoutOfTheLanguage, systemLayout);
    // Each case takes 1 + 12 = 13 frames after frame 0, and its key comes in the second of them:
    // frame 2 for case 0, frame 41 for case 3.
    for (int i = 0; i < int(std::size(typed)); ++i)
        EXPECT_EQ(reader.DecodeFrame(13 * i + 2).marks.key >= 0, typed[i].isRecorded) << i;
}

// While the panel is visible, a user stops and pauses with it. It isn't in the recording, so its clicks
// aren't either.
TEST_F(Overlays, NoInputOfTheRecordersOwnDialogsIsRecorded)
{
    CaptureFixture fixture;
    Start(fixture);
    PositionSizeDialog dialog({}, nullptr);
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    SetForegroundWindow(dialog);
    // The click and the key go to a window of the recorder itself, so frame 1 must have neither.
    Click(dialog, {60, 8});
    PressKey(VK_TAB);
    fixture.Pass(1);
    dialog.Destroy();
    SetForegroundWindow(*this);
    // The same input in another window is recorded in frame 2, which shows that the dialog made
    // the difference.
    Click(*this, {300, 200});
    PressKey(VK_TAB);
    fixture.Pass(1);
    fixture.Pass(11); // until the key is no longer shown
    fixture.session->IgnoreInput(true);
    Click(*this, {300, 200}); // draws on the screen
    PressKey(VK_TAB);
    fixture.Pass(1);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    const auto inputAt = [&](int frame) {
        const FrameMarks marks = reader.DecodeFrame(frame).marks;
        return std::pair(int(marks.cursor.click), marks.key);
    };
    EXPECT_EQ(inputAt(1), std::pair(int(CursorState::NoClick), -1)) << "in the dialog";
    EXPECT_EQ(inputAt(2), std::pair(int(CursorState::LeftClick), 0));
    // The frames are one in the dialog, one in the window, eleven of waiting and then this one: 1
    // + 1 + 11 + 1 = 14.
    EXPECT_EQ(inputAt(14), std::pair(int(CursorState::NoClick), -1)) << "while drawing";
}

TEST_F(Overlays, TheCursorStaysAtItsPlaceInAWindowThatGrows)
{
    CaptureFixture fixture;
    fixture.settings.recordCursor = true;
    // This source follows the window, unlike the fixed area in Start().
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(*this));
    fixture.Start();
    const CIcon own = MakeCursor(1, {7, 9});
    SetCursor(cursor = own);
    Move(CRect(100, 50, 1060, 770));
    MoveMouse(*this, {800, 600});
    fixture.Pass(1);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    const CursorState state = reader.DecodeFrame(1).marks.cursor;
    // The window has doubled from 480 by 360 to 960 by 720, but the recording keeps its size. So
    // the mouse at (800, 600) is at (400, 300) in the picture. The hot spot is subtracted
    // afterwards and isn't halved.
    EXPECT_EQ(std::pair(state.x, state.y), std::pair(400 - 7, 300 - 9));
}

// Its picture stands still, and the user works with another program.
TEST_F(Overlays, NoInputIsRecordedWhileTheWindowIsAway)
{
    CaptureFixture fixture;
    fixture.settings.recordCursor = true;
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(*this));
    fixture.Start();
    CWnd other;
    // It covers the same place as the hidden window, so the position of a click can't tell which
    // of them it was meant for.
    other.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 680, 460}});
    Show(false);
    SetForegroundWindow(other);
    const auto work = [&](HWND window) {
        Click(window, {100, 80});
        PressKey('C', VK_CONTROL);
        fixture.Pass(1);
    };
    work(other);
    fixture.Skip(2 * Second); // the computer is too slow for some frames
    other.Destroy();
    Show();
    SetForegroundWindow(*this);
    // The window appears in real time, which the clock of the fixture doesn't control.
    Sleep(TimeToFadeIn);
    fixture.Pass(1);
    work(*this);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    // Counted from the end, so that it doesn't matter how many frames the long step has produced.
    const int last = reader.video.frameCount - 1;
    for (int frame = 1; frame <= last; ++frame) {
        const FrameMarks marks = reader.DecodeFrame(frame).marks;
        // The window is back in the last two frames, so both show the cursor. The input came after
        // the first of them and belongs to the last one only.
        EXPECT_EQ(marks.cursor.shape >= 0, frame >= last - 1) << frame;
        EXPECT_EQ(marks.cursor.click != CursorState::NoClick, frame == last) << frame;
        EXPECT_EQ(marks.key >= 0, frame == last) << frame;
    }
}

// The user answers in a chat, for example.
TEST_F(Overlays, NoInputForOtherProgramsIsRecorded)
{
    // The recorded window reaches from 200 to 680 horizontally. The first place is outside it, the
    // second overlaps it.
    const CRect beside(900, 300, 1400, 700), above(300, 200, 700, 500);
    const OtherWindow chat(beside);
    // When it gets the keyboard, Wine releases Ctrl, which nobody really holds. So this presses single keys.
    for (const bool isWindow : {true, false}) {
        SCOPED_TRACE(isWindow);
        chat.Move(beside);
        // The window of the other program was active at the end of the first round, so the second
        // needs the same start.
        SetForegroundWindow(*this);
        CaptureFixture fixture;
        fixture.settings.recordCursor = true;
        if (isWindow) fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(*this));
        isWindow ? fixture.Start() : Start(fixture);
        chat.Activate();
        Click(chat, {100, 80});
        PressKey(VK_DELETE);
        fixture.Pass(1);

        CWnd dialog;
        // The dialog belongs to the recorded window, so its input counts like that of the window
        // itself.
        dialog.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {250, 150, 350, 250}, .parent = *this});
        SetForegroundWindow(dialog);
        Click(*this, {200, 200});
        PressKey(VK_RETURN);
        // The dialog no longer exists when the frame is recorded. So the recorder has to find out
        // where a key goes when it is pressed, not when the frame is made.
        dialog.Destroy(); // by this key
        fixture.Pass(1);
        fixture.Pass(11); // until the key is no longer shown

        chat.Move(above); // where it is recorded
        chat.Activate();
        PressKey(VK_DELETE);
        fixture.Pass(1);

        RecordingReader reader;
        ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
        const auto inputAt = [&](int frame) {
            const FrameMarks marks = reader.DecodeFrame(frame).marks;
            return std::pair(marks.cursor.click == CursorState::LeftClick, marks.key >= 0);
        };
        EXPECT_EQ(inputAt(1), std::pair(false, false)) << "beside the recorded area";
        EXPECT_EQ(inputAt(2), std::pair(true, true)) << "in a dialog";
        // The other program is visible in a recording of the screen area, so its key is recorded
        // there. In a recording of the window it isn't.
        EXPECT_EQ(inputAt(14), std::pair(false, !isWindow)) << "above the recorded window";
    }
}

// On a German keyboard, Ctrl and Alt with Q type "@", but with P they are a shortcut.
static int WINAPI TypeOnGermanKeyboard(UINT key, UINT, const BYTE* state, LPWSTR text, int, UINT, HKL)
{
    *text = L'@';
    // The return value is the number of characters: 1 for Q with both keys held, otherwise 0,
    // whatever has been written to the text.
    return key == 'Q' && state[VK_CONTROL] && state[VK_MENU];
}

TEST_F(Overlays, CharactersTypedWithCtrlAndAltAreNotRecorded)
{
    const auto system = &ToUnicodeEx;
    ASSERT_TRUE(ReplaceImports(nullptr, system, &TypeOnGermanKeyboard));
    CaptureFixture fixture;
    Start(fixture);
    // Ctrl stays down for both keys, and PressKey() adds Alt. Q types a character and leaves frame
    // 1 empty, P types none and is key 0 in frame 2.
    keybd_event(VK_LCONTROL, 0, 0, 0);
    for (const WORD key : {'Q', 'P'}) {
        PressKey(key, VK_MENU);
        fixture.Pass(1);
    }
    keybd_event(VK_LCONTROL, 0, KEYEVENTF_KEYUP, 0);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(fixture.Finish().files.at(0)));
    const auto keyAt = [&](int frame) { return reader.DecodeFrame(frame).marks.key; };
    EXPECT_EQ(std::pair(keyAt(1), keyAt(2)), std::pair(-1, 0));
    ReplaceImports(nullptr, &TypeOnGermanKeyboard, system);
}

TEST_F(Overlays, AFilmShowsTheSameAsThePlayerOfARecording)
{
    // With the hot spot in the middle, the white square reaches 16 pixels to each side of the
    // click, so the point of the click is well inside it.
    const CIcon own = MakeCursor(1, {16, 16});
    for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4}) {
        SCOPED_TRACE(InfoOf(format).key);
        CaptureFixture fixture(format);
        RecorderSettings& settings = fixture.settings;
        settings.showTime = true;
        settings.timeStamp.x = 900; // there is no space for the text there
        settings.timeStamp.backgroundColor = RGB(0, 0, 220);
        CaptionOverlaySettings& caption = settings.caption;
        caption.showText = caption.showImage = true;
        caption.text = "Chapter 1";
        caption.textY = 500;
        caption.backgroundColor = RGB(200, 0, 0);
        caption.imageFile = fixture.recorder.folder.path + "\\logo.bmp";
        CMemoryDC logo(CClientDC(nullptr), {60, 30});
        // The right half has the transparent colour and must let the window show through, the left
        // half is yellow. The last two checks look at one point in each.
        logo.FillSolidRect({0, 0, 60, 30}, caption.transparentColor);
        logo.FillSolidRect({0, 0, 30, 30}, RGB(250, 200, 0));
        EXPECT_TRUE(SaveBitmapToBmpFile(logo.TakeBitmap(), caption.imageFile));
        EXPECT_TRUE(settings.SaveUserInfoSettings());

        Start(fixture);
        SetCursor(cursor = own);
        Click(*this, {300, 100});
        PressKey('S', VK_CONTROL);
        fixture.Pass(1);
        const CString path = fixture.Finish().files.at(0),
                      still = fixture.recorder.folder.path + "\\still.png";
        RecordingReader reader;
        // The reader can't open the film, so FFmpeg extracts a picture. With -update 1 it writes
        // each frame to the same file, and the last one remains, which is the frame with the
        // click.
        if (!reader.Open(path)) RunFFmpeg(Format("-i \"%s\" -update 1 \"%s\"", path.c_str(), still.c_str()));
        const ImagePtr picture = reader.IsOpen() ? reader.GetFrameAtTime(0, 100) : LoadImageFromFile(still);
        ASSERT_TRUE(picture);
        DibCanvas canvas({480, 360});
        canvas.Take(*picture);
        // Saves the picture under the name of its format, so that both can be compared by eye. The
        // checks below don't use it.
        SavePicture(CopyDCRectToBitmap(canvas, {0, 0, 480, 360}, true),
                    Format("recorded-%s", InfoOf(format).key).c_str());

        EXPECT_TRUE(Shows(*picture, {400, 250}, Ground));
        EXPECT_TRUE(Shows(*picture, {300, 100}, RGB(255, 255, 255))) << "cursor";
        // The text would not fit at its chosen place, so it is moved inwards: its background is
        // found 3 pixels from the right edge of the 480.
        EXPECT_TRUE(Shows(*picture, {477, 7}, RGB(0, 0, 220))) << "time";
        EXPECT_TRUE(Shows(*picture, {240, 210}, RGB(200, 0, 0))) << "caption";
        EXPECT_TRUE(Shows(*picture, {60, 15}, RGB(250, 200, 0))) << "its picture";
        EXPECT_TRUE(Shows(*picture, {95, 15}, Ground)) << "where that is transparent";
    }
}
