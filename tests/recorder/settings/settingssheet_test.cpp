#include "recorder/settings/settingssheet.h"

#include <gtest/gtest.h>
#include <strmif.h>
#include <uuids.h>

#include "audio/camera/resource.h"
#include "common/drawing/bmpfile.h"
#include "common/files/fileaccess.h"
#include "common/files/filedialogs.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "recorder/resource.h"
#include "recorder/settings/pages/playsettingspage.h"
#include "recorder/settings/pages/wmvrecordsettingspage.h"
#include "recorder/settings/positionsizedialog.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/wmvnotedialog.h"
#include "skin/skinhost.h"
#include "spare/common/bitmaps.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherprogram.h"
#include "tests/support/otherwindow.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

void Choose(CWnd& dialog, int list, int index)
{
    SendMessageW(dialog.Item(list), CB_SETCURSEL, index, 0);
    dialog.Send(WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), LPARAM(dialog.Item(list)));
}

void Open(CDialog& dialog)
{
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    SetForegroundWindow(dialog);
    PumpMessages();
}

template<class Value>
Value ValueAt(const CString& path, int position)
{
    Value value{};
    ReadFileAt(path, &value, sizeof value, position);
    return value;
}

struct Sheet : testing::Test
{
    void SetUp() override { Open(sheet); }

    CWnd& Page(int tab)
    {
        Click(sheet.Item(tab));
        return *CWnd::FromHandle(
            ChildWindowFromPointEx(sheet, sheet.ClientRect().Center(), CWP_SKIPINVISIBLE));
    }

    void ChangeEveryPage()
    {
        CWnd& basic = Page(IDC_TAB_BASIC);
        basic.SetItemText(IDC_FRAME_RATE, "12.5");
        Click(basic.Item(IDC_FORMAT_MP4));
        EXPECT_TRUE(basic.ItemText(IDC_FILE_NAME).ends_with(".mp4"));
        Click(basic.Item(IDC_RECORD_CURSOR));
        Click(Page(IDC_TAB_DESTINATION).Item(IDC_HIDE_RECORDER));
        Choose(Page(IDC_TAB_SHORTCUT), IDC_KEY_TRAY, 37);

        CWnd& time = Page(IDC_TAB_TIMESTAMP);
        Click(time.Item(IDC_SHOW_TIME));
        Choose(time, IDC_TIME_PRESETS, 6);
        time.SetItemText(IDC_TIME_WIDTH, "33.3");
        TakePicture(sheet, "recorder-settings-timestamp-on");

        CWnd& audio = Page(IDC_TAB_AUDIO);
        Choose(audio, IDC_SAMPLE_RATE, 2);
        SendMessageW(audio.Item(IDC_VOLUME), TBM_SETPOS, TRUE, 40);
        Click(Page(IDC_TAB_TIMING).Item(IDC_TIMER_SHUT_DOWN));

        CWnd& caption = Page(IDC_TAB_TEXT_IMAGE);
        Click(caption.Item(IDC_SHOW_TEXT));
        caption.SetItemText(IDC_CAPTION_TEXT, text);
    }

    QuietRecorder recorder;
    RangeSelector selector{recorder.settings};
    SettingsSheet sheet{recorder.settings, selector};
    const CString text = "Grüße\r\n[Shortcut]\r\n" + CString(300, 'x');
};

} // namespace

TEST_F(Sheet, EveryPageIsLaidOutWell)
{
    EXPECT_EQ(LayoutFaults(sheet), "");
    const std::pair<int, const char*> tabs[] = {
        {IDC_TAB_BASIC, "basic"},    {IDC_TAB_DESTINATION, "destination"}, {IDC_TAB_SHORTCUT, "shortcut"},
        {IDC_TAB_AUDIO, "audio"},    {IDC_TAB_TIMESTAMP, "timestamp"},     {IDC_TAB_TIMING, "timing"},
        {IDC_TAB_TEXT_IMAGE, "text"}};
    for (const auto& [tab, name] : tabs) {
        EXPECT_EQ(LayoutFaults(Page(tab)), "") << name;
        TakePicture(sheet, Format("recorder-settings-%s", name).c_str());
    }
}

