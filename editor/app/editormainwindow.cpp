#include "editor/app/editormainwindow.h"

#include <tuple>

#include "common/files/settings.h"
#include "editor/app/leftovers.h"
#include "editor/app/recentprojects.h"
#include "editor/app/resource.h"
#include "editor/app/webpages.h"
#include "editor/app/welcomepage.h"
#include "editor/app/windowplace.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/places.h"
#include "framework/app.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"
#include "skin/windows/skinmessagebox.h"

namespace {

constexpr int Splitter = 6;
constexpr int SizingBorder = 5;
constexpr int FocusLine = 2;
constexpr int LeastWidth = 900, LeastHeight = 560;
constexpr DWORD AskAgainMs = 300;
constexpr DWORD LongestLastSaving = 3000; // Windows regards a program as hung after five seconds.

CRect WorkAreaOf(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY), &monitor);
    return monitor.rcWork;
}

bool IsMouseButton(UINT message)
{
    return (message > WM_MOUSEMOVE && message < WM_MOUSEWHEEL) || message == WM_NCLBUTTONDOWN;
}

// The editor is hidden while the recorder is used, which would record the message.
void TellWhenVisible(const CWnd& window, const CString& text)
{
    if (IsWindowVisible(window)) return void(AfxMessageBox(text));
    CThread([&window, text, post = window.Poster()](std::stop_token) {
        Sleep(AskAgainMs);
        post([&window, text] { TellWhenVisible(window, text); });
    }).Release();
}

bool IsTextBox(HWND window)
{
    return SendMessageW(window, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
}

} // namespace

EditorMainWindow::EditorMainWindow(const DrawingLibraries& libraries, const Gradient& bandColors)
    : SkinDialog(IDD_EDITOR_MAIN), bandColors(bandColors), production(project, libraries, *this),
      timeline(project, libraries), projectPlayer(libraries), taskPane(project, libraries, projectPlayer),
      renderHost(project, libraries)
{
    noCaption = ownerless = true;
    commands.finishRecordings = [this] { taskPane.FinishWork(); };
    commands.addRecordings = [this](const CStringArray& clips) {
        taskPane.Clipbox().ReceiveRecordings(clips);
    };
    // After a crash or a log-off, the user must find the project, which may not have a name yet.
    project.onFirstChange = [this] { RememberProjectInBackground(project.Files().Path()); };
    OnMessage(WM_SIZE, &EditorMainWindow::LayoutPanes);
    OnMessage(WM_GETMINMAXINFO, &EditorMainWindow::OnMinMax);
    OnMessage(WM_ENABLE, &EditorMainWindow::OnEnable);
    OnMessage(WM_ACTIVATEAPP, &EditorMainWindow::OnActivateProgram);
    OnMessage(WM_SHOWWINDOW, &EditorMainWindow::OnShowWindow);
    OnMessage(WM_CLOSE, &EditorMainWindow::Exit);
    OnMessage(WM_QUERYENDSESSION, &EditorMainWindow::OnQueryEndSession);
    OnMessage(WM_ENDSESSION, &EditorMainWindow::OnEndSession);
    OnMessage(UWM_PROJECT_CHANGED, &EditorMainWindow::ShowProjectName);
    OnMessage(UWM_SAVE_REPORT, &EditorMainWindow::ShowProjectName);
    BindCommands();
}

bool EditorMainWindow::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetIcons();
    titleBar.Create();
    for (const int command : {ID_SUPPORT, ID_UPDATE_CHECK}) EnableWindow(Item(command), IsPossible(command));
    taskPane.Create(*this);
    playerBar.Create(*this);
    previewCanvas.Create(playerBar);
    timeline.Create(*this);
    projectPlayer.Create(*this);
    project.RegisterView(*this);
    NewProject();
    taskPane.Clipbox().LoadSamples();
    FitRestoredSize();
    ShowAtFormerPlace(*this);
    StayOnScreen();
    SetForegroundWindow(*this);
    onShown();
    Post([this] { Greet(); });
    if (!Places().missingProjectsFolder.empty()) Post([this] { TellOfMissingFolder(); });
    LookAfterLastRun();
    return false;
}

void EditorMainWindow::TellOfMissingFolder()
{
    TellWhenVisible(*this,
                    "The folder for your projects cannot be used: " + Places().missingProjectsFolder +
                        "\nIts disk or server may be away, or Windows may protect it. Until the editor "
                        "can use it again at a start, projects are saved in " +
                        Places().ProjectsFolder());
}

void EditorMainWindow::LookAfterLastRun()
{
    if (ReadProfileBool(Places().LogConfigPath(), "Recorder", "IsOpen")) {
        WriteProfileInt(Places().LogConfigPath(), "Recorder", "IsOpen", 0);
        Post([this] {
            TellWhenVisible(*this, "The editor was ended while the recorder was open. If you were recording, "
                                   "press \"Record screen\": an unfinished recording is completed then, and "
                                   "finished ones are under \"Recordings\" there.");
        });
    }
    CThread([this, now = NewOutputName(), post = Poster()](std::stop_token) {
        const CStringArray clips = CollectLeftovers(now);
        if (clips.empty()) return;
        post([this, clips] {
            commands.addRecordings(clips);
            commands.recovered = clips;
            CString text =
                "A recording that the editor could not finish was recovered and added to the Clipbox.";
            for (const CString& clip : clips) text += "\n" + clip;
            TellWhenVisible(*this, text);
        });
    }).Release();
}

