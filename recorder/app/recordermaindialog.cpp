#include "recorder/app/recordermaindialog.h"

#include "audio/waveinput.h"
#include "common/drawing/bitmap.h"
#include "common/drawing/capture.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"
#include "framework/filedraft.h"
#include "framework/resources.h"
#include "framework/userwork.h"
#include "media/engine/libraries.h"
#include "recfile/writing/soundpart.h"
#include "recorder/app/afterrecording.h"
#include "recorder/app/beforerecording.h"
#include "recorder/app/tooltable.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/resource.h"
#include "recorder/settings/screenarea.h"
#include "recorder/settings/usedfolders.h"
#include "recorder/settings/webcamchoice.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/sound/dubtakes.h"
#include "skin/controls/skinmenu.h"
#include "skin/windows/askwithcancel.h"
#include "skin/windows/skinmessagebox.h"

namespace {

constexpr UINT WM_TRAY_ICON = WM_APP + 1;
constexpr UINT_PTR FollowTimer = 1, HintTimer = 2, ContinueTimer = 3;
constexpr UINT FollowPeriod = 250;
constexpr UINT HintTime = 3000, TimeToRepaint = 300;

// Returns the unfinished films of an earlier run. `now` is the name of a recording that starts now.
CStringArray ListFilmsBefore(const CString& now, const CString& folder)
{
    CStringArray films = ListUnfinishedFilms(folder);
    std::erase_if(films, [&](const CString& film) { return GetFileNameOfPath(film) >= now; });
    return films;
}

} // namespace

RecorderMainDialog::RecorderMainDialog(RecorderApp& app)
    : app(app), settings(app.settings), controller(settings, panel, [this] { Post([this] { Follow(); }); })
{
    for (const Tool& tool : Tools()) OnCommandRange(tool.command, tool.command, &RecorderMainDialog::Perform);
    OnCommandRange(ID_START_STOP, ID_RECORDINGS, &RecorderMainDialog::Perform);
    OnMessage(WM_HOTKEY, &RecorderMainDialog::OnHotKey);
    OnMessage(WM_TRAY_ICON, &RecorderMainDialog::OnTrayIcon);
    OnMessage(RegisterWindowMessageW(L"TaskbarCreated"), &RecorderMainDialog::OnTaskbarCreated);
    OnMessage(WM_DISPLAYCHANGE, &RecorderMainDialog::OnDisplayChange);
    OnMessage(WM_TIMER, &RecorderMainDialog::OnTimer);
    OnMessage(WM_ENDSESSION, &RecorderMainDialog::OnEndSession);
    app.onMessageWindow = [this](bool isOpen) {
        openMessages += isOpen ? 1 : -1;
        PauseForWindow(isOpen);
        if (!isOpen) hasAnswered = true;
        if (!isOpen && keyAfterHelp) PostMessageW(*this, WM_HOTKEY, std::exchange(keyAfterHelp, 0), 0);
    };
}

bool RecorderMainDialog::OnInitDialog()
{
    RecordingsDialog::OnInitDialog();
    if (!panel.Create()) EndDialog(IDCANCEL);
    tray.Show(*this, WM_TRAY_ICON);
    Follow();
    ShowPanel();
    SetTimer(*this, FollowTimer, FollowPeriod, nullptr);
    ListSoundInputs();
    LookAfterLastRun();
    return false;
}

// A driver may not respond.
void RecorderMainDialog::ListSoundInputs()
{
    CThread([this, post = Poster()](std::stop_token) {
        post([this, inputs = WaveInput::ListInputDevices()] { stateLine.soundInputs = inputs; });
    }).Release();
}

