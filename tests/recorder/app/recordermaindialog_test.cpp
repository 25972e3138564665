/*
 * Drives the main dialog and its control panel with commands and simulated input, and checks what
 * the user sees, which messages come and which files are left. A test usually changes the settings
 * of a QuietRecorder, which collects messages and answers them itself, then creates the dialog and
 * sends it commands. Some commands return only after a window or a wait inside them has ended, so
 * whatever must happen meanwhile is posted beforehand or runs on a thread. The panel is a window
 * of its own, whose state line tells how far a recording is. Replaced system functions and program
 * hooks are shared by the process and have to be put back.
 */
#include "recorder/app/recordermaindialog.h"

#include <gtest/gtest.h>

#include "audio/camera/resource.h"
#include "common/files/explorer.h"
#include "common/files/filedialogs.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/dc.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "recfile/editing/recordingpassword.h"
#include "recorder/app/afterrecording.h"
#include "recorder/resource.h"
#include "recorder/settings/usedfolders.h"
#include "recorder/tools/help/aboutdialog.h"
#include "recorder/tools/resource.h"
#include "recorder/tools/sound/dubtakes.h"
#include "skin/itemrect.h"
#include "skin/lists/listrows.h"
#include "skin/lists/skinlistctrl.h"
#include "spare/skin/listrows.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherwindow.h"
#include "tests/support/patterncamera.h"
#include "tests/support/picture.h"
#include "tests/support/speech.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

// The folder contains films on a disk that doesn't respond: one that must be recovered, and one whose length
// and picture are shown. A window that waits for them never gets to the end of the test.
TEST(RecorderMainDialog, ListsRecordsAndClosesWithoutWaitingForAFile)
{
    QuietRecorder recorder;
    const CString unfinished = recorder.settings.outputFolder + "\\2024-05-06_070809.part.mkv",
                  listed = recorder.settings.outputFolder + "\\slow.avi";
    for (const CString& path : {unfinished, listed}) ASSERT_TRUE(TestClip{.seconds = 1}.Write(path));
    // Held only after both clips were written. AwaitReader below returns when somebody has really
    // begun to read, so the dialog is closed while its readers are stuck and not before they have
    // started.
    HeldFile recovered(unfinished), shown(listed);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    recovered.AwaitReader();
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    choose(ID_RECORDINGS);
    EXPECT_TRUE(IsWindowVisible(dialog));
    shown.AwaitReader();
    // The list is shown again although the first look into the film still hangs, and this one must
    // get to the file too.
    choose(ID_RECORDINGS);
    shown.AwaitReader();
    choose(ID_COPY_SCREEN); // hides the list for a moment, as a recording does
    choose(ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}

TEST(RecorderMainDialog, ListsAFolderOnASlowDisk)
{
    QuietRecorder recorder;
    const CString folder = recorder.settings.outputFolder;
    for (const char* name : {"\\a.avi", "\\b.avi"}) ASSERT_TRUE(TestClip{.seconds = 1}.Write(folder + name));
    // Slowed down after the clips were written. The number of rows is checked directly after the
    // command, but the facts of the selected film may come later and are waited for.
    const SlowFolder disk(folder);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    for (int i = 0; i < 2; ++i) { // The second time, the selected file is selected again.
        choose(ID_RECORDINGS);
        EXPECT_EQ(2, SendDlgItemMessageW(dialog, IDC_RECORDINGS_LIST, LVM_GETITEMCOUNT, 0, 0));
        EXPECT_TRUE(
            WaitUntil([&] { return dialog.ItemText(IDC_FILE_FACTS).find("sound") != CString::npos; }));
    }
    choose(ID_EXIT);
}

TEST(RecorderMainDialog, OpensTheFolderAndNoProgramWithItsName)
{
    QuietRecorder recorder;
    CString opened;
    // StartExplorer is a variable that can be exchanged. It must be put back before the test ends,
    // because the lambda refers to local variables that are gone afterwards.
    const auto explorer = std::exchange(StartExplorer, [&](const char*, const CString& path) {
        opened = path;
        return true;
    });
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    Click(dialog.Item(IDC_OUTPUT_FOLDER_LINK));
    // The folder needn't have been opened yet when the click returns.
    EXPECT_TRUE(WaitUntil([&] { return !opened.empty(); }));
    EXPECT_EQ(opened, recorder.settings.outputFolder);
    StartExplorer = explorer;
}

// With another keyboard layout, Alt and a letter don't open them.
TEST(RecorderMainDialog, TabReachesItsMenus)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    for (int menu = IDC_FIRST_MENU; menu <= IDC_LAST_MENU; ++menu) {
        // The limit of 20 ends the loop if Tab doesn't reach the menu. Space then opens nothing,
        // and the check below names the control.
        for (int i = 0; i < 20 && GetFocus() != dialog.Item(menu); ++i) PressKey(VK_TAB);
        bool isOpen = false;
        // While a menu is open, the dialog's thread is busy with it, so another thread has to look
        // for it. "#32768" is the window class of menus in Windows. EndMenu closes the menu of the
        // thread that calls it and is therefore posted to the dialog.
        const CThread user([&](std::stop_token) {
            isOpen = WaitUntil([] { return IsWindowVisible(FindWindowW(L"#32768", nullptr)); });
            dialog.Post([] { EndMenu(); });
        });
        PressKey(VK_SPACE);
        EXPECT_TRUE(isOpen) << menu;
    }
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// Its second click closes the menu that the first one has opened.
TEST(RecorderMainDialog, ADoubleClickOpensAMenu)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    const auto isOpen = [] { return IsWindowVisible(FindWindowW(L"#32768", nullptr)) != FALSE; };
    bool staysOpen = false;
    const CThread user([&](std::stop_token) {
        WaitUntil(isOpen);
        // Leaves time for the second click to arrive. Looking at once would find the menu open
        // even if that click closed it a moment later.
        Sleep(500);
        staysOpen = isOpen();
        dialog.Post([] { EndMenu(); });
    });
    DoubleClick(dialog.Item(IDC_FIRST_MENU), {10, 8});
    EXPECT_TRUE(staysOpen);
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The list is also read again after each tool.
TEST(RecorderMainDialog, ReadsOnlyChangedFilesAgain)
{
    QuietRecorder recorder;
    const CString kept = recorder.settings.outputFolder + "\\kept.avi",
                  replaced = recorder.settings.outputFolder + "\\replaced.avi";
    for (const CString& path : {kept, replaced}) ASSERT_TRUE(TestClip{.seconds = 1}.Write(path));
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    const auto& list = dynamic_cast<SkinListCtrl&>(*CWnd::FromHandle(dialog.Item(IDC_RECORDINGS_LIST)));
    // The name is in column 1 and the duration in column 2. Rows are found by name, as their order
    // doesn't matter here.
    const auto durationOf = [&](const char* name) {
        return list.CellText(FindRowByColumns(list, {1}, {name}), 2);
    };
    const auto isShown = [&](const char* name, const char* duration) {
        return WaitUntil([&] { return durationOf(name) == duration; });
    };
    ASSERT_TRUE(isShown("kept.avi", "0:00:01") && isShown("replaced.avi", "0:00:01"));

    ASSERT_TRUE(TestClip{.seconds = 3}.Write(replaced));
    // Reading this film again would now hang. Its duration can thus only come from the earlier
    // reading, and it has to be there at once, without waiting, while the changed film goes from 1
    // to 3 seconds.
    const HeldFile disk(kept);
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    EXPECT_EQ(durationOf("kept.avi"), "0:00:01");
    EXPECT_TRUE(isShown("replaced.avi", "0:00:03"));
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// Wine has no such files.
static DWORD WINAPI AttributesInCloud(const wchar_t* path)
{
    // Added to the real attributes, it says that the content is fetched as soon as somebody reads
    // it. The real ones come from GetFileAttributesExW, because GetFileAttributesW is the function
    // that this one replaces and could lead back here.
    constexpr DWORD recallOnDataAccess = 0x400000;
    WIN32_FILE_ATTRIBUTE_DATA facts;
    return GetFileAttributesExW(path, GetFileExInfoStandard, &facts)
               ? facts.dwFileAttributes | recallOnDataAccess
               : INVALID_FILE_ATTRIBUTES;
}

TEST(RecorderMainDialog, DownloadsNothingToShowTheList)
{
    QuietRecorder recorder;
    const CString film = recorder.settings.outputFolder + "\\film.avi",
                  lesson = recorder.settings.outputFolder + "\\lesson.exe";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film) && ReplaceWholeFile(lesson, "not downloaded"));
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const HeldFile content(film); // Whoever reads it never shows anything.
    // Taken before the replacement, as it is needed to undo it.
    const auto system = &GetFileAttributesW;
    ASSERT_TRUE(ReplaceImports(nullptr, system, &AttributesInCloud));
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    auto& list = dynamic_cast<SkinListCtrl&>(*CWnd::FromHandle(dialog.Item(IDC_RECORDINGS_LIST)));
    // The second file is no recording, but that could only be learnt from its content. It is
    // therefore listed all the same, with the note that it isn't on this computer.
    for (const char* name : {"film.avi", "lesson.exe"}) {
        SelectListRow(FindRowByColumns(list, {1}, {name}), list);
        const CString facts = name + CString("\nNot on this computer yet.");
        EXPECT_TRUE(WaitUntil([&] { return dialog.ItemText(IDC_FILE_FACTS).starts_with(facts); }));
    }
    TakePicture(dialog, "recordings-in-cloud");
    ReplaceImports(nullptr, &AttributesInCloud, system);
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// On a server, a look into each of many self-playing files takes long.
TEST(RecorderMainDialog, LooksOnlyIntoNewProgramsForARecording)
{
    const TestFolder folder;
    const CString lesson = folder.path + "\\lesson.exe", other = folder.path + "\\other.exe";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(lesson) && ReplaceWholeFile(other, "a program"));
    // The other program is missing from the result, since no recording was found in it. The one
    // entry holds the size and date that the next calls compare.
    const std::vector<ListedFile> known = ListRecordingFiles(folder.path);
    ASSERT_EQ(known.size(), 1u);
    EXPECT_EQ(known[0].path, lesson);
    // The recording is replaced by as many letters x, and then its old date is set. With the same
    // size and date the file counts as known and stays in the list, which proves that nobody
    // looked into it.
    ASSERT_TRUE(ReplaceWholeFile(lesson, CString(size_t(known[0].bytes), 'x')));
    const auto setDate = [&](const FILETIME& date) {
        return SetFileTime(OpenFileHandle(lesson, GENERIC_WRITE, 0, OPEN_EXISTING), nullptr, nullptr, &date);
    };
    ASSERT_TRUE(setDate(known[0].written));
    EXPECT_EQ(ListRecordingFiles(folder.path, known).size(), 1u);
    // The high half of 1 << 24 stands for a time in the year 1829. With another date, the file is
    // no longer known, is looked into and drops out.
    ASSERT_TRUE(setDate({0, 1 << 24}));
    EXPECT_EQ(ListRecordingFiles(folder.path, known).size(), 0u) << "it is no longer one";
}

