/*
 * Runs the editor's main window inside the test process and checks its layout, keyboard use,
 * start, exit and task pages. Typically a test creates an OpenEditor, sometimes with settings to
 * start with, sends it keys, clicks or commands, and then reads the window, the project or the
 * collected messages. A modal dialog blocks the call that opens it, so WhenDialogOpens must be
 * given the reaction beforehand. Results that arrive later, such as minimising or the deletion of
 * a folder, are awaited with WaitUntil.
 */
#include <gtest/gtest.h>

#include <ranges>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"
#include "editor/app/resource.h"
#include "editor/app/webpages.h"
#include "editor/app/windowplace.h"
#include "editor/dialogs/rename/renamedialog.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/library/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/pagetable.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinewindow.h"
#include "framework/file.h"
#include "skin/skinhost.h"
#include "tests/editor/panels/editorwithclips.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

TEST(MainWindow, DividesItsArea)
{
    // The upper 48 pixels are left for the title band, and 6 pixels separate the panes. Of the
    // remaining 652 pixels, the timeline gets a third, 217, so it begins at 483. The upper panes
    // end 6 pixels above it, at 477, and the left one takes half of the width.
    const PaneLayout layout({0, 0, 1000, 700}, 48, 6);
    EXPECT_EQ(layout.timeline, CRect(0, 483, 1000, 700));
    EXPECT_EQ(layout.taskPane, CRect(0, 48, 500, 477));
    EXPECT_EQ(layout.playerBar, CRect(506, 48, 1000, 477));
}

TEST(MainWindow, FitsLargeAndSmallScreensAndCanBeMinimised)
{
    OpenEditor editor;
    EditorMainWindow& window = editor.Window();
    EXPECT_TRUE(IsZoomed(window));
    EXPECT_FALSE(GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TOPMOST);
    // Remembered because a minimised window has no useful client area. If the panes were arranged
    // for it, they would shrink to nothing.
    const CRect pane = window.TaskPane().RectInParent();
    Click(window.Item(ID_MINIMIZE));
    ASSERT_TRUE(WaitUntil([&] { return IsIconic(window); }));
    EXPECT_EQ(window.TaskPane().WindowRect().Size(), pane.Size());
    ShowWindow(window, SW_RESTORE);
    TakePicture(window, "editor-empty");

    // The window is maximised again at this point, so the same button now restores it.
    Click(window.Item(ID_MAXIMIZE));
    ASSERT_TRUE(WaitUntil([&] { return !IsZoomed(window); }));
    for (const CSize size : {CSize(1366, 728), CSize(900, 560)}) {
        window.Move(CRect({0, 0}, size));
        TakePicture(window, Format("editor-empty-%ld", size.cx).c_str());
        // The task pane takes half of the width at any size tested: 683 of 1366 and 450 of 900.
        EXPECT_EQ(window.TaskPane().RectInParent().right, size.cx / 2);
        EXPECT_EQ(LayoutFaults(window), "");
        EXPECT_EQ(LayoutFaults(window.TaskPane()), "");
    }
}

TEST(MainWindow, OpensWhereItWasClosed)
{
    const CRect place(60, 40, 1100, 700);
    CString settings;
    // Each round starts with the settings that the previous one saved. The first opens maximised
    // without any and is saved at its normal place. The second opens there and is saved maximised.
    // The third must open maximised and still know the normal place.
    for (const int opened : {SW_SHOWMAXIMIZED, SW_SHOWNORMAL, SW_SHOWMAXIMIZED}) {
        OpenEditor editor(settings);
        EditorMainWindow& window = editor.Window();
        EXPECT_EQ(IsZoomed(window) != FALSE, opened == SW_SHOWMAXIMIZED);
        // Shows the normal place behind a maximised window, so that it can be compared.
        ShowWindow(window, SW_RESTORE);
        // The first round has no saved place to compare with.
        EXPECT_TRUE(settings.empty() || window.WindowRect() == place);
        window.Move(place);
        if (opened == SW_SHOWNORMAL) ShowWindow(window, SW_MAXIMIZE);
        RememberPlace(window);
        settings = ReadWholeFile(Places().LogConfigPath()).value_or("");
    }
}