// The same thread also prepares what would delay the first recording. The other folders come last, because
// they may be on a drive that doesn't respond.
void RecorderMainDialog::LookAfterLastRun()
{
    if (!settings.missingFolder.empty())
        app.news->Add(LoadTextWith(IDS_FOLDER_MISSING, settings.missingFolder) + "\n" +
                      LoadTextWith(IDS_FOLDER_USED_INSTEAD, settings.outputFolder));
    recovery =
        CThread([current = settings.outputFolder, settingsFolder = settings.programFolder,
                 iniPath = settings.iniPath, hasLooked = hasLooked, news = app.news](std::stop_token stop) {
            const auto recover = [&](const CString& folder, const CStringArray& films) {
                DeleteAbandonedDrafts(folder);
                news->Add(RecoverRecordings(folder, films, iniPath, stop));
            };
            const CString newTake = GetFileNameOfPath(NewDubTake({}));
            const CString now = ExampleRecordingName(OutputFormat::Wqz);
            DeleteUnfinishedWork(current);
            const CStringArray films = ListUnfinishedFilms(current);
            SetEvent(*hasLooked);
            NoteUsedFolder(settingsFolder, current);
            InitFFmpegLibraries();
            recover(current, films);
            DeleteAbandonedDrafts(TempFolderOr({}));
            for (const CString& folder : ListUsedFolders(settingsFolder))
                if (folder != current && !stop.stop_requested())
                    recover(folder, ListFilmsBefore(now, folder));
            for (const CString& take : RecoverDubTakes(VoiceFolder(settingsFolder), newTake))
                news->Add(LoadText(IDS_TAKE_RECOVERED) + "\n" + take);
        });
}

bool RecorderMainDialog::IsPossible(int command) const
{
    const RecorderState state = controller.State();
    if (command == ID_CONTROL_PANEL || (command == ID_EXIT && isWaitingForFolder)) return true;
    if (isBusy || openMessages > 0 || !IsWindowEnabled(panel) || !IsWindowEnabled(*this)) return false;
    switch (command) {
    case ID_START_STOP:
    case ID_EXIT:
        return state == RecorderState::Idle || IsUnderWay(state);
    case ID_PAUSE_CONTINUE:
        return IsUnderWay(state);
    case ID_DRAW:
        return IsUnderWay(state) && settings.captureMode != CaptureWebcam;
    case ID_SET_AREA:
    case ID_PARAMETER_SETTINGS:
    case ID_TEXT_AND_IMAGE:
    case ID_RECORDINGS:
    case ID_USE_IN_EDITOR:
    case ID_ADVANCED_EDITOR:
    case ID_COPY_SCREEN:
        return state == RecorderState::Idle;
    default:
        return FindTool(command) && state == RecorderState::Idle;
    }
}

void RecorderMainDialog::Perform(int command)
{
    const bool ends = command == ID_START_STOP || command == ID_EXIT;
    if (ends && controller.State() == RecorderState::Preparing) {
        commandWhenBegun = command;
        hasAnswered = false;
    }
    if (!IsPossible(command)) return;
    if (command == ID_CONTROL_PANEL) return isUsingTool ? ShowTool() : ShowPanel();
    isBusy = true;
    if (command != ID_EXIT && !WaitForFolder()) return;
    if (command == ID_START_STOP) StartOrStop();
    if (command == ID_PAUSE_CONTINUE) PauseOrContinue();
    if (command == ID_DRAW) OpenOrCloseDrawing();
    if (command == ID_SET_AREA) SetArea();
    if (command == ID_PARAMETER_SETTINGS) OpenSettings(SettingsSheet::BasicTab);
    if (command == ID_TEXT_AND_IMAGE) OpenSettings(SettingsSheet::TextImageTab);
    if (command == ID_RECORDINGS) ShowRecordings(settings.outputFolder);
    if (command == ID_USE_IN_EDITOR) UseInEditor();
    if (command == ID_ADVANCED_EDITOR) OpenEditor();
    if (command == ID_COPY_SCREEN) CopyScreen();
    if (command == ID_EXIT) Exit();
    if (FindTool(command)) UseTool(command);
    isBusy = false;
    ReturnKeyboard();
    Follow();
}

// Returns false if the user exits meanwhile.
bool RecorderMainDialog::WaitForFolder()
{
    const auto hasEnded = [this] { return hasLeft || WaitForSingleObject(*hasLooked, 0) == WAIT_OBJECT_0; };
    if (hasEnded()) return true;
    isWaitingForFolder = true;
    WaitWithMessages(hasEnded, INFINITE);
    isWaitingForFolder = false;
    return !hasLeft;
}