TEST(RecorderMainDialog, ExitsWhileItsFirstCommandWaitsForTheFolder)
{
    QuietRecorder recorder;
    const HeldFolder disk(recorder.settings.outputFolder);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // Posted before the command is sent, so it runs in the message loop of that command's wait for
    // the folder. Both commands thus arrive while the first one isn't finished.
    dialog.Post([&] {
        dialog.Send(WM_COMMAND, ID_RECORDINGS); // is not started a second time
        dialog.Send(WM_COMMAND, ID_EXIT);
    });
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    EXPECT_FALSE(dialog.Exists());
}

// After Cancel, the recorder can be used again, although the folder still doesn't respond.
TEST(RecorderMainDialog, CanBeUsedWhileTheFolderDoesntRespond)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    // The first listing works, so that the dialog is in normal use when the folder stops
    // responding.
    choose(ID_RECORDINGS);
    HeldFolder disk(recorder.settings.outputFolder);
    // Does what the Cancel button of the progress dialog does. The folder is still held when the
    // recorder exits, so exiting mustn't wait for it either.
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    choose(ID_RECORDINGS);
    choose(ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}

// The user has chosen another folder since the crash.
TEST(RecorderMainDialog, RecoversRecordingsInEveryFolderThatWasUsed)
{
    QuietRecorder recorder;
    const TestFolder earlier, current;
    // A folder that no longer exists comes first in the notes and must not end the search for the
    // others.
    NoteUsedFolder(recorder.folder.path, recorder.folder.path + "\\gone");
    NoteUsedFolder(recorder.folder.path, earlier.path);
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(earlier.path + "\\2024-05-06_070809.part.mkv"));
    recorder.settings.outputFolder = current.path;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const CString film = earlier.path + "\\2024-05-06_070809.mp4";
    EXPECT_TRUE(WaitUntil([&] { return recorder.messages.find(film) != CString::npos; }));
    // One second of the test clip has 25 pictures, so not one was lost in the recovery.
    EXPECT_EQ(FrameNumbers(film).size(), 25u);
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The program was ended while the user spoke to a film.
TEST(RecorderMainDialog, OffersTheVoiceOfAnInterruptedDubbing)
{
    QuietRecorder recorder;
    const CString folder = VoiceFolder(recorder.folder.path),
                  take = folder + "\\dubbing_2024-05-06_070809.mp3",
                  voice = folder + "\\voice_2024-05-06_070809.mp3";
    CreateDirectoryW(Wide(folder).c_str(), nullptr);
    // Emptied before and after the test, so that neither an old take nor the voice from here can
    // mix with other tests.
    EmptyFolder(folder);
    ASSERT_TRUE(ReplaceWholeFile(take, "spoken"));
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // The take gets another name that starts with "voice", and the message contains its path. The
    // content must stay the same.
    EXPECT_TRUE(WaitUntil([&] { return recorder.messages.find(voice) != CString::npos; }));
    EXPECT_EQ(ReadWholeFile(voice), "spoken");
    dialog.Send(WM_COMMAND, ID_EXIT);
    EmptyFolder(folder);
}

TEST(RecorderMainDialog, TheNextCommandMeetsTheSameFile)
{
    QuietRecorder recorder;
    const CString folder = recorder.settings.outputFolder;
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(folder + "\\secret.wqz"));
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    // Answers the question for a file name without showing a dialog. The conversion then writes
    // film.avi into the listed folder.
    const auto usual =
        std::exchange(AskForFiles, [&](const FileQuestion&) { return FileAnswer{{folder + "\\film.avi"}}; });
    dialog.Send(WM_COMMAND, ID_CONVERT_TO_AVI);
    AskForFiles = usual;
    // Both the recording and the converted film are there. The list has got a new row by this, but
    // the selection must still be on the recording and not on whatever is now at its place.
    EXPECT_EQ(ListFilesInFolder(folder).size(), 2u) << recorder.messages;
    EXPECT_TRUE(dialog.ItemText(IDC_FILE_FACTS).starts_with("secret.wqz"));
    dialog.Send(WM_COMMAND, ID_EXIT);
}