// As to another monitor.
TEST(MainWindow, CanBeDraggedWhileItIsMaximized)
{
    OpenEditor editor;
    EditorMainWindow& window = editor.Window();
    const CPoint title(window.WindowRect().Width() / 2 - 100, 20), target = title + CPoint(50, 200);
    // Written by the thread that moves the mouse and read by the test's thread.
    std::atomic<bool> isDropped = false;
    // While a window is dragged, Windows runs a loop of its own in the window's thread. The mouse
    // must therefore be moved by another thread, while this one handles messages in WaitUntil.
    const CThread hand([&](std::stop_token) {
        MoveMouse(GetDesktopWindow(), title);
        PressMouse();
        // A short first step, enough to count as a drag and not as a click.
        MoveMouse(GetDesktopWindow(), title + CPoint(10, 10));
        // GetGUIThreadInfo fails unless the structure contains its size.
        GUITHREADINFO thread{sizeof thread};
        // The mouse goes on only when Windows has really begun to move the window. Otherwise the
        // button could be released before the drag has started.
        WaitUntil([&] {
            GetGUIThreadInfo(GetWindowThreadProcessId(window, nullptr), &thread);
            return (thread.flags & GUI_INMOVESIZE) != 0;
        });
        MoveMouse(GetDesktopWindow(), target);
        ReleaseMouse();
        isDropped = true;
    });
    EXPECT_TRUE(WaitUntil([&] { return isDropped.load(); }));
    EXPECT_FALSE(IsZoomed(window));
    // The title band of the restored window, 48 pixels high before scaling. The mouse must still
    // be in it after the drop, or the window would have slipped away from the hand.
    const CRect caption(window.WindowRect().TopLeft(), CSize(window.WindowRect().Width(), window.Scale(48)));
    EXPECT_TRUE(caption.Contains(target));
    DoubleClick(window, target - caption.TopLeft());
    EXPECT_TRUE(IsZoomed(window));
}

// For example, by a power cut, or because Windows was restarted.
TEST(MainWindow, TellsWhereTheRecordingIsIfItWasEndedMeanwhile)
{
    // The settings say that a recorder is open, but none is running, as after a sudden end.
    OpenEditor editor("[Recorder]\r\nIsOpen=1\r\n");
    CString message;
    // TakeMessages also removes what it returns, so the text is kept in message for the next
    // check.
    EXPECT_TRUE(WaitUntil([&] { return !(message = editor.TakeMessages()).empty(); }));
    EXPECT_NE(message.find("\"Record screen\""), CString::npos) << message;
    EXPECT_FALSE(ReadProfileBool(Places().LogConfigPath(), "Recorder", "IsOpen")) << "It is told only once.";
}

// The window is enabled then, because a disabled one could not come back from the taskbar.
TEST(MainWindow, ShowsItsOpenDialogIfItIsClosedWhileMinimised)
{
    OpenEditor editor;
    EditorMainWindow& window = editor.Window();
    // Must be registered before DoModal, which returns only after the dialog has been closed.
    editor.WhenDialogOpens([&](CWnd& dialog) {
        ShowWindow(window, SW_MINIMIZE);
        EXPECT_TRUE(IsIconic(window) && IsWindowEnabled(window));
        // With a dialog open, closing must not ask about the exit. It brings the window back and
        // disables it again, so that the user sees the dialog first.
        window.Send(WM_CLOSE);
        EXPECT_EQ(editor.TakeMessages(), "");
        EXPECT_FALSE(IsIconic(window) || IsWindowEnabled(window));
        dialog.Send(WM_COMMAND, IDCANCEL);
    });
    RenameDialog(window, "Tour", 100).DoModal();
    // The same message without a dialog leads to the question, so the dialog was the only reason
    // for the difference.
    window.Send(WM_CLOSE);
    EXPECT_EQ(editor.TakeMessages(), "Are you sure you want to exit?");
}