// For the user's commands only: it ends a running recording, and asks questions.
void RecorderMainDialog::StartOrStop()
{
    if (controller.State() != RecorderState::Idle) return controller.Stop();
    if (tray.MayBeTelling() && settings.captureMode != CaptureWebcam) {
        tray.Tell({}); // Otherwise, the notification would be in the recording.
        PauseWithMessages(TimeToRepaint);
    }
    // Questions must be above the panel. Above the list, they would let the user change the settings in the
    // panel, and the recording would not follow them any more.
    MakeWay();
    TakeRange();
    panel.TakeRate();
    if (LacksPartOfRange() || (settings.captureMode == CaptureWindow && !settings.targetWindow.Exists()))
        return SetArea();
    bool withSound = settings.recordSound;
    const auto openSettings = [this](SettingsSheet::Tab tab) { OpenSettings(tab); };
    if (!PrepareRecording(settings, panel, controller.WindowInFront(), openSettings, withSound)) return;
    controller.Start(withSound, hotKeys.Holds(StartStopKey));
    // Until then, the user can read in the panel how to stop.
    if (settings.hideWhileRecording && hotKeys.Holds(StartStopKey))
        SetTimer(*this, HintTimer, HintTime, nullptr);
}

// A part of it may be on a monitor that was unplugged, or beside a smaller one that has replaced it.
bool RecorderMainDialog::LacksPartOfRange() const
{
    const CRect range = settings.range.Normalized();
    return settings.captureMode == CaptureRange && (range.IsEmpty() || !(range == PartOnMonitors(range)));
}

// The frame of the range stays open while the user works with the panel, where another area may be chosen.
void RecorderMainDialog::TakeRange()
{
    settings.captureMode == CaptureRange ? selector.Confirm() : selector.Close();
}

void RecorderMainDialog::PauseOrContinue()
{
    if (std::exchange(isPausedForWindow, false)) return; // and stays paused
    controller.PauseOrContinue();
}

// Earlier versions of Windows would record the window.
void RecorderMainDialog::PauseForWindow(bool isOpen)
{
    if (isOpen) KillTimer(*this, ContinueTimer);
    if (!isOpen && isPausedForWindow) SetTimer(*this, ContinueTimer, TimeToRepaint, nullptr);
    if (!isOpen || controller.State() != RecorderState::Recording || settings.captureMode == CaptureWebcam ||
        ExcludeFromCapture(panel))
        return;
    controller.PauseOrContinue();
    isPausedForWindow = true;
}

void RecorderMainDialog::OpenOrCloseDrawing()
{
    drawing.IsOpen() ? drawing.Close() : drawing.Open(RecordingArea(settings));
    controller.IgnoreInput(drawing.IsOpen());
    if (IsWindowVisible(panel)) ShowAboveDrawing(panel);
}

void RecorderMainDialog::SetArea()
{
    selector.Close();
    if (settings.captureMode == CaptureRange) selector.Open({});
    if (settings.captureMode == CaptureWindow) OpenSettings(SettingsSheet::DestinationTab);
    if (settings.captureMode == CaptureWebcam && ChooseWebcam(settings, panel, true)) panel.ShowSettings();
}

void RecorderMainDialog::OpenSettings(SettingsSheet::Tab tab)
{
    TakeRange();
    panel.TakeRate();
    ShowPanel();
    if (SettingsSheet(settings, selector, tab, panel).DoModal() == IDOK) settings.RepairSettings();
    panel.ShowSettings();
    ListSoundInputs();
    if (IsWindowVisible(*this)) ReadFolder(settings.outputFolder);
}

void RecorderMainDialog::ShowPanel()
{
    hasKeyboard = false;
    faults.KeepPanelOpen();
    panel.Open();
}

// Until the tool ends, the panel could do nothing.
void RecorderMainDialog::ShowTool()
{
    if (IsIconic(*this)) ShowWindow(*this, SW_RESTORE);
    SetForegroundWindow(GetLastActivePopup(*this));
}

// Shows what the user must answer or close before the next recording. It may be covered, for example by the
// program that was recorded in full screen. Without it, the user would believe that the recording has begun.
void RecorderMainDialog::ShowObstacle()
{
    if (openMessages > 0) return ActivateSkinMessage();
    if (controller.State() == RecorderState::Previewing && ShowPreviewer()) return;
    isUsingTool ? ShowTool() : ShowPanel();
}

