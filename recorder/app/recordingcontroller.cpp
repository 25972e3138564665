#include "recorder/app/recordingcontroller.h"

#include "common/drawing/capture.h"
#include "common/files/drives.h"
#include "common/files/paths.h"
#include "common/system/bringtotop.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recorder/app/afterrecording.h"
#include "recorder/tools/longwork.h"
#include "recorder/app/recorderapp.h"
#include "recorder/capture/camerasource.h"
#include "recorder/resource.h"
#include "recorder/settings/screenarea.h"
#include "recorder/settings/usedfolders.h"
#include "recorder/settings/webcamchoice.h"
#include "recorder/settings/wmvnotedialog.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr int SmallestSide = 16;
constexpr float MegabytesToBegin = 500;
constexpr COLORREF FrameColor = RGB(232, 62, 52);
constexpr DWORD GlanceAtArea = 700, TimeToRepaint = 150, TimeAtLogOff = 3000, TimeForCamera = 15000;
constexpr DWORD TimeForDesktop = 10000, TimeForHint = 1500;
constexpr double NoticeableSeconds = 2;
constexpr int64_t TimeForMicrophoneNote = 12000;
constexpr int LooksUntilReminder = 40; // of a pause; ten seconds of work

// If a dialog of the window is open, the window itself takes no keys.
void Activate(HWND window)
{
    const HWND dialog = GetLastActivePopup(window);
    SetForegroundWindow(IsShown(dialog) ? dialog : window);
}

// Returns the window that the user sees below the panel. One that is always on top, such as a chat, is only
// returned if there is no other one.
HWND FindOtherProgram(HWND panel)
{
    HWND found = nullptr;
    for (HWND window = panel; (window = GetWindow(window, GW_HWNDNEXT));) {
        if (AreOfOneProgram(window, panel) || !IsWorkWindow(window)) continue;
        if (!(GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TOPMOST)) return window;
        if (!found) found = window;
    }
    return found;
}

// Replaces the microphone in recordings whose only sound are the clicks.
class Silence : public SoundSource
{
public:
    explicit Silence(const RecorderSettings& settings)
        : sampleRate(settings.sampleRate), channels(settings.Channels())
    {
    }

    bool Open() override { return true; }
    Samples Read() override
    {
        Sleep(50);
        const int64_t before = std::exchange(frames, (SteadyMicroseconds() - start) * sampleRate / Second);
        // On some laptops, the clock goes on while the computer is asleep. Real devices deliver nothing then.
        const bool hasSlept = frames - before > SessionClock::LongestGap * sampleRate / Second;
        return Samples(hasSlept ? 0 : (frames - before) * channels);
    }
    bool IsLost() const override { return false; }
    Samples Close() override { return Read(); }

private:
    const int sampleRate, channels;
    const int64_t start = SteadyMicroseconds();
    int64_t frames = 0;
};

CString WithWebcamFilm(const CString& files, const CString& film)
{
    return files.empty() || film.empty() ? files : files + BetweenFiles + film;
}

} // namespace

CRect RecordingArea(const RecorderSettings& settings)
{
    CRect area = PrimaryScreenRect();
    if (settings.captureMode == CaptureRange) area = settings.range.Normalized();
    if (settings.captureMode == CaptureWindow) area = settings.targetWindow.Area();
    return area.Common(VirtualScreenRect());
}

int BringToFront(const WindowPart& window)
{
    if (!window.Exists()) return IDS_WINDOW_NOT_SHOWN;
    if (window.IsProtected()) return IDS_WINDOW_PROTECTED;
    const HWND main = window.MainWindow();
    if (IsIconic(main)) ShowWindowAsync(main, SW_RESTORE); // its program may not respond
    if (!window.IsOnScreen()) {
        SetForegroundWindow(main); // changes to its virtual desktop
        WaitWithMessages([&] { return window.IsOnScreen(); }, TimeForDesktop);
    }
    BringToTop(main);
    return window.IsOnScreen() ? 0 : IDS_WINDOW_NOT_SHOWN;
}

RecorderState RecordingController::State() const
{
    constexpr RecorderState States[] = {RecorderState::Preparing, RecorderState::Recording,
                                        RecorderState::Paused, RecorderState::Saving};
    if (!previewed.empty()) return RecorderState::Previewing;
    if (session) return States[session->GetState()];
    return isPreparing ? RecorderState::Preparing : RecorderState::Idle;
}