// The recorder would record the picture and the sound.
TEST(MainWindow, NoPreviewPlaysOnWhileTheScreenIsRecorded)
{
    OpenEditor editor;
    const CString film = editor.folder.path + "\\a.mp4";
    // Long enough that the film can't reach its end during the test.
    ASSERT_TRUE(TestClip{.seconds = 20}.Write(film));
    ProjectPlayerWindow& player = editor.Window().ProjectPlayer();
    editor.Window().TaskPane().PreviewMedia(film);
    ASSERT_TRUE(WaitUntil([&] { return IsWindowVisible(player) == TRUE; }));
    ShowWindow(editor.Window(), SW_HIDE); // as for the recorder
    EXPECT_FALSE(IsWindowVisible(player));
    ShowWindow(editor.Window(), SW_SHOW);
}

TEST(MainWindow, UndoesAndRedoesByKey)
{
    OpenEditor editor;
    // A copy, because the project's own content changes with the next command.
    const ProjectContent before = editor.Project().Content();
    editor.Project().AddMarkerAtPosition();
    const ProjectContent after = editor.Project().Content();
    // If the marker changed nothing, the comparisons below would pass without any undo.
    ASSERT_NE(before, after);
    // Z without Ctrl must not undo anything.
    PressKey('Z');
    EXPECT_EQ(editor.Project().Content(), after);
    PressKey('Z', VK_CONTROL);
    EXPECT_EQ(editor.Project().Content(), before);
    PressKey('Y', VK_CONTROL);
    EXPECT_EQ(editor.Project().Content(), after);
}

// Finds the timeline among the direct children by its class. The window must have one, because
// nothing else ends the loop.
static TimelineWindow& TimelineOf(const CWnd& window)
{
    HWND child = GetWindow(window, GW_CHILD);
    while (!dynamic_cast<TimelineWindow*>(CWnd::FromHandle(child))) child = GetWindow(child, GW_HWNDNEXT);
    return static_cast<TimelineWindow&>(*CWnd::FromHandle(child));
}

TEST(MainWindow, CanBeUsedWithoutAMouse)
{
    OpenEditor editor;
    EditorMainWindow& window = editor.Window();
    const HWND timeline = TimelineOf(window);
    // A pane may give the keyboard to one of its controls, which counts as well.
    const auto isIn = [](HWND pane) { return GetFocus() == pane || IsChild(pane, GetFocus()); };
    SetFocus(window.TaskPane());
    // F6 goes from the task pane to the player, the timeline and back to the task pane. With
    // Shift, it goes the other way round.
    PressKey(VK_F6);
    EXPECT_TRUE(isIn(window.PlayerBar()));
    PressKey(VK_F6);
    EXPECT_EQ(GetFocus(), timeline);
    PressKey(VK_F6);
    EXPECT_TRUE(isIn(window.TaskPane()));
    PressKey(VK_F6, VK_SHIFT);
    EXPECT_EQ(GetFocus(), timeline);

    // Tab reaches the tool bar of the timeline, and the arrow keys all of its buttons.
    const auto focus = [] { return GetDlgCtrlID(GetFocus()); };
    PressKey(VK_TAB);
    EXPECT_EQ(focus(), IDC_TOOL_TRACKS);
    PressKey(VK_RIGHT);
    EXPECT_EQ(focus(), IDC_TOOL_CUT);
    // The first step leads back to the first button, and the second one wraps around to the last.
    for (int i = 0; i < 2; ++i) PressKey(VK_LEFT);
    EXPECT_EQ(focus(), IDC_TOOL_ZOOM_IN);
    PressKey(VK_RIGHT);
    PressKey(VK_RIGHT);
    // The number of steps is limited, so that an unreachable button makes the test fail instead of
    // running forever.
    for (int i = 0; i < 9 && focus() != IDC_TOOL_ADD_MARKER; ++i) PressKey(VK_RIGHT);
    PressKey(VK_SPACE);
    EXPECT_EQ(editor.Project().Content().markers.size(), 1u);
    // At the largest zoom, its button is disabled.
    for (int i = 0; i < 9 && focus() != IDC_TOOL_ZOOM_IN; ++i) PressKey(VK_LEFT);
    const HWND zoom = GetDlgItem(timeline, IDC_TOOL_ZOOM_IN);
    // Each press zooms in by one step until the button disables itself.
    for (int i = 0; i < 30 && IsWindowEnabled(zoom); ++i) PressKey(VK_SPACE);
    EXPECT_FALSE(IsWindowEnabled(zoom));
    // A disabled button can't receive keys. The keyboard must have moved on to the timeline, or
    // the user would be stuck.
    EXPECT_EQ(GetFocus(), timeline);
    PressKey(VK_TAB);
    EXPECT_EQ(focus(), IDC_TOOL_TRACKS);

    // Without clips, the player has no button for Tab. The keyboard must still work afterwards.
    for (const WORD shift : {0, VK_SHIFT}) {
        SetFocus(window.PlayerBar());
        PressKey(VK_TAB, shift);
        // No window would have the focus if Tab had lost it.
        EXPECT_TRUE(GetFocus());
    }

    // When the program becomes active again, the space bar starts the playback instead of pressing a button.
    SetFocus(window);
    EXPECT_FALSE(dynamic_cast<ToolButton*>(CWnd::FromHandle(GetFocus())));
}