// Hides the panel, which would cover the dialogs of the tool.
void RecorderMainDialog::UseTool(int command)
{
    if (!CloseFiles()) return;
    const CString file = SelectedFile();
    const bool hasPanel = IsWindowVisible(panel);
    panel.Show(false);
    isUsingTool = true;
    const CString result = RunTool(*FindTool(command), {*this, settings, app.TempFolder(), file});
    isUsingTool = false;
    if (hasPanel) ShowWindow(panel, SW_SHOWNA);
    // The same file stays selected, because the next command may be meant for it. The result is only selected
    // if that file is gone, as after renaming it.
    ReadFolder(settings.outputFolder, {file, result});
}

void RecorderMainDialog::UseInEditor()
{
    if (!Fulfils(SelectedFile(), Tool::OpenFile)) return;
    const std::optional<CStringArray> files =
        AskWithCancel(LoadText(IDS_PREPARING), [file = SelectedFile()] { return FilesOfRecording(file); });
    if (!files) return;
    recording = FilesForEditor(*files);
    Leave(IDOK);
}

// If an editor is waiting, it appears when the recorder ends. A second editor would refuse to start.
void RecorderMainDialog::OpenEditor()
{
    const CString above = GetParentFolder(GetModuleFolder());
    for (const CString& editor : {above + "\\VtrlPro.exe", above + "\\VestrelPro\\VtrlPro.exe"})
        if (SharedBlock().Open() || (FileExists(editor) && LaunchProgram(editor))) break;
    Leave(IDCANCEL);
}

void RecorderMainDialog::CopyScreen()
{
    TakeRange();
    if (LacksPartOfRange()) return SetArea();
    const bool hasPanel = IsWindowVisible(panel);
    panel.Show(false);
    MakeWay();
    // If a window isn't seen, its place on the screen shows something else.
    const bool isWindow = settings.captureMode == CaptureWindow;
    int obstacle = isWindow ? BringToFront(settings.targetWindow) : 0;
    if (isWindow && !obstacle) PauseWithMessages(TimeToRepaint);
    if (!obstacle && !CopyBitmapToClipboard(CaptureScreenRect(RecordingArea(settings))))
        obstacle = IDS_SCREEN_NOT_COPIED;
    if (hasPanel) ShowWindow(panel, SW_SHOWNA);
    ShowRecordings(settings.outputFolder);
    if (obstacle) AfxMessageBox(obstacle);
}

void RecorderMainDialog::Exit()
{
    if (controller.State() == RecorderState::Idle) return Leave(IDCANCEL);
    asksToStop = true;
    const bool isAgreed = AfxMessageBox(IDS_STOP_AND_SAVE, MB_YESNO) == IDYES;
    asksToStop = false;
    if (!isAgreed) return;
    wantsPreview = false;
    controller.Stop();
}

// The news may have come during the recording. Windows only allows the editor to come to the front while this
// program has a window there.
void RecorderMainDialog::Leave(int result)
{
    app.TellNews();
    AllowSetForegroundWindow(ASFW_ANY);
    hasLeft = true;
    EndDialog(result);
}

// Updates everything that shows the state, and does what a new state requires.
void RecorderMainDialog::Follow()
{
    if (controller.State() != RecorderState::Preparing) ObeyEarlierCommand();
    const RecorderState state = controller.State();
    if (!IsUnderWay(state)) drawing.Close();
    for (const HotKey& key : hotKeys.Follow(*this, settings.hotKeys, state,
                                            settings.captureMode != CaptureWebcam, drawing.IsOpen()))
        refusedKeys += (refusedKeys.empty() ? "" : ", ") + key.Name();
    // During a recording, the message would be visible in it.
    if (state == RecorderState::Idle && !refusedKeys.empty())
        tray.Tell(LoadTextWith(IDS_KEYS_USED_ELSEWHERE, std::exchange(refusedKeys, {})));
    controller.LookAtScreen();
    faults.Follow(openMessages > 0);
    const CString line = stateLine.Text();
    panel.ShowState(state, line, controller.Milliseconds());
    tray.SetTip(title + "\n" + line);
    // While the panel is minimised, it is also enabled under a message or the help.
    if (isBusy || openMessages > 0 || !IsWindowEnabled(panel)) return;

    if (settings.captureMode != CaptureRange) selector.Close();
    isBusy = true;
    if (state == RecorderState::Idle && MayShowDialog(panel)) app.TellNews();
    if (state == RecorderState::Saving) {
        const std::optional<CString> result = controller.Finish(wantsPreview, app.TempFolder());
        recording = result.value_or("");
        if (result || !wantsPreview) return Leave(IDOK);
    }
    isBusy = false;
}

