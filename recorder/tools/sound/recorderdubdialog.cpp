/*
 * Replaces the sound of a film or recording by the user's voice or by an imported file. The option
 * buttons select one of two sound files through SoundPath, which playing, checking and merging all
 * use. Record and Import fill these files, and OnOK checks the selected one, closes the players,
 * merges it and reports the outcome. The imported copy ends with the dialog, whereas a spoken take
 * is only deleted once it is in the film or the user agrees.
 */
#include "recorder/tools/sound/recorderdubdialog.h"

#include "common/files/fileaccess.h"
#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/stored/segments.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/recordaudiodialog.h"
#include "recorder/tools/resource.h"
#include "recorder/tools/sound/dubtakes.h"

namespace {

// MP3 files can only end after a whole frame, so small differences in length are accepted.
constexpr int64_t SameLengthMs = 100;

CString SecondsText(int64_t milliseconds)
{
    return Format("%.1f", milliseconds / 1000.0);
}

} // namespace

RecorderDubDialog::RecorderDubDialog(HWND parent, const CString& videoPath, const CString& tempFolder,
                                     const CString& recordedPath)
    : SkinDialog(IDD_DUB, parent), videoPath(videoPath), recordedPath(recordedPath),
      importedPath(tempFolder + "\\auzb.mp3"), facts(AskForFileFacts(videoPath).value_or(FileFacts()))
{
    title = LoadText(IDS_TITLE_DUB);
    OnCommand(IDC_DUB_BY_RECORDING, &RecorderDubDialog::ShowSound);
    OnCommand(IDC_DUB_BY_IMPORT, &RecorderDubDialog::ShowSound);
    OnCommand(IDC_DUB_RECORD, &RecorderDubDialog::Record);
    OnCommand(IDC_DUB_IMPORT, &RecorderDubDialog::Import);
    OnCommand(IDC_DUB_PLAY_AUDIO, &RecorderDubDialog::PlayAudio);
    OnCommand(IDC_DUB_PLAY_VIDEO, &RecorderDubDialog::PlayDubbedVideo);
    OnCommand(IDC_DUB_STOP, &RecorderDubDialog::Stop);
}

RecorderDubDialog::~RecorderDubDialog()
{
    // The player must let go of the imported file before it can be deleted. The recorded file
    // isn't touched here, since it may hold a take that is still needed.
    Stop();
    ForceDeleteFile(importedPath);
}

bool RecorderDubDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    // Has to be set before ShowSound, which reads the option to find the sound file.
    CheckDlgButton(*this, IDC_DUB_BY_RECORDING, BST_CHECKED);
    SetItemText(IDC_VIDEO_SECONDS, SecondsText(videoMs));
    soundPlayer.Init();
    ShowSound();
    return true;
}

bool RecorderDubDialog::Records() const
{
    return IsDlgButtonChecked(*this, IDC_DUB_BY_RECORDING);
}

// Recorded and imported sound have their own files, so that the user can switch between them.
CString RecorderDubDialog::SoundPath() const
{
    return Records() ? recordedPath : importedPath;
}

void RecorderDubDialog::ShowSound()
{
    // Only the button of the selected source is enabled. Record and Import therefore can use
    // SoundPath as their target without mixing up the two files.
    EnableWindow(Item(IDC_DUB_RECORD), Records());
    EnableWindow(Item(IDC_DUB_IMPORT), !Records());
    SetItemText(IDC_AUDIO_SECONDS, SecondsText(GetMediaDuration(SoundPath())));
    ShowStatus(IDS_READY);
}

void RecorderDubDialog::ShowStatus(int textId)
{
    SetItemText(IDC_DUB_STATUS, LoadText(IDS_STATUS_PREFIX) + LoadText(textId));
}

// Returns false and tells the user if there is no sound.
bool RecorderDubDialog::HasSound() const
{
    // An empty file counts as no sound, too.
    const bool hasSound = GetFileSizeByName(SoundPath()) > 0;
    if (!hasSound) AfxMessageBox(IDS_DUB_SOUND_NEEDED);
    return hasSound;
}

bool RecorderDubDialog::HasTake() const
{
    // Asks for the recorded file whatever option is selected, unlike HasSound.
    return GetFileSizeByName(recordedPath) > 0;
}

// Shows the video while recording, so that the user speaks at the right time. Its music would reach the
// microphone.
void RecorderDubDialog::Record()
{
    Stop();
    RecordAudioDialog dialog(*this);
    // The new take goes into a file of its own, take_new.mp3 for take.mp3, so the previous one
    // survives if the user cancels.
    dialog.workingPath = WithoutExtension(recordedPath) + "_new.mp3";
    dialog.destinationPath = SoundPath();
    dialog.lengthMs = videoMs;
    dialog.showPath = dialog.keepsCancelled = false;
    dialog.onRecord = [&] { video.Open(videoPath, dialog, false); };
    dialog.onSound = [&](int64_t milliseconds) { video.Run(milliseconds); };
    dialog.onSoundEnds = [&] { video.Pause(); };
    dialog.DoModal();
    // Because the path is hidden, the dialog leaves its working file behind even after it has
    // saved the take.
    ForceDeleteFile(dialog.workingPath);
    // Closes the film that the callback has opened.
    Stop();
    ShowSound();
}