TEST(MainWindow, FramesThePaneThatHasTheKeyboardUntilTheMouseIsUsed)
{
    OpenEditor editor;
    EditorMainWindow& window = editor.Window();
    const CWnd& timeline = TimelineOf(window);
    const CRect page = window.TaskPane().RectInParent(), player = window.PlayerBar().RectInParent(),
                rows = timeline.RectInParent();
    // Returns the names of the framed panes, joined together. An exact comparison therefore also
    // shows that no other pane is framed.
    const auto framed = [&] {
        // Paints what is still outstanding, so that GetPixel doesn't read an old frame.
        UpdateWindow(window);
        CString names;
        // The points lie just outside the panes, where the frame is drawn. The right edge of a
        // CRect is already the first pixel beyond it.
        for (const auto& [name, point] : {std::pair("page", CPoint(page.right, page.Center().y)),
                                          {"player", CPoint(player.left - 1, player.Center().y)},
                                          {"timeline", CPoint(rows.Center().x, rows.top - 1)}})
            if (GetPixel(CClientDC(window), point.x, point.y) == SkinHost::Get().Look().accentColor)
                names += name;
        return names;
    };
    SetFocus(window.TaskPane());
    // Focus that wasn't moved by a key gets no frame.
    EXPECT_EQ(framed(), "");
    for (const char* name : {"player", "timeline", "page"}) {
        PressKey(VK_F6);
        EXPECT_EQ(framed(), name);
    }
    TakePicture(window, "editor-focus");
    Click(window.Canvas());
    EXPECT_EQ(framed(), "");
}

TEST(MainWindow, AsksBeforeItClosesAndDeletesAnEmptyProject)
{
    OpenEditor editor;
    // The saved project must survive the exit, while the new one, which stays empty, must not.
    editor.Command(ID_SAVE_PROJECT);
    const CString saved = editor.Project().Files().Name();
    editor.Command(ID_NEW_PROJECT);
    EXPECT_TRUE(IsFolder(editor.Project().Files().Folder()));
    editor.TakeMessages();

    // Escape and Enter must not close the main window, as they would close a dialog.
    PressKey(VK_ESCAPE);
    PressKey(VK_RETURN);
    EXPECT_EQ(editor.TakeMessages(), "");
    // No answer has been prepared, so the window must stay open after the question.
    editor.Window().Send(WM_SYSCOMMAND, SC_CLOSE);
    EXPECT_EQ(editor.TakeMessages(), "Are you sure you want to exit?");
    ASSERT_TRUE(editor.Window().Exists());

    editor.answers = {IDYES};
    editor.Command(ID_EXIT);
    EXPECT_FALSE(editor.Window().Exists());
    // Another thread deletes the folder.
    EXPECT_TRUE(WaitUntil([&] { return ListSubfolders(Places().ProjectsFolder()) == CStringArray{saved}; }));
}