std::vector<RecordingFault> RecordingController::Faults() const
{
    std::vector<RecordingFault> faults;
    const auto add = [&](const CString& text, RecordingFault::Weight weight) {
        if (!text.empty()) faults.push_back({text, weight});
    };
    const auto addLostSound = [&](const auto& recording) {
        if (recording && recording->IsSilent())
            add(LoadText(recording->HasOpenedSound() ? IDS_SOUND_DEVICE_REMOVED : IDS_SOUND_DEVICE_UNUSABLE),
                RecordingFault::Urgent);
    };
    // Those who were already heard may have nothing to say for a while. That isn't worth a notification in
    // the recording.
    const auto addSilence = [&](const auto& recording) {
        if (recording && recording->IsMuted())
            add(LoadText(IDS_MICROPHONE_MUTED),
                recording->HasHeardSound() ? RecordingFault::Serious : RecordingFault::Urgent);
    };
    // The user may have agreed to it long ago, when no microphone was connected. Those who never have one
    // only want to see it for a moment.
    if (LacksMicrophone() && Milliseconds() < TimeForMicrophoneNote)
        add(LoadText(IDS_NO_MICROPHONE), RecordingFault::Serious);
    addLostSound(session);
    addLostSound(webcam);
    if (camera.IsAway() || (webcam && webcam->IsCameraAway()))
        add(DescribeCameraFault(WebcamCapture::Lost), RecordingFault::Urgent);
    const CString webcamFaults = WebcamFaults();
    add(webcamFaults.substr(0, webcamFaults.find('\n')), RecordingFault::Urgent);
    // The user may look at another window for a moment.
    if (session && session->SecondsAway() >= NoticeableSeconds)
        add(LoadText(settings.captureMode != CaptureWindow ? IDS_SCREEN_UNSEEN
                     : settings.targetWindow.IsProtected() ? IDS_WINDOW_PROTECTED
                                                           : IDS_WINDOW_HIDDEN),
            RecordingFault::Serious);
    if (hasMicrophone) addSilence(session);
    addSilence(webcam);
    if (isCovered && settings.captureMode == CaptureWindow)
        add(LoadText(IDS_WINDOW_COVERED), RecordingFault::Slight);
    else if (isCovered)
        add(LoadText(IDS_OTHER_MONITOR), RecordingFault::Serious);
    if (looksAtWork >= LooksUntilReminder) add(LoadText(IDS_PAUSED), RecordingFault::Urgent);
    return faults;
}

void RecordingController::LookAtScreen()
{
    if (const HWND active = GetForegroundWindow(); IsWorkWindow(active) && !AreOfOneProgram(active, panel))
        lastActive = active;
    // The key that has begun the pause may have been meant for another program.
    LASTINPUTINFO input{sizeof input};
    const bool isAtWork = GetLastInputInfo(&input) && std::exchange(lastInput, input.dwTime) != input.dwTime;
    looksAtWork = State() == RecorderState::Paused ? looksAtWork + isAtWork : 0;
    const int64_t now = Milliseconds();
    isCovered =
        State() == RecorderState::Recording && settings.recordVideo &&
        (settings.captureMode == CaptureWindow ? settings.targetWindow.IsCovered() : ShowsOtherMonitor());
    if (isCovered) coveredMilliseconds += now - lastLook;
    lastLook = now;
}

// If the cable of the recorded monitor comes loose, or a laptop is put into its dock, Windows may move
// another monitor to its place on the screen. Several monitors can show the same.
bool RecordingController::ShowsOtherMonitor() const
{
    if (settings.captureMode == CaptureWebcam || session->SecondsAway() > 0) return false;
    const auto haveCommon = [](const CStringArray& some, const CStringArray& others) {
        return std::ranges::find_first_of(some, others) != some.end();
    };
    const CRect area = RecordingArea(settings);
    const CStringArray now = ListMonitors(area, true);
    return !haveCommon(now, recordedMonitors) &&
           (haveCommon(now, otherMonitors) || haveCommon(ListMonitors(area, false), recordedMonitors));
}

// A webcam can take long to open. From the beginning on, the settings in the panel are those of the
// recording, so the panel is locked.
void RecordingController::Start(bool withSound, bool hasStopKey)
{
    isPreparing = true;
    changed();
    Prepare(withSound, hasStopKey);
    isPreparing = false;
    changed();
}