TEST(RecorderMainDialog, TellsBeforeARecordingThatItsImageIsMissing)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {0, 0, 320, 240};
    recorder.settings.caption.showImage = true;
    recorder.settings.caption.imageFile = recorder.folder.path + "\\gone.bmp";
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_START_STOP); // "No" records without it
    EXPECT_NE(recorder.messages.find("gone.bmp"), CString::npos) << recorder.messages;
    // Set only after the question about the image, which needed the other answer. Leaving during a
    // recording asks whether to stop and save, and that needs a Yes.
    recorder.answer = IDYES;
    // The command is repeated, because a single one can come while the recording is still being
    // prepared or finished.
    EXPECT_TRUE(WaitUntil([&] {
        dialog.Send(WM_COMMAND, ID_EXIT);
        return !dialog.Exists();
    }));
    EXPECT_EQ(ListFilesInFolder(recorder.settings.outputFolder).size(), 1u);
}

// Goes through the top-level windows from the top of the Z order. Those without a CWnd of this
// program are skipped, and the panel is the one with a state line. The result is null while there
// is no panel.
static CWnd* FindPanel()
{
    for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT))
        if (CWnd* const panel = CWnd::FromHandle(window); panel && panel->Item(IDC_STATE_LINE)) return panel;
    return nullptr;
}

// Gives an empty text when there is no panel, so it can also be used in a failure message after
// the dialog has gone.
static CString StateInPanel()
{
    const CWnd* const panel = FindPanel();
    return panel ? panel->ItemText(IDC_STATE_LINE) : "";
}

// Compares the width of the text with that of its control. The panel's font must be selected
// first, since a new device context measures with the system font. The panel has to exist here.
static bool IsWholeStateSeen()
{
    const CWnd& panel = *FindPanel();
    const CClientDC dc(panel);
    const SelectGuard font(dc, panel.GetFont());
    return dc.TextSize(StateInPanel()).cx <= ItemRect(panel, IDC_STATE_LINE).Width();
}

TEST(RecorderMainDialog, TellsBeforeARecordingThatTheFilmIsTooLargeForManyPlayers)
{
    QuietRecorder recorder;
    recorder.settings.captureMode = CaptureWebcam; // whose size doesn't depend on the screen of the test
    recorder.settings.webcamHeight = 1440;
    // A width of 4096 is still accepted, and 5120 brings the note.
    for (const auto& [width, isTooLarge] : {std::pair(4096, false), {5120, true}}) {
        recorder.settings.webcamWidth = width;
        RecorderMainDialog dialog(recorder);
        ASSERT_TRUE(dialog.Create());
        EXPECT_EQ(StateInPanel().ends_with(LoadText(IDS_FILM_TOO_LARGE)), isTooLarge) << StateInPanel();
        dialog.Send(WM_COMMAND, ID_EXIT);
    }
}

TEST(RecorderMainDialog, TellsBeforeARecordingWhatThePanelDoesntShow)
{
    const CString between = "  ·  ", key = between + LoadTextWith(IDS_PRESS_TO_START, "F8"),
                  size = between + DescribePrimaryScreen();
    // Each case has a change to the usual settings and the notes expected after the word for
    // "ready", in their order. The expected text lacks the key that starts a recording in three of
    // them, and the whole line must fit into its control.
    const std::pair<void (*)(RecorderSettings&), CString> cases[] = {
        {[](RecorderSettings& settings) { settings.caption.showText = settings.caption.showImage = true; },
         key + size}, // neither is chosen
        {[](RecorderSettings& settings) {
             // Two notes at once: one about the size that this format gives the film, and one
             // about the pointer.
             settings.outputFormat = OutputFormat::ThreeGp;
             settings.recordCursor = false;
         },
         size + between + LoadText(IDS_FILM_TOO_SMALL) + "  ·  no mouse pointer"},
        {[](RecorderSettings& settings) { settings.recordCursor = false; },
         key + size + "  ·  no mouse pointer"},
        {[](RecorderSettings& settings) {
             settings.showTime = settings.caption.showText = true;
             settings.caption.text = "Draft";
         },
         key + size + "  ·  with time, text"},
        {[](RecorderSettings& settings) {
             // Windows cuts the names of such devices at 31 characters, as here. The panel leaves
             // out the part from the bracket on, so the cut isn't seen.
             settings.soundDevice = "Stereo Mix (Realtek High Defini";
             settings.recordCursor = false;
             settings.clickSound = true;
         },
         size + "  ·  sound: Stereo Mix  ·  no mouse pointer  ·  clicking sounds"},
        {[](RecorderSettings& settings) {
             settings.soundDevice = "Stereo Mix";
             // The device is named once for both sounds, and the danger of an echo has a note of
             // its own.
             settings.playMicrophone = settings.recordWebcam = settings.webcamSound = true;
         },
         size + "  ·  input is played, may echo  ·  sound, webcam too: Stereo Mix"},
        {[](RecorderSettings& settings) {
             // Without sound, neither the device nor its volume matters, so they aren't mentioned.
             // The clicking sounds still are.
             settings.recordSound = false;
             settings.soundDevice = "Stereo Mix";
             settings.volume = 20;
             settings.clickSound = true;
         },
         key + size + "  ·  clicking sounds"},
        {[](RecorderSettings& settings) {
             settings.volume = 20;
             settings.sampleRate = 8000;
         },
         key + size + "  ·  volume 20 %  ·  low sound quality"},
    };
    for (const auto& [change, notes] : cases) {
        QuietRecorder recorder;
        change(recorder.settings);
        RecorderMainDialog dialog(recorder);
        ASSERT_TRUE(dialog.Create());
        EXPECT_EQ(StateInPanel(), LoadText(IDS_READY) + notes);
        EXPECT_TRUE(IsWholeStateSeen()) << StateInPanel();
        dialog.Send(WM_COMMAND, ID_EXIT);
    }
}

// As after a laptop was taken out of its dock.
TEST(RecorderMainDialog, BringsThePanelBackToTheScreen)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    CWnd& panel = *FindPanel();
    const CRect place = panel.WindowRect();
    // The command goes to the dialog and the change of the display to the panel itself. Both must
    // bring the panel back from the right, the left and below.
    const std::pair<UINT, WPARAM> causes[] = {{WM_COMMAND, ID_CONTROL_PANEL}, {WM_DISPLAYCHANGE, 32}};
    for (const auto& [message, parameter] : causes)
        for (const CPoint& away : {CPoint(5000, 100), CPoint(-5000, 100), CPoint(100, 3000)}) {
            panel.Move(place.Moved(away.x, away.y));
            (message == WM_COMMAND ? dialog : panel).Send(message, parameter);
            // The part that lies on monitors is equal to the whole rectangle only if nothing
            // sticks out. The size is compared as well, since shrinking the panel would also pass
            // the first check.
            EXPECT_EQ(PartOnMonitors(panel.WindowRect()), panel.WindowRect());
            EXPECT_EQ(panel.WindowRect().Size(), place.Size());
        }
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The system's own function. It has to be set before the replacement is put in, because the
// replacement calls it.
static decltype(&GetMonitorInfoW) systemMonitor;

static BOOL WINAPI DescribeOtherMonitor(HMONITOR monitor, MONITORINFO* info)
{
    const BOOL isKnown = systemMonitor(monitor, info);
    // Takes away the mark of the primary monitor. The other window then seems to be on a second
    // display, even on a computer with just one.
    info->dwFlags = 0;
    return isKnown;
}

// The recording would show an empty desktop.
TEST(RecorderMainDialog, TellsOnceThatTheWindowInFrontIsOnAnotherDisplay)
{
    const OtherWindow other(CRect(300, 200, 900, 600));
    systemMonitor = &GetMonitorInfoW;
    ASSERT_TRUE(ReplaceImports(nullptr, systemMonitor, &DescribeOtherMonitor));
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.noFinalProcessing = true;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // This start only brings the message, and the state stays "ready". That the user knows is
    // stored, so the second start records without a word.
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_EQ(recorder.messages, LoadTextWith(IDS_WINDOW_ON_OTHER_DISPLAY, TitleOf(other)) + "\n");
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();
    EXPECT_TRUE(recorder.StoredSettings().knowsMainDisplay);
    recorder.messages.clear();
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    EXPECT_EQ(recorder.messages, "");
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();
    ReplaceImports(nullptr, &DescribeOtherMonitor, systemMonitor);
}