TEST(MainWindow, OpensOnlyWebAddressesOrTheGuide)
{
    // The support address contains a placeholder, which is replaced by the value of LangSel, here
    // 3. HomeUrl is a local path and not a web address, so its command must open the guide
    // instead.
    OpenEditor editor("LangSel=3\r\nSupportUrl=https://example.org/{LangSel}/help\r\nHomeUrl=C:\\evil.exe");
    // Gives the start a chance to open a page, which it must not do with these settings.
    PumpMessages();
    EXPECT_EQ(editor.browsed, CStringArray());
    for (const int command : {ID_SUPPORT, ID_WEB_HOME, ID_HELP_FILE}) editor.Command(command);
    EXPECT_TRUE(IsWindowEnabled(editor.Window().Item(ID_SUPPORT)));
    EXPECT_FALSE(IsWindowEnabled(editor.Window().Item(ID_UPDATE_CHECK))) << "it has no address";
    const CString guide = Places().programFolder + "\\StartingGuide.html";
    EXPECT_EQ(editor.browsed, (CStringArray{"https://example.org/3/help", guide, guide}));
    // Each piece after the first begins with the file name of a picture. For one that starts with
    // a.png", the text up to the quotation mark is a.png.
    const CStringArray pictures = SplitString(ReadWholeFile(guide).value_or(""), "<img src=\"");
    ASSERT_GT(pictures.size(), 1u);
    for (const CString& text : pictures | std::views::drop(1)) {
        const CString name = text.substr(0, text.find('"'));
        // These are the first bytes of a PNG file. A missing file is read as an empty text and
        // fails too.
        EXPECT_TRUE(ReadWholeFile(Places().programFolder + "\\" + name).value_or("").starts_with("\x89PNG"))
            << name;
    }
}

TEST(MainWindow, ShowsTheFirstStartNoteUntilItIsDisabled)
{
    OpenEditor editor("ShowThank_Install=1\r\nThUrl=https://example.org/guide");
    // The note appears by itself after the start, so the reaction must be registered before
    // WaitUntil handles any messages.
    editor.WhenDialogOpens([](CWnd& note) {
        TakePicture(note, "editor-first-start");
        Click(note.Item(IDC_MESSAGE_NO_TIPS));
        Click(note.Item(IDC_MESSAGE_FIRST));
    });
    ASSERT_TRUE(WaitUntil([&] { return !editor.browsed.empty(); }));
    EXPECT_EQ(editor.browsed, CStringArray{"https://example.org/guide"});
    // The choice is written to the settings, so the next start won't show the note.
    EXPECT_EQ(ReadProfileString(Places().LogConfigPath(), "LogConfig", "ShowThank_Install"), "0");
}

TEST(MainWindow, UsesTheColoursOfTheSettings)
{
    // With a positive value, the panels take the first colour too. With a negative one, they keep
    // that of the standard look, but the title band is coloured in both cases.
    for (const int ppe : {1, -1}) {
        OpenEditor editor(Format("ppe=%d\r\nTooFR=10\r\nTooFG=20\r\nTooFB=30\r\nTooTR=300", ppe));
        // Only the low byte of a colour value counts, so 300 becomes 300 - 256 = 44. Green and
        // blue of the second colour aren't set and are 0.
        const COLORREF from = RGB(10, 20, 30), to = RGB(44, 0, 0);
        EXPECT_EQ(editor.TitleBand().top, from);
        EXPECT_EQ(editor.TitleBand().bottom, to);
        EXPECT_EQ(editor.Look().panelColor, ppe > 0 ? from : SkinLook().panelColor);

        // Tracks without clips, so that nothing covers the colour of the row that is measured
        // below.
        editor.Project().Change([](ProjectContent& content) {
            content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Audio});
        });
        PumpMessages();
        const TimelineWindow& timelineWindow = TimelineOf(editor.Window());
        const CClientDC timeline(timelineWindow);
        const CRect row = timelineWindow.Layout().Row(1);
        EXPECT_EQ(GetPixel(timeline, row.right - 20, row.Center().y), to);
        EXPECT_EQ(GetPixel(timeline, 2, row.bottom - 3), from); // the track's header
        TakePicture(editor.Window(), Format("editor-own-colours%d", ppe).c_str());
    }
}