TEST_F(Sheet, AMissingFolderIsUsedWhenItIsBack)
{
    RecorderSettings& settings = recorder.settings;
    const CString instead = settings.outputFolder, chosen = recorder.folder.path + "\\stick";
    sheet.Destroy();
    settings.missingFolder = chosen;
    for (const bool isBack : {false, true}) {
        if (isBack) {
            ASSERT_TRUE(CreateDirectoryW(Wide(chosen).c_str(), nullptr));
        }
        SettingsSheet again(settings, selector);
        Open(again);
        again.Send(WM_COMMAND, IDOK);
        EXPECT_EQ(settings.outputFolder, isBack ? chosen : instead);
        EXPECT_EQ(settings.missingFolder, isBack ? "" : chosen);
    }
}

TEST_F(Sheet, APageThatRepaintsItselfKeepsItsFrames)
{
    CWnd& page = Page(IDC_TAB_TIMESTAMP);
    const HWND frame = FindWindowExW(page, nullptr, L"Button", L"Font and color");
    ASSERT_TRUE(frame);
    const auto line = [&] {
        RedrawWindow(page, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
        PumpMessages();
        CRect rect;
        GetWindowRect(frame, &rect);
        return GetPixel(CClientDC(nullptr), rect.left, rect.Center().y);
    };
    const COLORREF color = SkinHost::Get().Look().borderColor;
    EXPECT_TRUE(WaitUntil([&] { return line() == color; }));
    page.Invalidate();
    EXPECT_TRUE(WaitUntil([&] { return line() == color; }));
}

TEST_F(Sheet, OkKeepsEveryChangeForTheNextStart)
{
    const CString blocks = recorder.settings.BlocksPath();
    EXPECT_TRUE(WriteFileAt(blocks, "Title", 6, 8192));
    ChangeEveryPage();
    Click(sheet.Item(IDOK));
    EXPECT_FALSE(sheet.Exists());
    for (const RecorderSettings& settings : {recorder.settings, recorder.StoredSettings()}) {
        EXPECT_EQ(settings.frameRate, 12.5);
        EXPECT_EQ(settings.outputFormat, OutputFormat::Mp4);
        EXPECT_TRUE(!settings.recordCursor && settings.recordVideo && settings.hideWhileRecording &&
                    settings.showTime);
        EXPECT_EQ(settings.hotKeys[TrayIconKey].code, 'Z');
        EXPECT_EQ(std::tuple(settings.timeStamp.x, settings.timeStamp.y, settings.timeStamp.width),
                  std::tuple(900, 900, 333));
        EXPECT_EQ(std::tuple(settings.sampleRate, settings.bitsPerSample, settings.volume),
                  std::tuple(22050, 16, 40));
        EXPECT_EQ(settings.caption.text, text);
    }
    const CString& file = recorder.settings.iniPath;
    EXPECT_EQ(ReadProfileInt(file, "SoundSettings", "pinlv"), 2);
    EXPECT_EQ(ReadProfileInt(file, "Shortcut", "yincangtuopantubiao"), 37);
    EXPECT_EQ(ReadProfileInt(file, "TimingRecord", "dingshiluxiangjieshu"), 1);
    EXPECT_NEAR(uint32_t(ReadProfileInt(file, "TimingRecord", "qishishijian")), time(nullptr), 120);
    EXPECT_EQ(ValueAt<int32_t>(blocks, 10240 + 8), 333);
    EXPECT_EQ(ValueAt<char>(blocks, 12288 + 89), 'G');
    EXPECT_EQ(ValueAt<char>(blocks, 8192), 'T') << "the player's block is still there";
}

// Recordings take the caption from the file, and the panel must not announce another one.
TEST_F(Sheet, ACaptionThatCantBeSavedIsNotUsed)
{
    Page(IDC_TAB_TEXT_IMAGE).SetItemText(IDC_CAPTION_TEXT, text);
    const OtherProgram scanner = OtherProgram::Holding(recorder.settings.iniPath, Sharing::Nothing);
    sheet.Send(WM_COMMAND, IDOK);
    EXPECT_TRUE(recorder.messages.starts_with(LoadText(IDS_SETTINGS_NOT_SAVED))) << recorder.messages;
    EXPECT_EQ(recorder.settings.caption.text, "");
}

TEST_F(Sheet, NeitherCancelNorAWrongValueChangesAnything)
{
    const CString before = ReadTextFile(recorder.settings.iniPath);
    ChangeEveryPage();
    CWnd& time = Page(IDC_TAB_TIMESTAMP);
    time.SetItemText(IDC_TIME_HEIGHT, "150");
    Page(IDC_TAB_AUDIO);
    Click(sheet.Item(IDOK));
    EXPECT_NE(recorder.messages, "");
    ASSERT_TRUE(IsWindowVisible(time));
    EXPECT_EQ(GetFocus(), time.Item(IDC_TIME_HEIGHT));

    recorder.answer = IDYES;
    Click(sheet.Item(IDCANCEL));
    EXPECT_FALSE(sheet.Exists());
    EXPECT_EQ(ReadTextFile(recorder.settings.iniPath), before);
    EXPECT_EQ(recorder.settings.frameRate, 15);
}

TEST_F(Sheet, EscAsksOnlyBeforeItDropsATypedText)
{
    recorder.settings.caption.text = text;
    CWnd& page = Page(IDC_TAB_TEXT_IMAGE);
    page.SetItemText(IDC_CAPTION_TEXT, "Chapter 1");
    const CString question = "Your changes will be lost.\nClose this window all the same?\n";
    PressKey(VK_ESCAPE);
    EXPECT_EQ(recorder.messages, question);
    ASSERT_TRUE(sheet.Exists());
    EXPECT_FALSE(sheet.Send(WM_QUERYENDSESSION));
    page.SetItemText(IDC_CAPTION_TEXT, text);
    EXPECT_TRUE(sheet.Send(WM_QUERYENDSESSION));
    PressKey(VK_ESCAPE);
    EXPECT_EQ(recorder.messages, question) << "The text is the stored one again.";
    EXPECT_FALSE(sheet.Exists());
}

TEST_F(Sheet, TwoActionsCannotHaveOneKey)
{
    CWnd& page = Page(IDC_TAB_SHORTCUT);
    Choose(page, IDC_KEY_PAUSE, 7);
    EXPECT_TRUE(recorder.messages.starts_with("This key is already used"));
    EXPECT_EQ(page.ItemText(IDC_KEY_PAUSE), "F7");
}

TEST_F(Sheet, TheTransparentColorIsPickedFromThePicture)
{
    const CString path = recorder.folder.path + "\\logo.bmp";
    CMemoryDC logo(CClientDC(nullptr), {600, 200});
    logo.FillSolidRect({0, 0, 600, 200}, RGB(0, 200, 90));
    logo.FillSolidRect({200, 50, 400, 150}, RGB(250, 160, 0));
    EXPECT_TRUE(SaveBitmapToBmpFile(logo.TakeBitmap(), path));

    CWnd& page = Page(IDC_TAB_TEXT_IMAGE);
    Click(page.Item(IDC_SHOW_IMAGE));
    const auto windows = std::exchange(AskForFiles, [&](const FileQuestion&) { return FileAnswer{{path}}; });
    Click(page.Item(IDC_CHOOSE_IMAGE));
    AskForFiles = windows;
    Click(page, ItemRect(page, IDC_PREVIEW).Center());
    TakePicture(sheet, "recorder-settings-image");
    Click(sheet.Item(IDOK));
    EXPECT_EQ(recorder.StoredSettings().caption.transparentColor, RGB(250, 160, 0));
    EXPECT_EQ(recorder.StoredSettings().caption.imageFile, path);
}

// Both the folder for recordings and the picture may be on a network drive.
TEST(SettingsDialogs, OpenWhileADiskIsSlow)
{
    QuietRecorder recorder;
    const TestFolder folder;
    const CString path = folder.path + "\\logo.bmp";
    CMemoryDC logo(CClientDC(nullptr), {40, 30});
    EXPECT_TRUE(SaveBitmapToBmpFile(logo.TakeBitmap(), path));
    recorder.settings.outputFolder = folder.path;
    recorder.settings.caption.imageFile = path;
    const SlowFolder disk(folder.path);
    RangeSelector selector(recorder.settings);
    SettingsSheet sheet(recorder.settings, selector);
    Open(sheet);
    HWND space = nullptr;
    for (HWND page = nullptr; !space && (page = FindWindowExW(sheet, page, nullptr, nullptr));)
        space = GetDlgItem(page, IDC_DISK_SPACE);
    EXPECT_TRUE(WaitUntil([&] { return WindowText(space).starts_with("Free"); }));
    Click(sheet.Item(IDOK));
    EXPECT_FALSE(sheet.Exists());
}

TEST_F(Sheet, TheRangeIsDraggedFromThePage)
{
    CWnd& page = Page(IDC_TAB_DESTINATION);
    Click(page.Item(IDC_MODE_RANGE));
    EXPECT_EQ(selector.WindowRect(), CRect(32, 32, 848, 648));
    Drag(GetDesktopWindow(), {36, 36}, {16, 26});
    PressKey(VK_RETURN);
    EXPECT_FALSE(IsWindowVisible(selector));
    EXPECT_EQ(page.ItemText(IDC_RANGE_TEXT), "820 × 610 at 20, 30");
    EXPECT_EQ(recorder.StoredSettings().range, CRect(20, 30, 840, 640));

    Click(page.Item(IDC_SET_RANGE));
    ASSERT_TRUE(IsWindowVisible(selector));
    sheet.Send(WM_COMMAND, IDCANCEL);
    EXPECT_FALSE(IsWindowVisible(selector)) << "it goes with the sheet";
}

static decltype(&CoCreateInstance) systemCreate;
static std::atomic<DWORD> searchingThread = 0;

static HRESULT WINAPI NoteSearch(REFCLSID kind, LPUNKNOWN outer, DWORD place, REFIID id, LPVOID* object)
{
    if (kind == CLSID_SystemDeviceEnum) searchingThread = GetCurrentThreadId();
    return systemCreate(kind, outer, place, id, object);
}

TEST_F(Sheet, AWebcamThatDoesntRespondDoesntBlockTheWindow)
{
    CWnd& page = Page(IDC_TAB_DESTINATION);
    Click(page.Item(IDC_MODE_WEBCAM));
    systemCreate = &CoCreateInstance;
    ASSERT_TRUE(ReplaceImports(nullptr, systemCreate, &NoteSearch));
    page.Post([] { CWnd::FromHandle(GetActiveWindow())->Send(WM_COMMAND, IDCANCEL); });
    page.Send(WM_COMMAND, IDC_SET_WEBCAM);
    ReplaceImports(nullptr, &NoteSearch, systemCreate);
    EXPECT_NE(0u, searchingThread);
    EXPECT_NE(GetCurrentThreadId(), searchingThread);
}

// In a recording of the webcam alone, the sound would be recorded whatever the box says.
TEST_F(Sheet, TheWebcamsDialogAsksOnlyAboutASoundThatItDecides)
{
    recorder.settings.recordWebcam = true;
    CWnd& page = Page(IDC_TAB_DESTINATION);
    for (const auto& [mode, asks] : {std::pair(IDC_MODE_FULL_SCREEN, true), {IDC_MODE_WEBCAM, false}}) {
        Click(page.Item(mode));
        std::optional<bool> hasBox;
        page.Post([&] {
            CWnd& dialog = *CWnd::FromHandle(GetActiveWindow());
            hasBox = IsWindowVisible(dialog.Item(IDC_CAMERA_SOUND));
            dialog.Send(WM_COMMAND, IDCANCEL);
        });
        page.Send(WM_COMMAND, IDC_SET_WEBCAM);
        EXPECT_EQ(hasBox, asks);
    }
}

TEST_F(Sheet, TheFinderTakesTheWindowThatItIsDroppedOn)
{
    CWnd other;
    other.Create({.text = "Notes", .style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 320, 240}});
    CWnd& page = Page(IDC_TAB_DESTINATION);
    Click(page.Item(IDC_MODE_WINDOW));
    const auto dropOn = [&](HWND window) {
        MoveMouse(page.Item(IDC_WINDOW_FINDER), {8, 8});
        PressMouse();
        MoveMouse(window, {40, 60});
        ReleaseMouse();
    };
    dropOn(other);
    dropOn(sheet);
    EXPECT_EQ(recorder.settings.targetWindow.MainWindow(), HWND(other));
    EXPECT_EQ(page.ItemText(IDC_WINDOW_TEXT), "320 × 240, Notes");
    TakePicture(sheet, "recorder-settings-window");
}

