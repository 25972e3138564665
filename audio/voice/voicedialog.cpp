/*
 * Records and plays a voice clip as a machine of four activities: Idle, Recording, Saving and
 * Playing. Enter makes each change, and sets the buttons, the status and the timer to match. The
 * timer runs Follow, which looks for devices in Idle, and otherwise updates the display and calls
 * Stop when the recorder or player has ended by itself. A recording goes to workingPath and
 * becomes recordedPath only when Stop finds sound in it. Stop handles messages while it waits, so
 * other commands can change the activity or replace the recorder in the middle of it.
 */
#include "audio/voice/voicedialog.h"

#include "audio/voice/resource.h"
#include "audio/voice/voicecontrols.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/app.h"
#include "framework/userwork.h"

namespace {

constexpr UINT BusyPeriod = 100, IdlePeriod = 1000;
constexpr int FormatButtons[]{IDC_VOICE_MONO,   IDC_VOICE_STEREO, IDC_VOICE_8_BIT, IDC_VOICE_16_BIT,
                              IDC_VOICE_11_KHZ, IDC_VOICE_22_KHZ, IDC_VOICE_44_KHZ};

} // namespace

VoiceDialog::VoiceDialog(int templateId, HWND parent) : SoundInputDialog(templateId, parent)
{
    OnCommand(IDC_VOICE_RECORD, &VoiceDialog::Record);
    OnCommand(IDC_VOICE_PAUSE, &VoiceDialog::Pause);
    OnCommand(IDC_VOICE_STOP, &VoiceDialog::OnStopButton);
    OnCommand(IDC_VOICE_PLAY, &VoiceDialog::Play);
    OnMessage(WM_TIMER, &VoiceDialog::Follow);
}

bool VoiceDialog::OnInitDialog()
{
    SoundInputDialog::OnInitDialog();
    for (const int id : {IDC_VOICE_STEREO, IDC_VOICE_16_BIT, IDC_VOICE_44_KHZ})
        CheckDlgButton(*this, id, TRUE);
    ShowWindow(Item(IDC_VOICE_PROGRESS), lengthMs > 0 ? SW_SHOW : SW_HIDE);
    deviceCount = WaveInput::ListInputDevices().size();
    player.Init();
    Enter(Idle);
    if (!noCaption) SetFocus(Item(IDC_VOICE_RECORD));
    return false;
}

CString VoiceDialog::LatestRecording() const
{
    return IsRecording() && recorder->Milliseconds() > 0 ? workingPath : recordedPath;
}