void EditorMainWindow::SetIcons()
{
    for (const auto& [which, metric] : {std::pair(ICON_BIG, SM_CXICON), std::pair(ICON_SMALL, SM_CXSMICON)}) {
        const int size = GetSystemMetrics(metric);
        Send(WM_SETICON, which,
             LPARAM(LoadImageW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(IDI_PROGRAM), IMAGE_ICON, size,
                               size, LR_SHARED)));
    }
}

// The size in the template would be too small for the panes.
void EditorMainWindow::FitRestoredSize()
{
    const CRect screen = WorkAreaOf(*this);
    Move(screen.Shrunk(screen.Width() / 12, screen.Height() / 12));
}

void EditorMainWindow::Greet()
{
    RedrawWindow(*this, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    const bool firstStart = ReadProfileInt(Places().LogConfigPath(), "LogConfig", "ShowThank_Install") != 0;
    if (firstStart) ShowFirstStartNote();
    const WebPage page = firstStart ? WebPage::StartingGuide : WebPage::Learning;
    if (!WebAddress(page).empty()) OpenWebPage(page);
    if (WelcomePage::IsShownAtStartup()) ShowWelcome();
}

void EditorMainWindow::ShowFirstStartNote()
{
    SkinMessageBox note(*this);
    note.lines = {"If you are using this software for the first time, we strongly recommend that you read "
                  "the Starting Guide."};
    note.showNoTips = true;
    note.DoModal();
    if (note.noTips) WriteProfileInt(Places().LogConfigPath(), "LogConfig", "ShowThank_Install", 0);
}

PaneLayout EditorMainWindow::Layout() const
{
    // Around a restored window, leaves a border with which the user can resize it.
    return {ClientRect().Shrunk(IsZoomed(*this) ? 0 : Scale(SizingBorder)), Scale(TitleBar::Height),
            Scale(Splitter)};
}

LRESULT EditorMainWindow::OnMinMax(WPARAM, LPARAM limits)
{
    const LRESULT result = Default();
    const CRect screen = WorkAreaOf(*this);
    reinterpret_cast<MINMAXINFO*>(limits)->ptMinTrackSize = {
        std::min<int>(Scale(LeastWidth), screen.Width()), std::min<int>(Scale(LeastHeight), screen.Height())};
    return result;
}

void EditorMainWindow::LayoutPanes()
{
    if (!timeline.Exists()) return;
    if (IsIconic(*this)) return playerBar.Pause(); // a recorder would record the sound
    const PaneLayout layout = Layout();
    titleBar.Arrange(layout.band);
    taskPane.Move(layout.taskPane);
    playerBar.Place(layout.playerBar);
    timeline.Move(layout.timeline);
    Invalidate();
}

void EditorMainWindow::OnPaint(const CDC& dc)
{
    const PaneLayout layout = Layout();
    dc.FillSolidRect(ClientRect(), Shade(SkinHost::Get().Look().panelColor, -32)); // between the panes
    if (RectVisible(dc, &layout.band)) titleBar.Paint(dc, bandColors, project.Files().Name());
    if (!framedPane) return;
    const CRect pane = CWnd::FromHandle(framedPane)->RectInParent();
    for (int line = Scale(FocusLine); line > 0; --line)
        dc.FrameRect(pane.Shrunk(-line), SkinHost::Get().Look().accentColor);
}

LRESULT EditorMainWindow::OnNcHitTest(CPoint point)
{
    if (const LRESULT edge = SizingEdgeAt(point); edge != HTNOWHERE) return edge;
    ScreenToClient(*this, &point);
    return Layout().band.Contains(point) ? HTCAPTION : HTCLIENT;
}

void EditorMainWindow::ShowProjectName()
{
    const CString text = project.Files().Name() + " - " + Places().productName;
    if (text == GetText()) return;
    SetText(text);
    Invalidate();
}

ElementKind EditorMainWindow::EditedOverlays() const
{
    switch (taskPane.CurrentTaskPage()) {
    case PageNumber::Callouts:
        return ElementKind::Callout;
    case PageNumber::Captions:
        return ElementKind::Caption;
    case PageNumber::Effects:
        return ElementKind::EffectEntry;
    default:
        return ElementKind::Item;
    }
}

// Pauses the playback when a dialog opens, because the user could not stop it behind the dialog.
LRESULT EditorMainWindow::OnEnable(WPARAM enabled, LPARAM)
{
    enabled ? commands.LookForMissingFiles() : playerBar.Pause();
    return Default();
}

LRESULT EditorMainWindow::OnActivateProgram(WPARAM active, LPARAM)
{
    if (active) {
        commands.LookForMissingFiles();
        commands.LookForReplacedFilms();
        renderHost.Refresh(); // A callout's picture may have been edited.
    }
    return Default();
}

// Pauses the playback and closes its files while the recorder is used. The recorder must not record its
// sound, and its tools may change the files.
LRESULT EditorMainWindow::OnShowWindow(WPARAM shown, LPARAM)
{
    if (!shown) {
        const int64_t position = project.PlayPosition();
        renderHost.Stop();
        project.SetPlayPosition(position);
        renderHost.ReleaseSources();
        if (projectPlayer.Exists()) projectPlayer.CloseFile();
    } else { // The timeline has kept its messages for the user until now.
        Post([this] { timeline.Send(UWM_SAVE_REPORT); });
    }
    return Default();
}

// Returns the page, the preview and the timeline.
std::array<HWND, 3> EditorMainWindow::Panes() const
{
    return {taskPane, playerBar, timeline};
}

void EditorMainWindow::GoToNextPane(bool back)
{
    const auto panes = Panes();
    const size_t own = std::ranges::find(panes, PaneWithFocus()) - panes.begin(), count = panes.size();
    SetFocus(panes[own == count ? 0 : (own + (back ? count - 1 : 1)) % count]);
    Send(WM_CHANGEUISTATE, MAKEWPARAM(UIS_CLEAR, UISF_HIDEFOCUS)); // as Windows does after Tab
    usesKeyboard = true;
    FramePaneWithFocus();
}

HWND EditorMainWindow::PaneWithFocus() const
{
    const HWND focus = GetFocus();
    for (const HWND pane : Panes())
        if (pane == focus || IsChild(pane, focus)) return pane;
    return nullptr;
}

// Draws a frame around the pane that has the focus, as long as the user doesn't use the mouse.
void EditorMainWindow::FramePaneWithFocus()
{
    const HWND pane = usesKeyboard ? PaneWithFocus() : nullptr;
    if (std::exchange(framedPane, pane) != pane) Invalidate();
}

// Handles Undo, Redo and the player's keys if no control needs them.
bool EditorMainWindow::PreTranslateMessage(MSG& message)
{
    if (IsMouseButton(message.message)) usesKeyboard = false;
    FramePaneWithFocus();
    if (message.message == WM_KEYDOWN && message.wParam == VK_F6 && !GetCapture()) {
        GoToNextPane(GetKeyState(VK_SHIFT) < 0);
        return true;
    }
    // Windows would go on behind the pane.
    const bool isPane = message.hwnd == taskPane || message.hwnd == playerBar || message.hwnd == timeline;
    if (message.message == WM_KEYDOWN && message.wParam == VK_TAB && isPane) {
        const bool back = GetKeyState(VK_SHIFT) < 0;
        // Without clips, all buttons of the player are disabled. Without a focus, no further key would work.
        if (const HWND next = GetNextDlgTabItem(message.hwnd, nullptr, back))
            SetFocus(next);
        else
            GoToNextPane(back);
        return true;
    }
    if (message.message == WM_SYSKEYDOWN && message.wParam == VK_F10 && GetKeyState(VK_SHIFT) >= 0) {
        ShowMenu(ID_MAIN_MENU);
        return true;
    }
    if (message.message == WM_KEYDOWN && (message.wParam == 'Z' || message.wParam == 'Y') &&
        GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0 && !GetCapture() &&
        !IsTextBox(message.hwnd)) {
        OnEditCommand(message.wParam == 'Z' ? ID_UNDO : ID_REDO);
        return true;
    }
    return (message.hwnd == *this || message.hwnd == timeline) && playerBar.TakeKey(message);
}

void EditorMainWindow::Exit()
{
    // A minimised window is enabled even if a dialog is open over it. Restoring the window disables it again.
    if (IsIconic(*this)) ShowWindow(*this, SW_RESTORE);
    if (!IsWindowEnabled(*this)) return; // the taskbar also sends this while a dialog is open
    if (AfxMessageBox("Are you sure you want to exit?", MB_YESNO) != IDYES) return;
    if (!commands.MayLeaveProject()) return;
    ProjectCommands::RemoveEmptyProjectFolders();
    RememberPlace(*this);
    EndDialog(IDCANCEL);
}

// If the last changes can't be saved, Windows shows the reason, and the user decides whether to lose them.
LRESULT EditorMainWindow::OnQueryEndSession(WPARAM, LPARAM)
{
    if (project.FinishSavingWithin(LongestLastSaving)) return Default();
    ShutdownBlockReasonCreate(*this, L"The last changes of the project could not be saved.");
    return FALSE;
}

// Windows may end the process when this function returns.
LRESULT EditorMainWindow::OnEndSession(WPARAM isEnding, LPARAM)
{
    if (isEnding) {
        project.FollowMovedFolder(); // its notice can't arrive any more
        std::ignore = project.FinishSaving();
        RememberPlace(*this);
    }
    return Default();
}
