/*
 * Lets the user choose a volume step or background music, depending on the mode, and listen to the
 * effect. WriteChangedSound scales the sound into a second file, which serves both for listening
 * and for OnOK, where it replaces the original. Playing goes through Play, which starts the
 * players and a timer, and Follow uses the timer to find the end. Stop resets this state and
 * closes the sound file, so it has to come before the file is written.
 */
#include "recorder/tools/sound/musicvolumedialog.h"

#include "audio/wav/wavfiles.h"
#include "common/files/fileaccess.h"
#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/resource.h"

namespace {
constexpr UINT_PTR FollowTimer = 1;
// In milliseconds. Follow adds the same value for each tick, so the timer and the count must share
// it.
constexpr int FollowPeriod = 250;
} // namespace

MusicVolumeDialog::MusicVolumeDialog(HWND parent, Mode mode, const CString& soundPath,
                                     std::function<bool(HWND owner)> saveSound, int lengthMs, bool hadMusic)
    : SkinDialog(IDD_MUSIC_VOLUME, parent), mode(mode), soundPath(soundPath),
      changedPath(GetFolderOfPath(soundPath) + "\\sfaun.dat"), saveSound(std::move(saveSound)),
      lengthMs(lengthMs), hadMusic(hadMusic)
{
    title = LoadText(IDS_TITLE_MUSIC_VOLUME);
    Control(IDC_VOLUME_STEP, slider);
    OnMessage(UWM_SLIDER_POSITION, &MusicVolumeDialog::TakeStep);
    OnCommand(IDC_CHOOSE_MUSIC, &MusicVolumeDialog::ChooseMusic);
    OnCommand(IDC_NO_MUSIC, &MusicVolumeDialog::ChooseNoMusic);
    OnCommand(IDC_PLAY_MUSIC, &MusicVolumeDialog::PlayMusic);
    OnCommand(IDC_PLAY_OLD, &MusicVolumeDialog::PlayOld);
    OnCommand(IDC_PLAY_CHANGED, &MusicVolumeDialog::PlayChanged);
    OnCommand(IDC_PLAY_MERGED, &MusicVolumeDialog::PlayMerged);
    OnCommand(IDC_PAUSE_LISTENING, &MusicVolumeDialog::PauseOrContinue);
    OnCommand(IDC_STOP_LISTENING, &MusicVolumeDialog::Stop);
    OnMessage(WM_TIMER, &MusicVolumeDialog::Follow);
    // Ends the playing while the window still exists, since the timer belongs to it.
    OnMessage(WM_DESTROY, &MusicVolumeDialog::Stop);
}

MusicVolumeDialog::~MusicVolumeDialog()
{
    // Removes what listening has left behind. After a changed volume was accepted, the file has
    // already been moved over the original.
    ForceDeleteFile(changedPath);
}

bool MusicVolumeDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    slider.SetNotifyId(IDC_VOLUME_STEP);
    // Steps 1 to 10 give factors from 0.1 to 1.0, and steps 11 to 19 give 2 to 10. Step 10 leaves
    // the volume as it is.
    slider.SetRange(1, Loudest);
    slider.SetPosition(step);
    for (MediaFileGraph* const player : {&soundPlayer, &musicPlayer}) player->Init();
    // Called directly, so that the factor is shown before the slider has been moved.
    TakeStep();
    EnableButtons();
    return true;
}

void MusicVolumeDialog::TakeStep()
{
    step = slider.Position();
    SetItemText(IDC_VOLUME_FACTOR, Format("%.1f", Factor()));
}

void MusicVolumeDialog::ChooseMusic()
{
    const CString chosen = ChooseOpenFile(*this, {{"MP3 (*.mp3)", "*.mp3"}});
    // Closing the file dialog and cancelling the examination both leave this empty, and the
    // earlier choice then stays.
    const std::optional<FileFacts> facts = chosen.empty() ? std::nullopt : AskForFileFacts(chosen);
    if (!facts) return;
    if (facts->audio.empty()) {
        AfxMessageBox(IDS_FILE_UNREADABLE);
        return;
    }
    SetItemText(IDC_MUSIC_FILE, musicPath = chosen);
    removesMusic = false;
    // This also updates the buttons, which depend on the new path.
    Stop();
}

void MusicVolumeDialog::ChooseNoMusic()
{
    musicPath.clear();
    // An empty path alone could also mean that nothing was chosen yet. OnOK needs this flag to
    // tell the two apart.
    removesMusic = true;
    SetItemText(IDC_MUSIC_FILE, LoadText(IDS_NO_MUSIC));
    Stop();
}