// Doesn't wait for the recording, because its device or disk may not respond.
void VoiceDialog::OnCancel()
{
    const CString latest = LatestRecording();
    // The recording goes on during the question.
    if (!keepsCancelled && !latest.empty() &&
        AfxMessageBox("Delete this recording?", MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    keepsCancelled ? player.Stop() : player.Close(); // because its file will be deleted
    if (!keepsCancelled) recorder->Discard();
    // A Stop that is still waiting sees the new activity, finds another recorder than its own and
    // returns false.
    recorder = MakeBackground<VoiceRecorder>();
    Enter(Idle);
    if (keepsCancelled && !latest.empty()) AfxMessageBox("The recording is kept:\n" + latest);
    EndDialog(IDCANCEL);
}

// Starts a recording, or resumes a paused one, for which only the last two lines run. A false from
// Stop means that the recording was given up during the wait, so nothing new may start.
void VoiceDialog::Record()
{
    if (activity != Recording) {
        if (!Stop() || !RequireDevice() || !ChooseFile()) return;
        if (onRecord) onRecord();
        lostDevice.reset();
        recorder->Start(workingPath, {SelectedVoiceFormat(*this), deviceName}, lengthMs);
    }
    recorder->Pause(false);
    Enter(Recording);
}

void VoiceDialog::Pause()
{
    activity == Playing ? player.Pause() : recorder->Pause(true);
    Enter(activity, activity != Idle);
}

bool VoiceDialog::Stop()
{
    player.Close();
    if (activity == Recording) {
        recorder->RequestStop();
        Enter(Saving);
    }
    if (activity != Saving) {
        Enter(Idle);
        return true;
    }
    // Kept only for the comparison below: the recorder may be replaced during the waits, so this
    // is not dereferenced.
    const VoiceRecorder* const ending = recorder.get();
    WaitWithMessages([this] { return activity != Saving || !recorder->IsRunning(); }, INFINITE);
    // The check may hang with the disk, so it has its own thread, which shares the flag and copies
    // the path to depend on no local of this function.
    const auto exists = std::make_shared<std::atomic<bool>>(false);
    CThread look([exists, path = workingPath](std::stop_token) { *exists = FileExists(path); });
    // The editor is hidden while the screen is recorded, and a message would be in the recording.
    const HWND root = GetAncestor(*this, GA_ROOT);
    WaitWithMessages([&] { return activity != Saving || (!look.IsRunning() && IsWindowVisible(root)); },
                     INFINITE);
    look.Release();
    if (activity != Saving) return recorder.get() == ending; // another call has done the rest, or Cancel
    // Without sound, workingPath goes back to the earlier recording, if there is one, and
    // recordedPath stays.
    const bool hasSound = recorder->Milliseconds() > 0 && *exists;
    if (hasSound)
        recordedPath = workingPath;
    else if (HasRecording())
        workingPath = recordedPath;
    if (recorder->GetFault() == VoiceRecorder::DeviceLost) lostDevice = deviceName;
    Enter(Idle);
    TellVoiceFault(*recorder);
    if (hasSound) OnRecorded();
    return true;
}

// Gives up a save that does not end. The Stop that waits for it returns false, and the clip does
// not become recordedPath.
void VoiceDialog::StopWaiting()
{
    if (activity != Saving) return;
    recorder = MakeBackground<VoiceRecorder>();
    Enter(Idle);
}

void VoiceDialog::Play()
{
    if (activity == Playing)
        player.Run();
    else if (const HRESULT result = player.Open(recordedPath); FAILED(result)) {
        if (result != E_ABORT) AfxMessageBox("The recording could not be played:\n" + recordedPath);
        return;
    }
    Enter(Playing);
}

void VoiceDialog::Follow()
{
    if (activity == Idle) return FollowDevices();
    if (activity == Saving) return;
    // Comes before ShowStatus, so that "Starting ..." goes in the same tick in which sound is
    // found.
    FollowSound();
    ShowStatus();
    ShowVoiceTime(*this, recorder->Milliseconds(), lengthMs);
    // The editor is hidden while the screen is recorded. A message or the played sound would be in the
    // recording. A minimised editor tells of a lost device.
    const HWND root = GetAncestor(*this, GA_ROOT);
    const bool isHidden = !IsWindowVisible(root);
    if (isHidden && activity == Playing) return void(Stop());
    if (isHidden || !IsWindowEnabled(root))
        return; // a dialog is open, such as a question about the recording
    if (activity == Recording ? !recorder->IsRunning() : player.IsComplete()) Stop();
}

void VoiceDialog::FollowSound()
{
    // The length at the start or resumption is in silentSince. Resumed at 5000 ms, a tick that
    // finds 5000 does nothing, and one that finds 5080 calls onSound, once.
    if (!silentSince || recorder->Milliseconds() <= *silentSince) return;
    silentSince.reset();
    onSound(recorder->Milliseconds());
}

// Checks regularly, because pages aren't notified when a device is connected or removed.
void VoiceDialog::FollowDevices()
{
    // deviceCount stays as it is here, so a changed number is noticed at the first tick after the
    // dialog is back.
    if (!IsWindowVisible(*this) || !MayShowDialog(*this)) return;
    const size_t before = std::exchange(deviceCount, WaveInput::ListInputDevices().size());
    if (deviceCount != before) ListAudioDevices();
    if (deviceCount <= before || !lostDevice || !WaveInput::HasInputDevice(*lostDevice)) return;
    lostDevice.reset();
    AfxMessageBox("The audio input device has been reattached!", MB_ICONINFORMATION);
}

// onSoundEnds runs on every entry but that of an unpaused recording, also from Idle to Idle, so it
// must bear calls without a sound before. When the focused button is disabled, the focus passes
// through the enabled ones and stays with the last: Pause while recording, Record in Idle.
void VoiceDialog::Enter(Activity newActivity, bool paused)
{
    activity = newActivity;
    isPaused = paused;
    silentSince.reset();
    if (activity == Recording && !paused)
        silentSince = recorder->Milliseconds();
    else
        onSoundEnds();
    const bool isIdle = activity == Idle, hadFocus = IsChild(*this, GetFocus());
    // A paused activity can be resumed only by its own button: a paused recording enables Record
    // but not Play.
    const auto mayStart = [&](Activity other) { return isIdle || (activity == other && paused); };
    EnableChoice(isIdle);
    for (const int id : FormatButtons) EnableWindow(Item(id), isIdle || activity == Playing);
    EnableWindow(Item(IDC_VOICE_RECORD), mayStart(Recording));
    EnableWindow(Item(IDC_VOICE_PAUSE), !isIdle && !paused && activity != Saving);
    EnableWindow(Item(IDC_VOICE_STOP), !isIdle);
    EnableWindow(Item(IDC_VOICE_PLAY), mayStart(Playing) && !recordedPath.empty());
    // A disabled button loses the focus. A second key press must not end the recording then.
    if (hadFocus && !IsWindowEnabled(GetFocus()))
        for (const int id : {IDC_VOICE_STOP, IDC_VOICE_PLAY, IDC_VOICE_RECORD, IDC_VOICE_PAUSE})
            if (IsWindowEnabled(Item(id))) SetFocus(Item(id));
    ShowStatus();
    ShowVoiceTime(*this, recorder->Milliseconds(), lengthMs);
    // The same timer id replaces the earlier timer, so only the period changes.
    SetTimer(*this, 1, isIdle ? IdlePeriod : BusyPeriod, nullptr);
}

void VoiceDialog::ShowStatus()
{
    // The rows follow the values of Activity, the columns isPaused.
    constexpr const char* Texts[][2]{{"Ready", "Ready"},
                                     {"Auditioning/recording audio...", "Paused audio recording"},
                                     {"Saving ...", "Saving ..."},
                                     {"Playing ...", "Paused audio playback"}};
    const bool isMuted = activity == Recording && !isPaused && recorder->IsMuted();
    const CString text = isMuted       ? "Almost no sound: muted, or battery empty?"
                         : silentSince ? "Starting ..."
                                       : Texts[activity][isPaused];
    if (text != ItemText(IDC_VOICE_STATUS)) SetItemText(IDC_VOICE_STATUS, text);
}