static decltype(&waveInGetDevCapsW) systemNames;

static MMRESULT WINAPI NameMicrophones(UINT_PTR device, WAVEINCAPSW* description, UINT size)
{
    const MMRESULT result = systemNames(device, description, size);
    // Keeps everything else the system says about the device. Device 1 becomes "Microphone
    // (Headset 1)", and the part before the bracket is the same for the others.
    swprintf(description->szPname, std::size(description->szPname), L"Microphone (Headset %d)", int(device));
    return result;
}

TEST(RecorderMainDialog, TellsTwoMicrophonesApart)
{
    systemNames = &waveInGetDevCapsW;
    ASSERT_TRUE(ReplaceImports(nullptr, systemNames, &NameMicrophones));
    QuietRecorder recorder;
    recorder.settings.soundDevice = "Microphone (Headset 1)";
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // Here the part before the bracket wouldn't tell which device it is, so the panel has to show
    // what is inside it.
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().ends_with("sound: Headset 1"); })) << StateInPanel();
    EXPECT_TRUE(IsWholeStateSeen()) << StateInPanel();
    dialog.Send(WM_COMMAND, ID_EXIT);
    ReplaceImports(nullptr, &NameMicrophones, systemNames);
}

// A hidden tool would go on, and nobody could end it.
TEST(RecorderMainDialog, AnOpenToolCantBeLost)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    bool wasOpen = false;
    // Posts itself again until the About dialog is the last active popup of the main dialog. It
    // then runs in the message loop of that dialog, while the command that opened it hasn't
    // returned yet.
    std::function<void()> use = [&] {
        const HWND tool = GetLastActivePopup(dialog);
        if (!dynamic_cast<AboutDialog*>(CWnd::FromHandle(tool))) return dialog.Post(use);
        wasOpen = true;
        // Messages are handled first, so that a window which is only about to hide counts as
        // hidden. The main dialog must be disabled, or the tool would no longer be modal.
        const auto isShown = [=, &dialog] {
            PumpMessages();
            return IsWindowVisible(tool) && !IsIconic(dialog) && !IsWindowEnabled(dialog);
        };
        dialog.Send(WM_CLOSE); // from the taskbar
        EXPECT_TRUE(isShown());
        ShowWindow(dialog, SW_MINIMIZE);
        dialog.Send(WM_CLOSE);
        EXPECT_TRUE(isShown());
        ShowWindow(dialog, SW_MINIMIZE);
        dialog.Send(WM_COMMAND, ID_CONTROL_PANEL);
        EXPECT_TRUE(isShown());
        EXPECT_FALSE(IsWindowVisible(*FindPanel())) << "It could do nothing.";
        // Closes the tool, and only then does the command that opened it return.
        SendMessageW(tool, WM_COMMAND, IDCANCEL, 0);
    };
    dialog.Post(use);
    dialog.Send(WM_COMMAND, ID_ABOUT);
    EXPECT_TRUE(wasOpen);
    dialog.Send(WM_COMMAND, ID_CONTROL_PANEL);
    EXPECT_TRUE(IsWindowVisible(*FindPanel()));
    // With no tool open, closing merely hides the dialog. It still exists until the exit command.
    dialog.Send(WM_CLOSE);
    PumpMessages();
    EXPECT_FALSE(IsWindowVisible(dialog));
    dialog.Send(WM_COMMAND, ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}

// The panel names the key as soon as the recording is being prepared.
TEST(RecorderMainDialog, TheStopKeyAlsoWorksBeforeTheFirstPicture)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {0, 0, 320, 240};
    recorder.settings.showAreaBefore = recorder.settings.noFinalProcessing = true;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // Waits in the message loop for the state "preparing" and sends the hot key in just that
    // phase. It is posted before the start command so that it is already in the queue when the
    // preparation begins. Ids of hot keys are their index plus 1.
    std::function<void()> stop = [&] {
        if (StateInPanel().starts_with(LoadText(IDS_PREPARING)))
            dialog.Send(WM_HOTKEY, StartStopKey + 1);
        else
            dialog.Post(stop);
    };
    dialog.Post(stop);
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();
    // The early stop must still leave a film and not an empty folder.
    EXPECT_EQ(ListFilesInFolder(recorder.settings.outputFolder).size(), 1u) << recorder.messages;
}

// Who wants to record again would otherwise speak for nothing.
TEST(RecorderMainDialog, TheStartKeyShowsTheDialogThatMustBeClosedFirst)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const OtherWindow film(CRect(0, 0, 1900, 1000));
    // Runs while the settings dialog is open. The other window is put in front of it first, since
    // the key would otherwise have nothing to bring back.
    dialog.Post([&] {
        const HWND settings = GetLastActivePopup(*FindPanel());
        film.Activate();
        dialog.Send(WM_HOTKEY, StartStopKey + 1);
        EXPECT_TRUE(WaitUntil([=] { return GetForegroundWindow() == settings; }));
        SendMessageW(settings, WM_COMMAND, IDCANCEL, 0);
    });
    dialog.Send(WM_COMMAND, ID_PARAMETER_SETTINGS);
    // The key has shown the dialog and nothing more; no recording was started by it.
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// Shows its messages.
struct TalkingRecorder : QuietRecorder
{
    // Calls RecorderApp directly and so passes over QuietRecorder, which answers without a window.
    // The message has a real box with a message loop.
    int DoMessageBox(const CString& text, UINT type) override
    {
        // The box isn't open yet at this point. Whatever should happen in it has to be posted from
        // here.
        if (duringMessage) duringMessage();
        return RecorderApp::DoMessageBox(text, type);
    }
};

TEST(RecorderMainDialog, TheStartKeyBringsBackAMessageThatWasMinimised)
{
    TalkingRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Post([&] {
        // The message is the active window, because this runs in its loop. Its root owner is the
        // window that gets minimised, and the key has to restore that one for the message to be
        // seen again.
        const HWND message = GetActiveWindow(), program = GetAncestor(message, GA_ROOTOWNER);
        ShowWindow(program, SW_MINIMIZE); // like the button of the message, and Windows then hides that
        EXPECT_TRUE(IsIconic(program));
        dialog.Send(WM_HOTKEY, StartStopKey + 1);
        EXPECT_TRUE(WaitUntil([=] {
            return !IsIconic(program) && IsWindowVisible(message) && GetForegroundWindow() == message;
        }));
        SendMessageW(message, WM_COMMAND, IDCANCEL, 0);
    });
    AfxMessageBox("The disk is full.");
    dialog.Send(WM_COMMAND, ID_EXIT);
}

TEST(RecorderMainDialog, AsksForAnotherRangeIfAPartOfItIsOnAnUnpluggedMonitor)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.captureMode = CaptureRange;
    // No monitor of the test reaches that far to the left. What is left of the range goes from 0
    // to 600, which is the rectangle expected below.
    recorder.settings.range = {-5000, 0, 600, 700};
    recorder.answer = IDYES;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // The first start offers the remaining part for approval and records nothing.
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();
    dialog.Send(WM_COMMAND, ID_START_STOP); // accepts the part that is left
    EXPECT_EQ(recorder.settings.range, CRect(0, 0, 600, 700));
    EXPECT_TRUE(WaitUntil([&] {
        dialog.Send(WM_COMMAND, ID_EXIT);
        return !dialog.Exists();
    }));
}