void RecorderDubDialog::Import()
{
    const CString source = ChooseOpenFile(*this, {{"WAV (*.wav)", "*.wav"}, {"MP3 (*.mp3)", "*.mp3"}});
    if (source.empty()) return;
    // Closes the sound file, which the import is going to replace.
    Stop();
    ShowStatus(IDS_IMPORTING);
    // Pictures in the source, such as a cover, are left out, and the sound ends with the film at
    // the latest: 12500 ms become "12.500" seconds.
    const CStringArray arguments{"-i", source, "-vn", "-t", Format("%.3f", videoMs / 1000.0), "-q:a", "2"};
    const bool isDone = WriteSafely(*this, LoadText(IDS_IMPORTING), SoundPath(),
                                    [&](const CString& file, const ProgressCallback& onProgress) {
                                        return EncodeFilm(arguments, file, onProgress);
                                    });
    ShowSound();
    if (!isDone && !WasCancelled()) {
        // An error in writing leads to another message than a source that couldn't be converted.
        // The error is noted again because taking it here would keep it from the report.
        const unsigned writeError = TakeWriteError();
        NoteWriteError(writeError); // for the message
        ReportFailure(writeError ? IDS_SOUND_NOT_PREPARED : IDS_DUB_FAILED, SoundPath());
    }
    if (isDone && ConvertedDamagedSource) AfxMessageBox(IDS_SOURCE_WAS_DAMAGED);
}

void RecorderDubDialog::PlayAudio()
{
    if (HasSound()) soundPlayer.Open(SoundPath());
}

void RecorderDubDialog::PlayDubbedVideo()
{
    // Checked here as well as in PlayAudio, so that the film isn't opened without a sound to go
    // with it.
    if (!HasSound()) return;
    Stop();
    video.Open(videoPath, *this, !HasOwnSound(facts.audio)); // the new sound replaces it
    // The sound is opened before the film runs, so the time this takes doesn't put the film ahead.
    PlayAudio();
    video.Run();
}

void RecorderDubDialog::Stop()
{
    soundPlayer.Close(); // its file may be replaced next
    video.Close();
}

bool RecorderDubDialog::AgreesToLengths() const
{
    const int64_t excess = GetMediaDuration(SoundPath()) - videoMs;
    // For a film of 10000 ms, a sound of 10060 ms is accepted without a question. One of 9900 ms
    // is exactly at the limit, and the user is asked whether the shorter sound is wanted.
    return std::abs(excess) < SameLengthMs ||
           AfxMessageBox(excess < 0 ? IDS_SOUND_IS_SHORTER : IDS_SOUND_IS_LONGER, MB_YESNO | MB_DEFBUTTON2) ==
               IDYES;
}

bool RecorderDubDialog::MergeDubAudio()
{
    const CString message = LoadText(IDS_DUBBING_PROGRESS), sound = SoundPath();
    // In a recording only the audio segment is replaced, in the file itself. Another film is
    // written anew to the path that WriteSafely passes, while the old one is still being read.
    if (IsRecordingName(videoPath))
        return RunWithProgress(*this, message, [&](const ProgressCallback& onProgress) {
            return ReplaceAudioSegment(videoPath, sound, onProgress);
        });
    return WriteSafely(*this, message, videoPath,
                       [&](const CString& file, const ProgressCallback& onProgress) {
                           return AddSoundToFilm(videoPath, sound, file, onProgress);
                       });
}

// What the user has spoken is lost with the dialog.
void RecorderDubDialog::OnCancel()
{
    // Answering No returns to the dialog with the take intact. The question also comes if imported
    // sound is selected, since the take would be lost just the same.
    if (HasTake() && AfxMessageBox(IDS_DELETE_TAKE, MB_YESNO | MB_DEFBUTTON2) != IDYES) return;
    Stop();
    ForceDeleteFile(recordedPath);
    SkinDialog::OnCancel();
}

// The user may have spoken, too, and then imported music. Returns lines that tell where the voice is.
CString RecorderDubDialog::KeepUnusedTake() const
{
    if (Records() || !HasTake()) return {};
    // Renaming uses the disk, so it doesn't run on the thread of the window. If it fails, the old
    // path is shown, where the voice still is.
    const CString kept = AskWithMessages([take = recordedPath] { return KeepDubTake(take); });
    return "\n" + LoadText(IDS_TAKE_RECOVERED) + "\n" + (kept.empty() ? recordedPath : kept);
}

// If this fails, the sound is kept for another attempt.
void RecorderDubDialog::OnOK()
{
    // The question about the lengths only comes if there is a sound to measure.
    if (!HasSound() || !AgreesToLengths()) return;
    // The film and the sound must both be closed, because merging replaces the film's file and the
    // take may be deleted afterwards.
    Stop();
    ShowStatus(IDS_DUBBING);
    const bool isDone = MergeDubAudio();
    ShowStatus(isDone ? IDS_DUBBED : IDS_READY);
    // Only a take that has gone into the film is deleted. One that wasn't used gets a new name
    // through KeepUnusedTake instead.
    if (isDone && Records()) ForceDeleteFile(recordedPath);
    if (TellOutcome(isDone, IDS_DUBBED, IDS_NOT_CHANGED,
                    isDone ? LossesOfChange(videoPath) + KeepUnusedTake() : ""))
        EndDialog(IDOK);
}