TEST_F(Sheet, AWindowCanBeChosenWithTheKeyboard)
{
    const OtherWindow notepad(CRect(0, 0, 320, 240));
    CWnd& page = Page(IDC_TAB_DESTINATION);
    Click(page.Item(IDC_MODE_WINDOW));
    const HWND finder = page.Item(IDC_WINDOW_FINDER);
    for (int i = 0; i < 5 && GetFocus() != finder; ++i) PressKey(VK_TAB);
    ASSERT_EQ(GetFocus(), finder);
    TakePicture(sheet, "recorder-settings-finder");
    const CThread user([&](std::stop_token) {
        WaitUntil([] { return IsWindowVisible(FindWindowW(L"#32768", nullptr)); });
        for (const WORD key : {VK_DOWN, VK_RETURN}) QueueKey(key);
    });
    PressKey(VK_SPACE);
    EXPECT_TRUE(WaitUntil([&] { return recorder.settings.targetWindow.MainWindow() == notepad; }));
    EXPECT_TRUE(page.ItemText(IDC_WINDOW_TEXT).starts_with("320 × 240, ")) << page.ItemText(IDC_WINDOW_TEXT);
}

TEST(SettingsDialogs, PlayerWindow)
{
    QuietRecorder recorder;
    PlaySettingsPage dialog(recorder.settings);
    Open(dialog);
    EXPECT_EQ(LayoutFaults(dialog), "");
    dialog.SetItemText(IDC_PLAYER_TITLE, CString(100, 't'));
    dialog.SetItemText(IDC_PLAYER_IMAGE, "C:\\unchecked.bmp");
    Click(dialog.Item(IDC_PLAYER_FULL_SCREEN));
    Click(dialog.Item(IDC_PLAYER_OPTIONS));
    TakePicture(dialog, "recorder-playing-settings");
    Click(dialog.Item(IDOK));

    const PlayerWindowSettings player = ReadPlayerWindowSettings(recorder.settings.iniPath);
    EXPECT_EQ(player.title.size(), 100u);
    EXPECT_EQ(player.imageFile, "");
    EXPECT_EQ(player.playControls, (std::array<uint8_t, 9>{1, 1, 0, 1, 0, 1, 1, 1, 1}));
    EXPECT_EQ(ValueAt<char>(recorder.settings.BlocksPath(), 8192 + 259), 0);
    EXPECT_EQ(ValueAt<int32_t>(recorder.settings.BlocksPath(), 8192 + 260), 2);
}

