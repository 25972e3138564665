/*
 * Carries out the sound tools: recording a voice, dubbing a film, changing the volume and choosing
 * background music. Volume and music share ChangeSound, which extracts the recording's sound to a
 * temporary file, shows the dialog and then hands over to ReplaceSound or ChangeMusic. These two
 * first prepare an MP3 file where one is needed and only then change the recording, so that a
 * cancelled or failed preparation leaves it as it was. Slow steps run with a progress window or a
 * wait that the user can cancel, and a cancelled preparation shows no error message.
 */
#include "recorder/tools/sound/soundtools.h"

#include "audio/mp3/systemmp3reader.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/filedraft.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/recordingdocument.h"
#include "recfile/stored/segments.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/settings/recordersettings.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/properties/recordingchanges.h"
#include "recorder/tools/recordaudiodialog.h"
#include "recorder/tools/sound/dubtakes.h"
#include "recorder/tools/sound/musicvolumedialog.h"
#include "recorder/tools/sound/recorderdubdialog.h"
#include "skin/windows/askwithcancel.h"

namespace {

// Reports a failure itself, but stays silent after the user has cancelled. So callers only need to
// stop when it returns false.
bool SaveSound(HWND owner, const CString& recording, const CString& wavFile)
{
    const bool isDone =
        RunWithProgress(owner, LoadText(IDS_PREPARING_SOUND), [&](const ProgressCallback& onProgress) {
            return SaveRecordingSound(recording, wavFile, onProgress);
        });
    if (!isDone && !WasCancelled()) ReportFailure(IDS_SOUND_NOT_PREPARED, wavFile);
    return isDone;
}

// A file that can't be opened or has no streams counts as not packed, and ReplaceSound then takes
// the WAV file. The test for empty streams must stay before front().
bool HasPackedSound(const CString& recording)
{
    RecordingDocument document;
    return document.Open(recording) && !document.Streams().empty() && document.Streams().front().segment > 0;
}

// If the sound was compressed, compresses it again, because it would otherwise need ten times the space.
void ReplaceSound(const ToolCall& call, const CString& wavFile)
{
    // Lies beside the extracted sound: "sfau.dat" becomes "sfau.mp3".
    const CString packed = WithoutExtension(wavFile) + ".mp3";
    CString sound = wavFile;
    const bool isReady =
        RunWithProgress(call.owner, LoadText(IDS_PREPARING_SOUND), [&](const ProgressCallback& onProgress) {
            // Returning true at once leaves the variable sound at the WAV file, which is then
            // stored without compression.
            if (!HasPackedSound(call.file)) return true;
            sound = packed;
            return EncodeFilm({"-i", wavFile, "-b:a", "128k"}, packed, onProgress);
        });
    if (isReady)
        ChangeRecording(call, [&](const ProgressCallback& onProgress) {
            return ReplaceAudioSegment(call.file, sound, onProgress);
        });
    else if (!WasCancelled())
        ReportFailure(IDS_SOUND_NOT_PREPARED, packed);
    // Runs after every outcome, because a cancelled or failed conversion can leave a part of the
    // file.
    ForceDeleteFile(packed);
}

// Self-playing files have only Windows' decoder for MP3. So music in another format is converted.
void ChangeMusic(const ToolCall& call, const CString& chosen)
{
    const CString packed = call.tempFolder + "\\music.mp3";
    CString music = chosen;
    // An empty path means that the music shall be removed. Nothing has to be prepared for that, so
    // no progress window appears.
    const bool isReady =
        chosen.empty() ||
        RunWithProgress(call.owner, LoadText(IDS_PREPARING_SOUND), [&](const ProgressCallback& onProgress) {
            // Opening the file with the system's decoder is the test. If that works, the chosen
            // file is used unchanged and isn't compressed a second time.
            if (SystemMp3Reader().Open(chosen)) return true;
            music = packed;
            // The option -vn leaves out pictures, such as the cover in a music file.
            return EncodeFilm({"-i", chosen, "-vn", "-b:a", "192k"}, packed, onProgress);
        });
    if (isReady)
        ChangeRecording(call, [&](const ProgressCallback& onProgress) {
            return music.empty() ? RemoveBackgroundMusic(call.file, onProgress)
                                 : SetBackgroundMusic(call.file, music, onProgress);
        });
    else if (!WasCancelled())
        ReportFailure(IDS_SOUND_NOT_PREPARED, packed);
    // Deletes only the converted copy, never the file that the user has chosen.
    ForceDeleteFile(packed);
}

// Extracts the sound before the dialog when the volume is to be changed, but for music only when
// the dialog asks for it.
void ChangeSound(const ToolCall& call, MusicVolumeDialog::Mode mode)
{
    const std::optional<FileFacts> facts = AskForFileFacts(call.file);
    if (!facts) return;
    const bool isMusic = mode == MusicVolumeDialog::Music;
    const bool hasSound = HasOwnSound(facts->audio);
    // Music can also be added to a silent recording, but without sound there is no volume to
    // change.
    if (!hasSound && !isMusic) {
        AfxMessageBox(IDS_FILE_HAS_NO_SOUND);
        return;
    }
    const CString sound = call.tempFolder + "\\sfau.dat";
    std::function<bool(HWND)> saveSound;
    // Without sound the function stays empty, and the dialog receives it like that. It refers to
    // local variables here, so it must not be used after the dialog has ended.
    if (hasSound)
        saveSound = [&, isSaved = false](HWND owner) mutable {
            // After a success, further calls return true without extracting again. After a failure
            // or Cancel the next call tries once more. The flag is a part of the function object,
            // so a copy made after the first success also knows about it.
            return isSaved = isSaved || SaveSound(owner, call.file, sound);
        };
    // Music can be chosen without listening to the recording, whose sound may need minutes and gigabytes.
    if (!isMusic && !saveSound(call.owner)) return;
    MusicVolumeDialog dialog(call.owner, mode, sound, saveSound, int(facts->milliseconds),
                             FindSound(facts->audio, true) >= 0);
    const bool isAccepted = dialog.DoModal() == IDOK;
    // ReplaceSound isn't told the factor: it stores the extracted file as it is after the dialog.
    // A factor of 1 leaves the recording untouched and saves the work.
    if (isAccepted && isMusic)
        ChangeMusic(call, dialog.musicPath);
    else if (isAccepted && dialog.Factor() != 1)
        ReplaceSound(call, sound);
    ForceDeleteFile(sound);
}

} // namespace