TEST(TaskPane, ShowsEveryPageThatExists)
{
    OpenEditor editor;
    TaskPaneHost& pane = editor.Window().TaskPane();
    // Goes beyond the existing pages at both ends. For a number without a page, the pane must keep
    // showing the one from before.
    for (int number = 11; number >= -1; --number) {
        const PageNumber before = pane.ShownPage(), page = PageNumber(number);
        const PageNumber expected = FindPage(page) ? page : before;
        editor.Project().NotifyViews(UWM_SHOW_TASK_PAGE, 0, number);
        EXPECT_EQ(pane.ShownPage(), expected) << number;
        EXPECT_EQ(pane.CurrentTaskPage(), expected) << number;
        EXPECT_EQ(LayoutFaults(pane), "") << number; // two visible pages would overlap
        // Pages with a number above 6 share the last button. Page 9, for example, would have
        // button 6 chosen.
        const auto* const button = static_cast<ToolButton*>(
            CWnd::FromHandle(pane.Item(IDC_PAGE_BUTTON + std::min(int(expected), 6))));
        EXPECT_TRUE(button->IsChosen() && IsWindowEnabled(*button) && !button->GetText().empty()) << number;
    }
    editor.Project().NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(TrackType::Text));
    // The page for a type of track can be shown while CurrentTaskPage still answers Clipbox. The
    // two can differ, so they are checked separately.
    EXPECT_EQ(pane.ShownPage(), FindPage(PageNumber::Captions) ? PageNumber::Captions : PageNumber::Clipbox);
    EXPECT_EQ(pane.CurrentTaskPage(), PageNumber::Clipbox);
    pane.Send(WM_COMMAND, ID_PAGE_CURSORS);
    EXPECT_EQ(pane.CurrentTaskPage(), PageNumber::CursorEffects);
}

// Adds nothing to its base and only gives these tests a name of their own.
struct PageCommands : EditorWithClips
{
};

TEST_F(PageCommands, TheWizardLeavesThePlayHeadWhereItWas)
{
    Project().SetPlayPosition(2520);
    WhenDialogOpens([](CWnd& wizard) { wizard.Send(WM_COMMAND, IDCANCEL); });
    Command(ID_PRODUCE_AND_SHARE);
    EXPECT_EQ(Project().PlayPosition(), 2520);
}

TEST_F(PageCommands, ShowTheirPageAndRunThere)
{
    Project().SetPlayPosition(2520);
    Command(ID_ADD_MARKER);
    // Moves the play head away from the marker, so that the jump back to 2520 can be seen.
    Project().SetPlayPosition(0);
    Command(ID_GO_TO_MARKER);
    EXPECT_EQ(Project().PlayPosition(), 2520);
    // The split works on the selected track.
    Project().SelectTrack(0);
    Command(ID_SPLIT_BY_MARKERS);
    // The only marker cuts one clip in two, which makes three items on the track.
    EXPECT_EQ(FirstTrack().ItemCount(), 3);
    Command(ID_REMOVE_ALL_MARKERS);
    EXPECT_TRUE(Project().Content().markers.empty());

    // The zoom asks for its values in a dialog. Accepting them unchanged is enough to add the
    // effect.
    WhenDialogOpens([](CWnd& dialog) { dialog.Send(WM_COMMAND, IDOK); });
    Command(ID_ADD_ZOOM);
    EXPECT_EQ(FirstTrack().effectSet.entries.size(), 1u);
    EXPECT_EQ(Window().TaskPane().ShownPage(), PageNumber::Effects);
    Command(ID_REMOVE_ZOOM);
    EXPECT_TRUE(FirstTrack().effectSet.entries.empty());
    Command(ID_NEW_LIBRARY_FOLDER);
    EXPECT_EQ(Window().TaskPane().ShownPage(), PageNumber::MediaLibrary);
    // A command that could not run on its page would have left a message.
    EXPECT_EQ(TakeMessages(), "");
}