void RecordingController::Prepare(bool withSound, bool hasStopKey)
{
    const std::optional<CString> path = AskWithCancel(
        LoadText(IDS_PREPARING), [folder = settings.outputFolder, format = settings.FormatInUse(),
                                  settingsFolder = settings.programFolder] {
            CreateDirectoryW(WidePath(folder).c_str(), nullptr); // the user may have deleted it
            NoteUsedFolder(settingsFolder, folder);
            return NewRecordingPath(folder, format);
        });
    if (!path) return;
    settings.recordingPath = *path;
    RecorderSettings used = settings;
    used.outputFormat = settings.FormatInUse();
    used.recordSound = hasMicrophone = withSound;
    webcam.reset();
    coveredMilliseconds = lastLook = 0;
    hasUntoldFault = false;
    recordedMonitors = ListMonitors(RecordingArea(settings), true);
    otherMonitors = ListMonitors(RecordingArea(settings), false);
    settings.captureMode == CaptureWebcam ? StartWebcamAlone(used) : StartScreen(used, hasStopKey);
}

void RecordingController::StartScreen(const RecorderSettings& used, bool hasStopKey)
{
    std::optional<CRect> part = ShowRecordedPart();
    const auto clock = std::make_shared<SessionClock>(SteadyMicroseconds);
    if (part && settings.recordWebcam) {
        if (!StartWebcamBeside(used, clock)) return;
        part = ShowRecordedPart(); // Meanwhile, the user may have moved or closed the window.
    }
    if (!part) {
        GiveUpWebcam();
        return;
    }
    const CRect area = *part;
    const bool followsWindow = settings.captureMode == CaptureWindow;
    RecorderSettings withClicks = used;
    std::unique_ptr<SoundSource> sound;
    if (used.clickSound && !used.recordSound && InfoOf(used.outputFormat).hasSound) {
        withClicks.recordSound = true;
        sound = std::make_unique<Silence>(used);
    }
    MakeSession(withClicks,
                {followsWindow ? std::make_unique<ScreenSource>(settings.targetWindow)
                 : settings.captureMode == CaptureFullScreen ? std::make_unique<ScreenSource>()
                                                             : std::make_unique<ScreenSource>(area),
                 std::move(sound), clock});
    ShowArea(area);
    unseen.emplace();
    ClearTheView(area, hasStopKey);
    // What the user types now is meant for the recorded program.
    if (AreOfOneProgram(GetForegroundWindow(), panel)) ReturnKeyboard();
    session->Start();
}

std::optional<CRect> RecordingController::ShowRecordedPart() const
{
    const WindowPart& window = settings.targetWindow;
    const bool isWindow = settings.captureMode == CaptureWindow,
               wasSeen = !isWindow || (window.IsOnScreen() && !window.IsCovered());
    const int obstacle = isWindow ? BringToFront(window) : 0;
    if (obstacle) AfxMessageBox(obstacle);
    if (!obstacle && !wasSeen) PauseWithMessages(TimeToFadeIn);
    const CRect area = RecordingArea(settings);
    return !obstacle && IsRecordable(area) ? std::optional(area) : std::nullopt;
}

void RecordingController::ReturnKeyboard() const
{
    Activate(settings.captureMode == CaptureWindow ? settings.targetWindow.MainWindow() : WindowInFront());
}

HWND RecordingController::WindowInFront() const
{
    return IsWorkWindow(lastActive) ? lastActive : FindOtherProgram(panel);
}