TEST(RecorderMainDialog, CopiesNoPartOfARangeWithoutAWord)
{
    QuietRecorder recorder;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {-5000, 0, 600, 700};
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // The first command copies nothing, since the user has to see the smaller range before. The
    // second one copies it and then brings up the list, whose visibility tells the two apart.
    dialog.Send(WM_COMMAND, ID_COPY_SCREEN);
    EXPECT_FALSE(IsWindowVisible(dialog)) << "The list is shown after the copy.";
    dialog.Send(WM_COMMAND, ID_COPY_SCREEN); // accepts the part that is left
    EXPECT_EQ(recorder.settings.range, CRect(0, 0, 600, 700));
    EXPECT_TRUE(IsWindowVisible(dialog));
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The webcam has its own frame rate, which the panel must not take for that of the screen.
TEST(RecorderMainDialog, ShowsTheRealValuesOfAWebcam)
{
    QuietRecorder recorder;
    RecorderSettings& settings = recorder.settings;
    settings.captureMode = CaptureWebcam;
    settings.webcamWidth = 640;
    settings.webcamHeight = 480;
    // A quarter turn exchanges the sides, so 640 × 480 is shown as 480 × 640.
    settings.rotation = 1;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    EXPECT_TRUE(StateInPanel().ends_with("480 × 640")) << StateInPanel();
    EXPECT_EQ(FindPanel()->ItemText(IDC_PANEL_RATE), "25");
    dialog.Send(WM_COMMAND, ID_START_STOP); // There is no webcam.
    // The start has failed, and the frame rate for the screen must still be the usual one and not
    // that of the webcam.
    EXPECT_EQ(settings.frameRate, RecorderSettings::UsualRate);
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The panel doesn't offer SWF, but the settings of an earlier version can contain it.
TEST(RecorderMainDialog, ThePanelShowsTheFormatInUse)
{
    QuietRecorder recorder;
    recorder.settings.outputFormat = OutputFormat::Swf;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const CWnd& panel = *FindPanel();
    // The webcam can't be recorded as SWF, so the panel shows MP4 for it. SWF has to come back
    // with the full screen, which shows that the user's setting wasn't overwritten meanwhile.
    for (const auto& [mode, format] :
         {std::pair(CaptureFullScreen, "SWF"), {CaptureWebcam, "MP4"}, {CaptureFullScreen, "SWF"}}) {
        // CB_SETCURSEL doesn't notify the parent window, so the message that a choice by the user
        // would cause is sent separately.
        SendDlgItemMessageW(panel, IDC_CAPTURE_MODE, CB_SETCURSEL, mode, 0);
        panel.Send(WM_COMMAND, MAKEWPARAM(IDC_CAPTURE_MODE, CBN_SELCHANGE),
                   LPARAM(panel.Item(IDC_CAPTURE_MODE)));
        EXPECT_EQ(panel.ItemText(IDC_OUTPUT_FORMAT), format);
    }
    // Going to the webcam and back must not leave additional formats in the list.
    EXPECT_EQ(SendDlgItemMessageW(panel, IDC_OUTPUT_FORMAT, CB_GETCOUNT, 0, 0), 8);
    dialog.Send(WM_COMMAND, ID_EXIT);
}

// The disk of the image doesn't respond.
TEST(RecorderMainDialog, RecordsNothingAfterTheUserHasCancelledTheWaiting)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.caption.showImage = true;
    const TestFolder folder;
    // The file was not written, but as long as its folder is held, the recorder can't find that
    // out.
    recorder.settings.caption.imageFile = folder.path + "\\logo.png";
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    {
        const HeldFolder disk(folder.path);
        // The block around it ends the hold before the checks, so that these don't depend on the
        // folder.
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        dialog.Send(WM_COMMAND, ID_START_STOP);
    }
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();
    dialog.Send(WM_COMMAND, ID_EXIT);
    // The user has given up the start, so there must be no question about the image either.
    EXPECT_EQ(recorder.messages, "");
}

TEST(RecorderMainDialog, TheAnswerToAQuestionCountsMoreThanACommandBeforeIt)
{
    struct ImpatientUser : QuietRecorder
    {
        // Sends a command while the question is open, and gives the answer Yes after it. The two
        // calls around it tell the program that a message window opens and closes, as for a real
        // box.
        int DoMessageBox(const CString& text, UINT type) override
        {
            onMessageWindow(true);
            dialog->Send(WM_COMMAND, command);
            onMessageWindow(false);
            return QuietRecorder::DoMessageBox(text, type);
        }
        RecorderMainDialog* dialog = nullptr;
        WPARAM command = 0;
    } recorder;
    recorder.settings.recordSound = false;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {0, 0, 320, 240};
    recorder.settings.recordWebcam = true; // There is none.
    recorder.answer = IDYES;
    // Neither a second start command, which could count as a stop, nor an exit may undo the Yes
    // that follows it.
    for (const int command : {ID_START_STOP, ID_EXIT}) {
        SCOPED_TRACE(command);
        recorder.messages.clear();
        recorder.command = WPARAM(command);
        RecorderMainDialog dialog(recorder);
        // The dialog is a new one in each round, and it must be set before the start, because the
        // question uses it.
        recorder.dialog = &dialog;
        ASSERT_TRUE(dialog.Create());
        dialog.Send(WM_COMMAND, ID_START_STOP);
        EXPECT_NE(recorder.messages.find(LoadText(IDS_RECORD_WITHOUT_WEBCAM)), CString::npos);
        WaitUntil([] { return !StateInPanel().starts_with(LoadText(IDS_PREPARING)); });
        EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_RECORDING_WITHOUT_MICROPHONE))) << StateInPanel();
        // Exit is repeated, since one command may come too early to end the recording.
        EXPECT_TRUE(WaitUntil([&] {
            dialog.Send(WM_COMMAND, ID_EXIT);
            return !dialog.Exists();
        }));
    }
}

// The recording wouldn't follow the panel any more.
TEST(RecorderMainDialog, ThePanelIsLockedWhileTheCameraOpens)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.recordWebcam = recorder.settings.noFinalProcessing = true;
    recorder.settings.captureMode = CaptureRange;
    PatternCamera camera;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // Two controls are looked at: the one for the sound and the one for the kind of capture.
    const auto isLocked = [] {
        return !IsWindowEnabled(FindPanel()->Item(IDC_PANEL_SOUND)) &&
               !IsWindowEnabled(FindPanel()->Item(IDC_CAPTURE_MODE));
    };
    // A failed start has to unlock the panel again, or the user couldn't correct what was wrong.
    recorder.settings.range = {0, 0, 5, 5}; // which can't be recorded
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_FALSE(isLocked()) << "after a start that failed";
    recorder.settings.range = {-5000, 0, -4000, 700}; // on a monitor that was unplugged
    dialog.Send(WM_COMMAND, ID_START_STOP);           // opens the frame for another range

    recorder.settings.range = {0, 0, 320, 240};
    // Keeps the camera busy opening, so that there is time to look at the panel in this phase.
    camera.SetFault(PatternCamera::Slow);
    // Posts itself again until the camera is on, and thus runs while the start command is still
    // waiting for it.
    std::function<void()> look = [&] {
        if (!PatternCamera::IsOn()) return dialog.Post(look);
        EXPECT_TRUE(isLocked());
        EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_PREPARING))) << StateInPanel();
        // Closing the panel here must end the recording and the program. Without the fault being
        // taken away next, the camera would go on being slow.
        FindPanel()->Send(WM_CLOSE);
        camera.SetFault(nullptr);
    };
    dialog.Post(look);
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();
    // Just the refusal of the range of 5 × 5 is left. Neither the later starts nor the closing of
    // the panel brought a message.
    EXPECT_EQ(recorder.messages, LoadText(IDS_AREA_TOO_SMALL) + "\n");
}

