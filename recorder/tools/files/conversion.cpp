/*
 * Makes a new film from the selected file, either in another format or with only its pictures or
 * sound. Both tools put their questions first, so that the long work inside RunWithProgress needs
 * no answers, and report the outcome afterwards. They return the path of the new film, or an empty
 * text if the user cancels or the work fails.
 */
#include "recorder/tools/files/conversion.h"

#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "media/framegrabs.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/settings/wmvnotedialog.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/longwork.h"
#include "recorder/settings/recordersettings.h"
#include "recorder/tools/wmv/wmvconvertsettingsdialog.h"

// Returns nothing if the user cancels the dialog or the reading. A file without readable pictures
// gets the default choices instead, so the conversion still starts and its failure is explained
// there.
static std::optional<FilmChoices> AskForWmvChoices(const ToolCall& call)
{
    WmvConvertSettingsDialog dialog(call.settings.iniPath, call.owner);
    if (dialog.DoModal() != IDOK) return {};
    const std::optional<FileFacts> facts = AskForFileFacts(call.file);
    if (!facts) return {};
    const std::vector<VideoStreamInfo>& video = facts->video;
    return video.empty() ? FilmChoices() : dialog.chosen.ChoicesFor({video[0].width, video[0].height});
}

CString ConvertSelected(const ToolCall& call, OutputFormat format)
{
    const std::optional<FilmChoices> choices =
        format == OutputFormat::Wmv ? AskForWmvChoices(call) : FilmChoices();
    if (!choices) return {};
    const CString extension = InfoOf(format).extension;
    const CString chosen = ChooseTarget(call.owner, FiltersFor({extension}),
                                        WithoutExtension(call.file) + extension, {call.file});
    // The losses are only examined once a target is chosen, because they depend on it.
    if (chosen.empty() || !AcceptsLosses(call.file, chosen)) return {};
    // The work below may change this name, while NoteName later needs the chosen one as well.
    CString target = chosen;
    CStringArray files;
    const bool isDone =
        RunWithProgress(call.owner, LoadText(IDS_CONVERTING), [&](const ProgressCallback& onProgress) {
            const CString film = WebcamFilmOf(call.file);
            target = NameForWebcamFilm(chosen, film);
            // This must be known before ConvertParts writes the target, and for the final name,
            // not the chosen one. Afterwards, the file exists in either case.
            const bool isReplaced = FileExists(target);
            files = ConvertParts(PartsOf(call.file), target, PartOfWork(onProgress, 0, ConversionShare),
                                 *choices);
            if (files.empty()) return false;
            // The result isn't needed: if the webcam film can't be copied, the conversion still
            // counts as done, and the notes tell the user. Its progress fills the range from 0.95
            // to 1.
            WebcamFilmFor(target, film, isReplaced, PartOfWork(onProgress, ConversionShare, 1));
            return true;
        });
    if (isDone) {
        // This must precede TakeKeptFiles in the next statement, which collects the note.
        NoteName(chosen, target);
        TellOutcome(true, IDS_CONVERTED, 0,
                    FurtherParts(files) + TakeKeptFiles() + LossesOfConversion(call.file, target));
        return target;
    }
    // The user knows about a cancellation, so it gets no message.
    if (WasCancelled()) return {};
    const CString cause = CauseOfFailedConversion(call.file, target);
    AfxMessageBox(LoadText(IDS_CONVERSION_FAILED) + cause);
    // The general note about WMV only appears if no particular cause was found.
    if (format == OutputFormat::Wmv && cause.empty()) WmvNoteDialog(call.owner, true).DoModal();
    return {};
}

CString SplitStreams(const ToolCall& call, bool videoOnly)
{
    const std::optional<FileFacts> facts = AskForFileFacts(call.file);
    if (!facts) return {};
    const bool hasPictures = !facts->video.empty(), hasSound = !facts->audio.empty();
    // With one kind of stream alone, there is nothing to separate. The message names the missing
    // kind, or calls the file unreadable if both are missing.
    if (!hasPictures || !hasSound) {
        AfxMessageBox(hasPictures ? IDS_FILE_HAS_NO_SOUND
                      : hasSound  ? IDS_FILE_HAS_NO_PICTURES
                                  : IDS_FILE_UNREADABLE);
        return {};
    }
    const bool isRecording = IsRecordingName(call.file);
    const CString extension = isRecording ? ".mp4" : GetFileExtension(call.file);
    const CString target = ChooseTarget(call.owner, FiltersFor({extension}),
                                        NameForStreams(call.file, videoOnly, extension), {call.file});
    if (target.empty()) return {};
    const auto write = [&](const CString& file, const ProgressCallback& onProgress) {
        // It isn't beside the target, because whoever may open that one must not see the rest.
        const FileDraft whole(call.tempFolder + "\\whole.mp4");
        const CString film = isRecording ? whole.Path() : call.file;
        // The conversion of a recording takes the progress from 0 to 0.95, and copying the streams
        // takes the rest. For a film, copying has the whole range.
        const double share = isRecording ? ConversionShare : 0;
        // Small pictures take less time, and nobody sees them if only the sound is saved.
        const FilmChoices choices = videoOnly ? FilmChoices() : FilmChoices{.size = {160, 90}};
        if (isRecording &&
            ConvertParts(PartsOf(call.file), film, PartOfWork(onProgress, 0, share), choices).empty())
            return false;
        // The engine's own choice is a single sound, but the microphone may be the second one.
        const CString streams = videoOnly ? "0:V" : "0:a";
        // In FFmpeg's notation, 0:V means the video streams of the first input without attached
        // cover pictures, and 0:a means all its sounds. They are copied without being encoded
        // again.
        const CStringArray arguments{"-y", "-i", film, "-map", streams, "-c", "copy"};
        // The conversion has already looked for damage in a recording.
        return RunAndFindDamage(
            isRecording ? CStringArray() : CStringArray{film}, PartOfWork(onProgress, share, 1),
            [&](const ProgressCallback& report) { return RunEngine(arguments, file, report); }, 0, -1,
            streams);
    };
    CString losses;
    const bool isDone =
        RunWithProgress(call.owner, LoadText(IDS_CONVERTING), [&](const ProgressCallback& onProgress) {
            // The sources are examined before WriteNewFilm, which can replace the target and
            // rename its further parts.
            losses = LossesOfMerge(isRecording ? PartsOf(call.file) : CStringArray{call.file}, target);
            return WriteNewFilm(target, {call.file}, write, onProgress);
        });
    return TellOutcome(isDone, IDS_CONVERTED, IDS_CONVERSION_FAILED, losses) ? target : "";
}