// If the recording didn't start, there is nothing to stop. If the user has agreed to it after the command,
// the answer counts.
void RecorderMainDialog::ObeyEarlierCommand()
{
    const int command = std::exchange(commandWhenBegun, 0);
    if (command && IsUnderWay(controller.State())) {
        if (hasAnswered) return;
        wantsPreview = command != ID_EXIT;
        controller.Stop();
    } else if (command == ID_EXIT) {
        Post([this] { Perform(ID_EXIT); });
    }
}

LRESULT RecorderMainDialog::OnTimer(WPARAM timer, LPARAM)
{
    if (timer == ContinueTimer) {
        KillTimer(*this, ContinueTimer);
        if (std::exchange(isPausedForWindow, false) && controller.State() == RecorderState::Paused)
            controller.PauseOrContinue();
    }
    if (timer == HintTimer) {
        KillTimer(*this, HintTimer);
        faults.HidePanelAfterwards();
    }
    Follow();
    return 0;
}

LRESULT RecorderMainDialog::OnHotKey(WPARAM id, LPARAM)
{
    if (app.CloseHelp()) { // It disables the panel until it is closed.
        keyAfterHelp = id;
        return 0;
    }
    const RecorderState state = controller.State();
    const bool isUnderWay = IsUnderWay(state);
    const int action = int(id) - 1;
    if (action == StartStopKey && asksToStop)
        AcceptSkinMessage();
    else if (action == StartStopKey && !isUnderWay && state != RecorderState::Preparing &&
             !IsPossible(ID_START_STOP))
        ShowObstacle();
    else if (action == StartStopKey)
        Perform(ID_START_STOP);
    if (action == PauseKey) Perform(ID_PAUSE_CONTINUE);
    if (action == DrawingKey || (action == HotKeySet::EscapeKey && drawing.IsOpen())) Perform(ID_DRAW);
    if (action == ToolboxKey) drawing.ShowOrHideToolbox();
    if (action == OneFrameKey && isUnderWay) controller.RecordOneFrame();
    if (action == MarkKey && isUnderWay) controller.AddMark();
    if (action == TrayIconKey) tray.IsShown() ? tray.Hide() : tray.Show(*this, WM_TRAY_ICON);
    return 0;
}

// The panel that is hidden during a recording must not appear by an accidental click.
LRESULT RecorderMainDialog::OnTrayIcon(WPARAM, LPARAM mouseMessage)
{
    if (mouseMessage == WM_LBUTTONUP && IsWindowVisible(panel))
        ShowPanel();
    else if (mouseMessage == WM_LBUTTONUP || mouseMessage == WM_RBUTTONUP)
        ShowTrayMenu();
    return 0;
}

void RecorderMainDialog::ShowTrayMenu()
{
    SkinMenu menu(IDR_TRAY_MENU);
    for (int command = ID_START_STOP; command <= ID_RECORDINGS; ++command)
        EnableMenuItem(menu, command, IsPossible(command) ? MF_ENABLED : MF_GRAYED);
    CPoint point;
    GetCursorPos(&point);
    SetForegroundWindow(*this); // otherwise, a click outside would not close the menu
    hasKeyboard = true;
    PauseForWindow(true);
    menu.Track(*this, point);
    PauseForWindow(false);
    Post([this] { ReturnKeyboard(); }); // after the chosen command
}

// The user goes on typing in the recorded program.
void RecorderMainDialog::ReturnKeyboard()
{
    if (!isBusy && std::exchange(hasKeyboard, false) && IsUnderWay(controller.State()) && !drawing.IsOpen())
        controller.ReturnKeyboard();
}

void RecorderMainDialog::OnTaskbarCreated()
{
    if (tray.IsShown()) tray.Show(*this, WM_TRAY_ICON);
}

// After a monitor was unplugged, the still picture of the drawing could cover another one.
void RecorderMainDialog::OnDisplayChange()
{
    if (drawing.IsOpen()) OpenOrCloseDrawing();
}

// Windows may end the process when this function returns, even if it is still working.
LRESULT RecorderMainDialog::OnEndSession(WPARAM isEnding, LPARAM)
{
    if (!isEnding) return Default();
    app.TellEditor(controller.FinishAtOnce());
    tray.Hide();
    ExitProcess(0);
}