// The microphone would be recorded although the panel says the opposite.
TEST(RecorderMainDialog, ThePanelIsLockedDuringAQuestionBeforeTheRecording)
{
    TalkingRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.noFinalProcessing = true;
    recorder.settings.caption.showImage = true; // but there is none
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    int questions = 0;
    // Called before the box opens, so the check is posted and runs inside its message loop. Cancel
    // there closes the box, and the recording goes on without the image.
    recorder.duringMessage = [&] {
        dialog.Post([&] {
            ++questions;
            EXPECT_FALSE(IsWindowEnabled(*FindPanel()));
            SendMessageW(GetActiveWindow(), WM_COMMAND, IDCANCEL, 0);
        });
    };
    dialog.Send(WM_COMMAND, ID_START_STOP);
    // The count proves that the posted check has run at all. Without it, a question that didn't
    // come would pass unnoticed.
    EXPECT_EQ(questions, 1);
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();
}

// A laptop in a dock has two, and its own one shows the inside of the lid.
TEST(RecorderMainDialog, AsksOnceWhichOfSeveralWebcamsToUse)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.recordWebcam = recorder.settings.noFinalProcessing = true;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {0, 0, 320, 240};
    const PatternCamera first;
    // Entered under the same class as the first camera, with another name. The chooser thus has
    // two rows to tell apart.
    const PatternDevice second(PatternCamera::ClassText, PatternCamera::Category, L"Second camera");
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // The dialog to which the lambda below posts itself. It has to point to the one that records,
    // and is changed further down.
    CWnd* recording = &dialog;
    const int usualQuality = recorder.settings.webcamQuality;
    int questions = 0, answer = IDCANCEL;
    // Posts itself again until the active window has a list of cameras. It selects the second one
    // and sends the answer that is set at that time, first Cancel and later OK.
    std::function<void()> choose = [&] {
        CWnd* const chooser = CWnd::FromHandle(GetActiveWindow());
        if (!chooser || !chooser->Item(IDC_CAMERA_LIST)) return recording->Post(choose);
        ++questions;
        auto& list = dynamic_cast<SkinListCtrl&>(*CWnd::FromHandle(chooser->Item(IDC_CAMERA_LIST)));
        SelectListRow(FindRowByColumns(list, {1}, {"Second camera"}), list);
        chooser->Send(WM_COMMAND, answer);
    };
    dialog.Post(choose);
    dialog.Send(WM_COMMAND, ID_START_STOP);
    // Cancel must not start a recording with a camera that nobody has chosen.
    ASSERT_EQ(questions, 1);
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();

    answer = IDOK;
    dialog.Post(choose);
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    EXPECT_EQ(recorder.StoredSettings().webcamName, "Second camera");
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();

    // Another dialog with the same settings, as at the next start of the program. The choice isn't
    // posted here, so nobody would answer a question; the name stored before must be enough. The
    // count stays at 2.
    RecorderMainDialog next(recorder);
    ASSERT_TRUE(next.Create());
    next.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    next.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !next.Exists(); })) << StateInPanel();
    EXPECT_EQ(questions, 2);

    recorder.settings.captureMode = CaptureWebcam;
    // Without a size, the camera has to be chosen again, although its name is known. This is the
    // third question, and the first for a recording of the webcam alone.
    recorder.settings.webcamWidth = 0; // not chosen yet
    recorder.settings.webcamQuality = usualQuality;
    RecorderMainDialog alone(recorder);
    ASSERT_TRUE(alone.Create());
    EXPECT_EQ(FindPanel()->ItemText(IDC_PANEL_RATE), "25");
    recording = &alone;
    alone.Post(choose);
    alone.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    // The rate was 25 before the camera was chosen. The panel must follow the choice when the
    // recording starts.
    EXPECT_EQ(FindPanel()->ItemText(IDC_PANEL_RATE), "15") << "The webcam's quality determines it.";
    alone.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !alone.Exists(); })) << StateInPanel();
    EXPECT_EQ(recorder.messages, "");
}

// After a crash, the user begins again at once, while the earlier recording is still being recovered.
TEST(RecorderMainDialog, TellsAfterANewRecordingWhereTheOldOneIs)
{
    QuietRecorder recorder;
    recorder.settings.recordSound = false;
    recorder.settings.captureMode = CaptureRange;
    recorder.settings.range = {0, 0, 320, 240};
    recorder.settings.noFinalProcessing = true;
    const TestFolder earlier;
    NoteUsedFolder(recorder.folder.path, earlier.path);
    const CString pictures = earlier.path + "\\2024-05-06_070809.part.mkv";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(pictures));
    // Keeps the recovery from finishing until the new recording runs.
    HeldFolder disk(earlier.path);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_START_STOP);
    ASSERT_TRUE(WaitUntil([] { return StateInPanel().starts_with(LoadText(IDS_RECORDING)); }));
    disk.Release();
    // The unfinished file is gone as soon as it was recovered, so the recovery falls within the
    // new recording. Its message is expected with the full path, once, and nothing else beside it.
    ASSERT_TRUE(WaitUntil([&] { return !FileExists(pictures); }));
    dialog.Send(WM_COMMAND, ID_START_STOP);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); })) << StateInPanel();
    EXPECT_EQ(recorder.messages,
              LoadText(IDS_RECORDING_RECOVERED) + "\n" + earlier.path + "\\2024-05-06_070809.mp4\n");
}

TEST(RecorderMainDialog, CopiesTheChosenWindowAndNotWhatCoversIt)
{
    QuietRecorder recorder;
    CWnd window, cover;
    const CRect place(200, 100, 520, 340);
    window.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE | SS_WHITERECT, .rect = place});
    // Created later at the same place, so it lies above the white window and hides it on the
    // screen.
    cover.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE | SS_BLACKRECT, .rect = place});
    recorder.settings.captureMode = CaptureWindow;
    recorder.settings.targetWindow = WindowPart(window);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_COPY_SCREEN);
    // Another program can have the clipboard open for a moment, and then the call fails and is
    // repeated.
    ASSERT_TRUE(WaitUntil([] { return OpenClipboard(nullptr); }));
    // The handle in the clipboard belongs to the clipboard and can't be relied on after it is
    // closed, so the bitmap is copied first.
    const CBitmap copy(HBITMAP(CopyImage(GetClipboardData(CF_BITMAP), IMAGE_BITMAP, 0, 0, 0)));
    CloseClipboard();
    // The middle of the window of 320 × 240. White comes from the chosen window; a picture of the
    // screen would be black here.
    EXPECT_EQ(GetPixel(CBitmapDC(nullptr, copy), 160, 120), RGB(255, 255, 255));
    // The window is gone while the settings still name it. The copy must be refused with a
    // message.
    window.Destroy();
    dialog.Send(WM_COMMAND, ID_COPY_SCREEN);
    EXPECT_EQ(recorder.messages, LoadText(IDS_WINDOW_NOT_SHOWN) + "\n");
    dialog.Send(WM_COMMAND, ID_EXIT);
}