void MusicVolumeDialog::EnableButtons()
{
    const bool hasSound = saveSound != nullptr, hasMusic = !musicPath.empty();
    const std::pair<int, bool> states[] = {{IDC_VOLUME_STEP, mode == Volume},
                                           {IDC_PLAY_CHANGED, mode == Volume},
                                           {IDC_CHOOSE_MUSIC, mode == Music},
                                           {IDC_NO_MUSIC, mode == Music && hadMusic && !removesMusic},
                                           {IDC_PLAY_MUSIC, hasMusic},
                                           {IDC_PLAY_OLD, hasSound},
                                           {IDC_PLAY_MERGED, hasSound && hasMusic},
                                           {IDC_PAUSE_LISTENING, !playing.empty()},
                                           {IDC_STOP_LISTENING, !playing.empty()}};
    for (const auto& [id, isEnabled] : states) {
        // The focus moves on first, because a disabled control that has it would leave the dialog
        // without keyboard input.
        if (!isEnabled && GetFocus() == Item(id)) SetFocus(Item(IDOK));
        EnableWindow(Item(id), isEnabled);
    }
    SetItemText(IDC_PAUSE_LISTENING, LoadText(isPaused ? IDS_CONTINUE : IDS_PAUSE));
}

// Runs only when needed, because an hour of sound takes a while.
bool MusicVolumeDialog::WriteChangedSound()
{
    // The player may still have the changed file open, which is about to be written.
    Stop();
    // The written step starts at 0, which the slider can't reach, so the first call does write the
    // file.
    if (writtenStep == step) return true;
    const bool isDone =
        RunWithProgress(*this, LoadText(IDS_PREPARING_SOUND), [&](const ProgressCallback& onProgress) {
            return WavFiles::ScaleWavFile(soundPath, changedPath, Factor(), onProgress) == 1;
        });
    if (!isDone && !WasCancelled()) ReportFailure(IDS_SOUND_NOT_PREPARED, changedPath);
    if (isDone) writtenStep = step;
    return isDone;
}

void MusicVolumeDialog::PlayChanged()
{
    if (WriteChangedSound()) Play(changedPath);
}

void MusicVolumeDialog::PlayRecording(const CString& music)
{
    Stop();
    // The function is null for a silent recording, so this must only be reached through the
    // buttons that EnableButtons enables for existing sound. It reports a failure itself.
    if (saveSound(*this)) Play(soundPath, music);
}

void MusicVolumeDialog::Play(const CString& sound, const CString& music)
{
    Stop();
    // An empty path leaves its player out. For the merged sound both players simply run at the
    // same time, without a mixed file.
    for (const auto& [player, file] : {std::pair(&soundPlayer, sound), {&musicPlayer, music}}) {
        if (file.empty()) continue;
        player->Open(file);
        playing.push_back(player);
    }
    SetTimer(*this, FollowTimer, FollowPeriod, nullptr);
    // The list has to be filled by now, because the buttons for pausing and stopping depend on it.
    EnableButtons();
}

void MusicVolumeDialog::PauseOrContinue()
{
    isPaused = !isPaused;
    // The timer goes on during a pause, but Follow ignores its ticks, so the played time stands
    // still.
    for (MediaFileGraph* const player : playing) isPaused ? player->Pause() : player->Run();
    EnableButtons();
}

// The music stops at the end of the recording, as in the result.
void MusicVolumeDialog::Follow()
{
    if (isPaused) return;
    playedMs += FollowPeriod;
    // For a length of 1000 ms, the fourth tick reaches 1000 and playing goes on, and the fifth
    // gives 1250 and stops it.
    if (playedMs > lengthMs || std::ranges::all_of(playing, &MediaFileGraph::IsComplete)) Stop();
}

void MusicVolumeDialog::Stop()
{
    KillTimer(*this, FollowTimer);
    musicPlayer.Stop();
    soundPlayer.Close(); // its file may be replaced or deleted next
    playing.clear();
    playedMs = 0;
    isPaused = false;
    EnableButtons();
}

void MusicVolumeDialog::OnOK()
{
    if (mode == Music && musicPath.empty() && !removesMusic) {
        AfxMessageBox(IDS_SELECT_MUSIC);
        return;
    }
    // An unchanged step leaves the original file alone, even if the user has listened to another
    // step before.
    if (mode == Volume && step != Unchanged) {
        if (!WriteChangedSound()) return;
        // The move can work because WriteChangedSound has closed the sound player. After a failure
        // the dialog stays open.
        if (!MoveOver(changedPath, soundPath)) {
            ReportFailure(IDS_SOUND_NOT_PREPARED, soundPath);
            return;
        }
    }
    EndDialog(IDOK);
}