// Returns false if the user wants to set up the webcam first, because it doesn't work.
bool RecordingController::StartWebcamBeside(const RecorderSettings& used,
                                            const std::shared_ptr<SessionClock>& clock)
{
    CaptureParams params = WebcamParamsOf(settings);
    params.webcamAudio = params.webcamAudio && used.recordSound;
    webcam.emplace().Record(params, 0, clock);
    WaitWithMessages([this] { return webcam->IsReady() || !webcam->IsRunning(); }, TimeForCamera);
    if (webcam->IsRunning() && webcam->Newest()) return true;
    return AfxMessageBox(GiveUpWebcam() + "\n" + LoadText(IDS_RECORD_WITHOUT_WEBCAM),
                         MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

CString RecordingController::GiveUpWebcam()
{
    if (!webcam) return {};
    webcam->RequestStop();
    WaitWithMessages([this] { return !webcam->IsRunning(); }, INFINITE);
    const CString faults = webcam->Faults();
    webcam.reset();
    return faults;
}

void RecordingController::StartWebcamAlone(RecorderSettings used)
{
    const CameraFormat format = CameraFormatOf(WebcamParamsOf(settings));
    camera.Start(settings.webcamNumber, format, settings.webcamName);
    WaitWithMessages([this] { return camera.GetState() != WebcamCapture::Opening; }, TimeForCamera);
    if (camera.GetState() != WebcamCapture::Running) {
        const CString fault = DescribeCameraFault(camera.GetState(), true);
        camera.Stop();
        AfxMessageBox(fault);
        return;
    }
    auto pictures = std::make_unique<CameraSource>(camera);
    if (!IsRecordable(pictures->Area())) return camera.Stop();
    used.frameRate = float(format.frameRate);
    used.recordVideo = true;
    used.recordCursor = used.showTime = false;
    used.iniPath.clear(); // the caption and logo are only for recordings of the screen
    MakeSession(used, {std::move(pictures)});
    session->Start();
}

void RecordingController::MakeSession(const RecorderSettings& used, SessionSources sources)
{
    job.emplace(StayAwake::Pictures); // at the end of the session, the recording is saved
    session = std::make_unique<RecordingSession>(used, std::move(sources));
    // If the recording ends by itself, a question for the user may be open. The devices don't wait for it.
    session->onChange = [this, started = session.get()] {
        if (started->GetState() == RecordingSession::Saving) {
            if (webcam) webcam->RequestStop();
            camera.Stop();
        }
        changed();
    };
    // Starts with a high value, because most of the data was already written while recording.
    const int from = RandomInRange(40, 90);
    saving = std::make_shared<JobProgress>();
    saving->percent = from;
    session->onProgress = [from, saving = saving](double part) {
        saving->percent = from + int((99 - from) * part);
        return true;
    };
    changed();
}

bool RecordingController::IsRecordable(const CRect& area) const
{
    const bool isSmall = std::min(area.Width(), area.Height()) < SmallestSide;
    const std::optional<int> obstacle =
        AskWithCancel(LoadText(IDS_PREPARING), [isSmall, folder = settings.outputFolder] {
            return isSmall             ? IDS_AREA_TOO_SMALL
                   : !IsFolder(folder) ? IDS_RECORDING_NOT_STARTED
                   : GetDiskFreeMB(folder).value_or(MegabytesToBegin) < MegabytesToBegin ? IDS_DISK_TOO_FULL
                                                                                         : 0;
        });
    if (obstacle.value_or(0))
        AfxMessageBox(LoadText(*obstacle) + (isSmall ? "" : "\n" + settings.outputFolder));
    return obstacle == 0; // and not after Cancel
}

// Only a selected range gets a frame, because a window could move under it.
void RecordingController::ShowArea(const CRect& area)
{
    const bool stays = settings.showAreaWhile && settings.captureMode == CaptureRange;
    if (stays || settings.showAreaBefore) frame.ShowAround(area, FrameColor);
    if (settings.showAreaBefore) PauseWithMessages(GlanceAtArea);
    if (!stays) frame.Destroy();
}

// Hides the panel if it would be recorded. Before that, it shows the key that ends the recording.
void RecordingController::ClearTheView(const CRect& area, bool hasStopKey)
{
    const bool standsInArea = !IsIconic(panel) && !panel.WindowRect().Common(area).IsEmpty();
    if (ExcludeFromCapture(panel) || !standsInArea || !hasStopKey) return;
    if (IsWindowVisible(panel) && !std::exchange(knowsStopKey, true)) PauseWithMessages(TimeForHint);
    panel.Show(false);
    PauseWithMessages(TimeToRepaint);
}

void RecordingController::BringPanelBack()
{
    frame.Destroy();
    unseen.reset();
    ExcludeFromCapture(panel, false);
    // Our hook has taken the key that ended the recording. Unlike a hot key of Windows, this doesn't allow
    // the program to come to the front, but sending input does.
    INPUT nothing{.type = INPUT_MOUSE};
    SendInput(1, &nothing, sizeof nothing);
    panel.Open();
}

void RecordingController::PauseOrContinue()
{
    session->GetState() == RecordingSession::Paused ? session->Continue() : session->Pause();
}

void RecordingController::RecordOneFrame()
{
    looksAtWork = 0; // The user knows that it is paused.
    session->RecordOneFrame();
}

std::optional<CString> RecordingController::Finish(bool preview, const CString& tempFolder)
{
    if (webcam) webcam->RequestStop();
    BringPanelBack();
    WaitWithProgress(panel, session->Finished(), LoadText(IDS_SAVING_RECORDING), saving);
    if (webcam) {
        saving->percent = -1; // It isn't known how long this takes.
        WaitWithProgress(panel, webcam->Finished(), LoadText(IDS_SAVING_RECORDING), saving);
        webcam->Stop(); // switches the camera off
    }
    job.reset();
    camera.Stop();
    RecordingResult result = ResultAfterCameraFaults();
    if (hasMicrophone) result.muteNote = session->MuteNote(!hasUntoldFault);
    if (webcam && result.muteNote.empty()) result.muteNote = webcam->MuteNote(!hasUntoldFault);
    (settings.captureMode == CaptureWindow ? result.secondsCovered : result.secondsOfOtherMonitor) =
        double(coveredMilliseconds) / 1000;
    const CStringArray files = CompleteRecording(panel, result, settings.FormatInUse());
    if (session->Result().ending == RecordingResult::Failed && session->Result().writeFault.empty() &&
        settings.FormatInUse() == OutputFormat::Wmv)
        WmvNoteDialog(panel, true).DoModal();
    if (files.empty()) {
        session.reset();
        return {};
    }
    CString film = webcam ? webcam->File() : "";
    CStringArray originals = session->Result().files;
    std::erase_if(originals, [&](const CString& file) { return std::ranges::count(files, file); });
    const auto settle = [&](const CString& kept) {
        const CString result = DropOriginals(kept, originals, settings.FormatInUse());
        const auto list = [film] { return FilesForEditor(FilesOfWebcamFilm(film)); };
        return WithWebcamFilm(result, result.empty() || film.empty() ? "" : AskWithMessages(list));
    };
    if (!preview || settings.noFinalProcessing) return settle(FilesForEditor(files));
    previewed = FilesForEditor(files);
    changed();
    SetWindowPos(panel, HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    return settle(ObeyPreviewer(panel, files, AskPreviewer(files, tempFolder), &film));
}

// Tells the user about camera faults. For the session, a lost camera is the same as a closed window.
RecordingResult RecordingController::ResultAfterCameraFaults() const
{
    RecordingResult result = session->Result();
    CString faults = WebcamFaults();
    if (settings.captureMode == CaptureWebcam && result.ending == RecordingResult::WindowClosed) {
        result.ending = RecordingResult::Stopped;
        faults = DescribeCameraFault(WebcamCapture::Lost);
    }
    if (!faults.empty()) AfxMessageBox(faults);
    return result;
}

// Asks no disk, because it may not respond.
CString RecordingController::WebcamFiles() const
{
    if (!webcam || webcam->File().empty()) return {};
    CStringArray files{webcam->File()};
    if (!webcam->IsRunning()) // otherwise, there may soon be more
        files.insert(files.end(), webcam->FurtherParts().begin(), webcam->FurtherParts().end());
    return FilesForEditor(files);
}

// If there isn't enough time, the recording is recovered at the next start. The webcam's file can be played
// without its last seconds. Asks no disk whether a file exists, because it may not respond.
CString RecordingController::FinishAtOnce()
{
    if (!session || !previewed.empty()) return WithWebcamFilm(previewed, WebcamFiles());
    session->Stop();
    if (webcam) webcam->RequestStop();
    const ULONGLONG start = GetTickCount64();
    const auto hasEnded = [&](HANDLE worker) {
        const ULONGLONG passed = std::min<ULONGLONG>(GetTickCount64() - start, TimeAtLogOff);
        return !worker || WaitForSingleObject(worker, DWORD(TimeAtLogOff - passed)) == WAIT_OBJECT_0;
    };
    const bool isSaved = hasEnded(session->Finished());
    if (webcam && hasEnded(webcam->Finished())) webcam->Stop(); // its device
    if (!isSaved) return {};
    CStringArray files = session->Result().files;
    std::erase_if(files, IsUnfinished);
    return WithWebcamFilm(FilesForEditor(files), WebcamFiles());
}