namespace {

// While it exists, programs can keep their windows out of captures, as under Windows.
struct CaptureProtection
{
    CaptureProtection()
    {
        ReplaceImports(nullptr, systemGet, &Get);
        ReplaceImports(nullptr, systemSet, &Set);
    }
    ~CaptureProtection()
    {
        ReplaceImports(nullptr, &Get, systemGet);
        ReplaceImports(nullptr, &Set, systemSet);
        affinities.clear();
    }
    // For a window that was not set before, the map adds an entry with 0, which is WDA_NONE.
    static BOOL WINAPI Get(HWND window, DWORD* affinity)
    {
        *affinity = affinities[window];
        return TRUE;
    }
    static BOOL WINAPI Set(HWND window, DWORD affinity)
    {
        affinities[window] = affinity;
        return TRUE;
    }
    // The value that Windows calls WDA_EXCLUDEFROMCAPTURE. Such a window is left out of captures,
    // while WDA_MONITOR leaves a black area.
    static constexpr DWORD Excluded = 0x11;

private:
    // Shared, because system calls come without an object. Two protections must therefore not
    // exist at the same time. The entries are removed at the end, since Windows can give the same
    // handle to a later window.
    static inline std::map<HWND, DWORD> affinities;
    // Both pointers are set before the body of the constructor runs, and so before the functions
    // are replaced. The destructor needs them to undo that.
    decltype(&GetWindowDisplayAffinity) systemGet = &GetWindowDisplayAffinity;
    decltype(&SetWindowDisplayAffinity) systemSet = &SetWindowDisplayAffinity;
};

// Records a window of this program.
struct RecordedWindow : testing::Test
{
    RecordedWindow()
    {
        recorder.settings.recordSound = false;
        recorder.settings.noFinalProcessing = true;
        recorder.settings.captureMode = CaptureWindow;
        window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 520, 340}});
        recorder.settings.targetWindow = WindowPart(window);
        // The dialog is created last, when the settings are complete. ASSERT_TRUE isn't possible
        // in a constructor, as it returns from the function with a value.
        EXPECT_TRUE(dialog.Create());
    }
    // Waits, because the panel follows the recording with some delay. It compares just the
    // beginning of the line, since notes can follow the state.
    bool Shows(int state) const
    {
        return WaitUntil([=] { return StateInPanel().starts_with(LoadText(state)); });
    }
    void StartOrStop() { dialog.Send(WM_COMMAND, ID_START_STOP); }

    QuietRecorder recorder;
    CWnd window;
    // Declared after the recorder that it refers to, so it is also destroyed before it.
    RecorderMainDialog dialog{recorder};
};

} // namespace

TEST_F(RecordedWindow, ThePanelTellsWhatTheRecordingShows)
{
    const OtherWindow other(CRect(900, 300, 1400, 700));
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << recorder.messages;
    // Lies exactly over the recorded window but belongs to the same program, so it doesn't count
    // as covering it.
    CWnd ownDialog;
    ownDialog.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 520, 340}});
    PumpMessages(600); // until the panel is updated
    EXPECT_TRUE(Shows(IDS_RECORDING));
    // The recorded window goes from 200 to 520 and from 100 to 340. The other one now covers its
    // lower right part, from 300 and 200 on, and that is enough for the warning.
    other.Move(CRect(300, 200, 700, 500));
    EXPECT_TRUE(Shows(IDS_WINDOW_COVERED)) << StateInPanel();
    window.Show(false);
    EXPECT_TRUE(Shows(IDS_WINDOW_HIDDEN)) << StateInPanel();
    // Both causes are taken away before the state is checked, as either would keep a warning in
    // the line.
    window.Show();
    other.Move(CRect(900, 300, 1400, 700));
    EXPECT_TRUE(Shows(IDS_RECORDING)) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