CString RecordAudio(const ToolCall& call)
{
    // No value means that the user has cancelled the wait. The lambda holds its own copy of the
    // folder, so it doesn't depend on the call while it runs.
    const std::optional<CString> path =
        AskWithCancel(LoadText(IDS_PREPARING), [settingsFolder = call.settings.programFolder] {
            return UnusedPath(VoiceFolder(settingsFolder) + "\\rec.wav");
        });
    if (!path) return {};
    RecordAudioDialog dialog(call.owner);
    // Must be set before DoModal, because the constructor doesn't receive the path.
    dialog.workingPath = *path;
    dialog.DoModal();
    return {};
}

// Checks and questions come first. A path for the new take is only looked for once nothing stands
// in the way.
CString DubSelected(const ToolCall& call)
{
    const std::optional<FileFacts> facts = AskForFileFacts(call.file);
    if (!facts) return {};
    // The format is tested first, so that an SWF file gets its own message even if no video was
    // found in it.
    const int obstacle = HasFormat(call.file, OutputFormat::Swf) ? IDS_NO_SOUND_IN_SWF
                         : facts->video.empty()                  ? IDS_FILE_UNREADABLE
                                                                 : 0;
    if (obstacle) {
        AfxMessageBox(obstacle);
        return {};
    }
    // It may be the user's last attempt, or the voice of the recording.
    if (HasOwnSound(facts->audio) &&
        AfxMessageBox(LoadText(IDS_FILE_HAS_SOUND) + "\n" + LoadText(IDS_REPLACE_SOUND),
                      MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return {};
    const std::optional<CString> take =
        AskWithCancel(LoadText(IDS_PREPARING), [settingsFolder = call.settings.programFolder] {
            return NewDubTake(VoiceFolder(settingsFolder));
        });
    // The dialog does the merging itself, so its result isn't needed here.
    if (take) RecorderDubDialog(call.owner, call.file, call.tempFolder, *take).DoModal();
    return {};
}

CString ChangeVolume(const ToolCall& call)
{
    ChangeSound(call, MusicVolumeDialog::Volume);
    return {};
}

CString ChooseBackgroundMusic(const ToolCall& call)
{
    // Also works for a recording without sound. Accepting the dialog with an empty path removes
    // the music.
    ChangeSound(call, MusicVolumeDialog::Music);
    return {};
}