TEST(SettingsDialogs, Wmv)
{
    QuietRecorder recorder;
    WmvRecordSettingsPage dialog(recorder.settings);
    Open(dialog);
    EXPECT_EQ(LayoutFaults(dialog), "");
    Choose(dialog, IDC_WMV_COMMON_SIZES, 3);
    EXPECT_EQ(dialog.ItemText(IDC_WMV_WIDTH) + " " + dialog.ItemText(IDC_WMV_HEIGHT), "720 405");
    Click(dialog.Item(IDC_WMV_ZOOM_OUT));
    Choose(dialog, IDC_WMV_RATIO, 4);
    Click(dialog.Item(IDC_WMV_HIGH_QUALITY));
    TakePicture(dialog, "recorder-wmv-settings");
    dialog.SetItemText(IDC_WMV_DEFINITION, "1000");
    Click(dialog.Item(IDOK));
    EXPECT_EQ(recorder.messages, "The video definition must be from 100 to 999.\n");
    dialog.SetItemText(IDC_WMV_DEFINITION, "199");
    SetFocus(dialog.Item(IDC_WMV_DEFINITION));
    PressKey(VK_UP);
    Click(dialog.Item(IDOK));
    using Block = std::array<int32_t, 8>;
    EXPECT_EQ(ValueAt<Block>(recorder.settings.BlocksPath(), 4096), (Block{0, 200, 0, 0, 100, 10, -1, 0}));

    WmvNoteDialog note;
    Open(note);
    EXPECT_EQ(LayoutFaults(note), "");
    TakePicture(note, "recorder-wmv-note");
}

TEST(SettingsDialogs, PositionAndSize)
{
    const QuietRecorder recorder;
    PositionSizeDialog dialog({0, 0, 30, 10}, nullptr);
    Open(dialog);
    EXPECT_EQ(LayoutFaults(dialog), "");
    Choose(dialog, IDC_PLACE_PRESETS, 7);
    TakePicture(dialog, "recorder-position");
    Click(dialog.Item(IDOK));
    EXPECT_EQ(dialog.placement.On({0, 0, 200, 100}), CRect(100, 90, 160, 100));
}