// The notes that don't fit are left out, and not the key.
TEST_F(RecordedWindow, ThePanelTellsTheStopKeyAndWhatWasSetForAnEarlierRecording)
{
    RecorderSettings& settings = recorder.settings;
    settings.recordCursor = false;
    // More notes than the line has room for. What must be there is the state, the key and the
    // first note, and the whole line has to be readable.
    settings.clickSound = settings.showTime = settings.caption.showText = true;
    settings.caption.text = "Draft";
    StartOrStop();
    const CString line = LoadText(IDS_RECORDING_WITHOUT_MICROPHONE) + "  ·  " +
                         LoadTextWith(IDS_PRESS_TO_STOP, "F8") + "  ·  no mouse pointer";
    EXPECT_TRUE(WaitUntil([&] { return StateInPanel().starts_with(line); })) << StateInPanel();
    EXPECT_TRUE(IsWholeStateSeen()) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

TEST_F(RecordedWindow, IsNotRecordedWhileItsProgramHidesIt)
{
    window.Show(false);
    StartOrStop();
    EXPECT_EQ(recorder.messages, LoadText(IDS_WINDOW_NOT_SHOWN) + "\n");
    EXPECT_TRUE(StateInPanel().starts_with(LoadText(IDS_READY))) << StateInPanel();
    dialog.Send(WM_COMMAND, ID_EXIT);
    // The refusal must come before a file is created.
    EXPECT_EQ(ListFilesInFolder(recorder.settings.outputFolder).size(), 0u);
}

// Its place in a picture of the screen would show what lies below it.
TEST_F(RecordedWindow, IsNotRecordedWhileItsProgramProtectsIt)
{
    const CaptureProtection protection;
    for (const DWORD affinity : {DWORD(WDA_MONITOR), CaptureProtection::Excluded}) {
        recorder.messages.clear();
        CaptureProtection::Set(window, affinity);
        StartOrStop();
        EXPECT_EQ(recorder.messages, LoadText(IDS_WINDOW_PROTECTED) + "\n");
        // The copy of the screen is refused as well, so the same message stands there twice by
        // now.
        dialog.Send(WM_COMMAND, ID_COPY_SCREEN);
        EXPECT_EQ(recorder.messages,
                  LoadText(IDS_WINDOW_PROTECTED) + "\n" + LoadText(IDS_WINDOW_PROTECTED) + "\n");
    }
    CaptureProtection::Set(window, WDA_NONE);
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << StateInPanel();
    // Protection that begins during the recording doesn't end it, but the panel has to tell.
    CaptureProtection::Set(window, CaptureProtection::Excluded);
    EXPECT_TRUE(Shows(IDS_WINDOW_PROTECTED)) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

// A presenter has put the panel away: it is hidden by the settings, or the user has minimised it.
TEST_F(RecordedWindow, ThePanelOnlyAppearsAsLongAsSomethingIsWrong)
{
    const CaptureProtection protection;
    recorder.settings.hideWhileRecording = true;
    const OtherWindow other(CRect(900, 300, 1400, 700));
    StartOrStop();
    CWnd& panel = *FindPanel();
    // Minimised counts as away too. Windows regards such a window as visible, so the visibility
    // alone doesn't tell.
    const auto isAway = [&] { return !IsWindowVisible(panel) || IsIconic(panel); };
    ASSERT_TRUE(WaitUntil(isAway)) << StateInPanel();
    for (const int way : {SW_HIDE, SW_MINIMIZE}) {
        SCOPED_TRACE(way);
        // The panel must come back to a place that can be seen, not just to where it was when it
        // was put away.
        panel.Move(panel.WindowRect().Moved(5000, 0)); // to a monitor that was unplugged
        ShowWindow(panel, way);
        window.Show(false);
        EXPECT_TRUE(WaitUntil([&] { return !isAway(); }));
        EXPECT_EQ(PartOnMonitors(panel.WindowRect()), panel.WindowRect());
        EXPECT_TRUE(Shows(IDS_WINDOW_HIDDEN)) << StateInPanel();
        window.Show();
        EXPECT_TRUE(WaitUntil(isAway));
        // After the fault, the panel goes away in the way the user had chosen: a minimised one is
        // in the taskbar again, a hidden one isn't.
        EXPECT_EQ(IsWindowVisible(panel) != FALSE, way == SW_MINIMIZE);
    }
    panel.Show(false);
    other.Move(CRect(300, 200, 700, 500));
    EXPECT_TRUE(Shows(IDS_WINDOW_COVERED));
    // Enough time for the panel to appear if it were going to. A window that is merely covered
    // changes the state line but doesn't bring the panel up.
    PumpMessages(2500);
    EXPECT_TRUE(isAway());
    other.Move(CRect(900, 300, 1400, 700));
    EXPECT_TRUE(Shows(IDS_RECORDING)) << StateInPanel();

    window.Show(false);
    EXPECT_TRUE(WaitUntil([&] { return !isAway(); }));
    // The same fault has brought the panel up, but now the user has asked for it too. It must
    // therefore stay when the fault is over.
    dialog.Send(WM_COMMAND, ID_CONTROL_PANEL); // The user wants it.
    window.Show();
    EXPECT_TRUE(Shows(IDS_RECORDING));
    EXPECT_FALSE(isAway());
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
    // The message has a value in place of the '%', so only the text before it is compared.
    const CString covered = LoadText(IDS_WINDOW_WAS_COVERED);
    EXPECT_NE(recorder.messages.find(covered.substr(0, covered.find('%'))), CString::npos)
        << recorder.messages;
}

TEST_F(RecordedWindow, ALastingFaultDoesntHideLaterOnes)
{
    TestMicrophone microphone;
    microphone.clicks = true;
    recorder.settings.recordSound = true;
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << recorder.messages;
    // This fault lasts until the end. The hidden window has to replace it in the line while that
    // is the case, and afterwards the lost microphone must be shown again.
    microphone.isLost = true;
    EXPECT_TRUE(Shows(IDS_SOUND_DEVICE_REMOVED)) << StateInPanel();
    window.Show(false);
    EXPECT_TRUE(Shows(IDS_WINDOW_HIDDEN)) << StateInPanel();
    window.Show();
    EXPECT_TRUE(Shows(IDS_SOUND_DEVICE_REMOVED)) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

// Otherwise, the user would explain the drawing for nothing.
TEST_F(RecordedWindow, AFaultIsShownWhileTheUserDraws)
{
    const CaptureProtection protection;
    TestMicrophone microphone;
    microphone.clicks = true;
    recorder.settings.recordSound = true;
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << recorder.messages;
    CWnd& panel = *FindPanel();
    // The panel is put where the drawing will be and then hidden. Elsewhere it would be seen even
    // if it came up below the drawing.
    panel.Move(CRect({250, 150}, panel.WindowRect().Size())); // over the window
    panel.Show(false);
    dialog.Send(WM_COMMAND, ID_DRAW);
    EXPECT_TRUE(Shows(IDS_DRAWING)) << StateInPanel();
    microphone.isLost = true;
    EXPECT_TRUE(Shows(IDS_SOUND_DEVICE_REMOVED)) << StateInPanel();
    // The point is 10 pixels inside the corner of the panel at 250, 150. The window on top there
    // must belong to the panel.
    EXPECT_EQ(GetAncestor(WindowFromPoint(CPoint(260, 160)), GA_ROOT), panel) << "It is below the drawing.";
    dialog.Send(WM_COMMAND, ID_PAUSE_CONTINUE);
    // The microphone is still lost, but during a pause the line says that it is paused.
    EXPECT_TRUE(Shows(IDS_PAUSED)) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

// Otherwise, its still picture could cover another monitor after one was unplugged.
TEST_F(RecordedWindow, TheDrawingEndsWhenTheMonitorsChange)
{
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << recorder.messages;
    dialog.Send(WM_COMMAND, ID_DRAW);
    EXPECT_TRUE(Shows(IDS_DRAWING)) << StateInPanel();
    // The parameter is the colour depth. The drawing has to end by this message alone, and the
    // recording goes on.
    dialog.Send(WM_DISPLAYCHANGE, 32);
    EXPECT_TRUE(Shows(IDS_RECORDING)) << StateInPanel();
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

TEST_F(RecordedWindow, HasTheKeyboardAgainAfterTheMenuOfTheTrayIcon)
{
    StartOrStop();
    EXPECT_TRUE(Shows(IDS_RECORDING)) << recorder.messages;
    const UINT trayIcon = WM_APP + 1;
    for (const bool exits : {false, true}) { // and the question is answered with No
        SCOPED_TRACE(exits);
        recorder.messages.clear();
        // The panel is in front at first, so the recorded window can't have the keyboard merely
        // because it kept it.
        SetForegroundWindow(*FindPanel());
        dialog.Post([=] { // The menu itself must get the keys.
            // In a menu without a selection, Up goes to the last entry, and Return chooses it;
            // that is the exit. Escape just closes the menu. Posted, so that the keys are pressed
            // when the menu is open and not before.
            for (const BYTE key : exits ? std::vector<BYTE>{VK_UP, VK_RETURN} : std::vector<BYTE>{VK_ESCAPE})
                for (const DWORD flags : {0, KEYEVENTF_KEYUP}) keybd_event(key, 0, flags, 0);
        });
        dialog.Send(trayIcon, 0, WM_RBUTTONUP);
        EXPECT_TRUE(WaitUntil([&] { return GetForegroundWindow() == window; }));
        // After the exit, one question was asked and answered with No. The recording therefore
        // still runs and is stopped below.
        EXPECT_EQ(recorder.messages, exits ? LoadText(IDS_STOP_AND_SAVE) + "\n" : "");
    }
    StartOrStop();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
}

TEST(RecorderMainDialog, TheEditorGetsNoEncryptedRecording)
{
    QuietRecorder recorder;
    const CString recording = recorder.settings.outputFolder + "\\secret.wqz";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(recording) && ProtectRecording(recording, "pw"));
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    dialog.Send(WM_COMMAND, ID_USE_IN_EDITOR);
    // The command has to end with the message, and the recorder stays open with its list.
    EXPECT_TRUE(dialog.Exists());
    EXPECT_EQ(recorder.messages, LoadText(IDS_RECORDING_IS_ENCRYPTED) + "\n");
    dialog.Send(WM_COMMAND, ID_EXIT);
}

static decltype(&waveInGetNumDevs) systemDevices;

static UINT WINAPI NoDevices()
{
    return 0;
}

TEST(RecorderMainDialog, AsksOnceAboutAMissingMicrophone)
{
    QuietRecorder recorder;
    recorder.settings.captureMode = CaptureRange;
    // Makes each start end in a refusal as long as it is set. The loop can thus look at the
    // question alone, without a recording to stop.
    recorder.settings.range = {0, 0, 5, 5}; // which can't be recorded
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    // Returns just the messages of this one start, since the earlier ones are cleared.
    const auto record = [&] {
        recorder.messages.clear();
        dialog.Send(WM_COMMAND, ID_START_STOP);
        return recorder.messages;
    };
    const CString refusal = LoadText(IDS_AREA_TOO_SMALL) + "\n", question = LoadText(IDS_SET_UP_SOUND) + "\n";
    systemDevices = &waveInGetNumDevs;
    // Without a device, the first start asks and the second doesn't, because the answer is stored.
    // A start with a microphone must forget that answer, so the second round has to bring the
    // question again.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(ReplaceImports(nullptr, systemDevices, &NoDevices));
        EXPECT_EQ(record(), question + refusal);
        EXPECT_EQ(record(), refusal);
        EXPECT_TRUE(recorder.StoredSettings().acceptsNoMicrophone);
        ReplaceImports(nullptr, &NoDevices, systemDevices);
        EXPECT_EQ(record(), refusal) << "with a microphone";
    }
    ASSERT_TRUE(ReplaceImports(nullptr, systemDevices, &NoDevices));
    recorder.settings.range = {0, 0, 320, 240};
    // The answer is set beforehand, so this start records without a question. The state line must
    // then name the missing microphone first and the stop key after it.
    recorder.settings.noFinalProcessing = recorder.settings.acceptsNoMicrophone = true;
    record();
    const CString state = LoadText(IDS_NO_MICROPHONE) + "  ·  Press ";
    EXPECT_TRUE(WaitUntil([&] { return StateInPanel().starts_with(state); })) << StateInPanel();
    // The second call of the same command stops the recording. The devices are given back only
    // after the dialog is gone.
    record();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.Exists(); }));
    ReplaceImports(nullptr, &NoDevices, systemDevices);
}
