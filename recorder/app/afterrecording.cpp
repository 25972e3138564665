/*
 * Takes a recording from its end to the editor. CompleteRecording converts the parts and reports
 * problems, AskPreviewer runs a separate program and returns its answer as text, ObeyPreviewer
 * carries that answer out, and DropOriginals removes recordings that a program has replaced.
 * Between these steps, files travel as arrays; the editor's list is one text joined by
 * BetweenFiles, in which an empty text means that nothing is left. Slow disk work mostly runs
 * inside AskWithMessages, AskWithCancel or RunWithProgress. RecoverRecordings stands apart: it
 * shows no message itself, but returns one.
 */
#include "recorder/app/afterrecording.h"

#include <algorithm>
#include <atomic>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/bringtotop.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "common/text/strings.h"
#include "common/text/time.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recfile/recordingwriter.h"
#include "recorder/tools/longwork.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/tool.h"
#include "skin/windows/askwithcancel.h"

namespace {

// The codes that the previewer writes as decimal digits into the first line of its result file.
// ObeyPreviewer leaves the recording unchanged for any other code.
enum PreviewerAction
{
    Convert = 2,
    Delete = 3
};

// The ID of the running previewer, or 0 while none runs. AskPreviewer sets it and ShowPreviewer
// compares it with the owners of windows; it is atomic so that these may happen on different
// threads.
std::atomic<DWORD> previewerProcess = 0;

// The percentage must be exceeded, while the limits in seconds need only be reached.
constexpr int NoticeablePercent = 5;
constexpr double NoticeableSeconds = 10, NoticeableSecondsOfOthers = 2;

// Puts the separator only before a text that follows something, so "a" and "b" with " | " give "a
// | b", and no texts give an empty one.
CString Joined(std::span<const CString> texts, std::string_view between)
{
    CString all;
    for (const CString& text : texts) (all.empty() ? all : all += between) += text;
    return all;
}

CString Lines(std::span<const CString> lines)
{
    return Joined(lines, "\n");
}

// Waits a moment if a virus scanner still reads the file.
bool DeletePatiently(const CString& file)
{
    // The result is ignored on purpose: the call is only here for its wait, and the deletion is
    // tried in any case.
    CanBeReplaced(file);
    return ForceDeleteFile(file);
}

// Returns false if this fails. The recording itself stays. DropOriginals deletes that of a program later.
// That of a Flash movie, which is less sharp and can't be edited, is kept unless the user deletes both.
bool ConvertToFormat(HWND owner, CString& file, OutputFormat format)
{
    // On success, `file` becomes the new path. On failure it keeps the old one, so the caller can
    // go on with the recording.
    const CString target = WithoutExtension(file) + InfoOf(format).extension;
    // True also means that there was nothing to do: the file isn't in our own format, or that
    // format is the one wanted.
    if (FormatOfPath(file) != &InfoOf(OutputFormat::Wqz) || target == file) return true;
    const bool isDone = RunWithProgress(owner, LoadText(IDS_CONVERTING), [&](const auto& onProgress) {
        return !ConvertParts({file}, target, onProgress).empty();
    });
    if (isDone) file = target;
    return isDone;
}

// A Flash movie has no sound and is less sharp than the recording from which it was made. So this returns the
// recordings instead, which are still beside the movies. Asks the disk.
CStringArray SourcesForConversion(CStringArray files)
{
    // Works on a copy and replaces entries in place, so the parts keep their number and order.
    for (CString& file : files) {
        const CString original = WithoutExtension(file) + InfoOf(OutputFormat::Wqz).extension;
        if (HasFormat(file, OutputFormat::Swf) && FileExists(original)) file = original;
    }
    return files;
}

// Needs at least one file, because several messages look at the first. The notes appear to the
// user in the order in which they are added here.
CStringArray DescribeProblems(const RecordingResult& result, const CStringArray& files)
{
    CStringArray notes;
    if (result.ending == RecordingResult::WindowClosed) notes.push_back(LoadText(IDS_WINDOW_CLOSED));
    if (result.ending == RecordingResult::DiskFull) notes.push_back(LoadText(IDS_DISK_FULL));
    if (result.ending == RecordingResult::Failed)
        notes.push_back(LoadTextWith(IDS_RECORDING_FAILED, files.front()) + result.writeFault);
    if (std::ranges::any_of(files, IsUnfinished)) notes.push_back(LoadText(IDS_COMPLETED_AT_NEXT_START));
    if (result.lostSound)
        notes.push_back(LoadText(result.hasOpenedSound ? IDS_SOUND_WAS_LOST : IDS_RECORDING_IS_SILENT));
    if (!result.muteNote.empty()) notes.push_back(result.muteNote);
    // The clock text is made from milliseconds, so 12.5 seconds are passed as 12500.
    const auto addTime = [&](int id, double seconds) {
        notes.push_back(LoadTextWith(id, FormatClock(int64_t(seconds * 1000))));
    };
    if (result.secondsAway >= NoticeableSeconds) addTime(IDS_PICTURE_STOOD_STILL, result.secondsAway);
    // Even a short look can show a private message.
    if (result.secondsCovered >= NoticeableSecondsOfOthers)
        addTime(IDS_WINDOW_WAS_COVERED, result.secondsCovered);
    if (result.secondsOfOtherMonitor >= NoticeableSecondsOfOthers)
        addTime(IDS_OTHER_MONITOR_WAS_SHOWN, result.secondsOfOtherMonitor);
    // In a very short recording, a few missed frames don't mean that the computer is too slow.
    if (const int percent = 100 * result.missedFrames / std::max(result.frames, 1);
        percent > NoticeablePercent && result.missedFrames > 30)
        notes.push_back(Format(
            LoadText(HasFormat(files.front(), OutputFormat::Mp4) ? IDS_MP4_TOO_SLOW : IDS_COMPUTER_TOO_SLOW)
                .c_str(),
            percent));
    if (files.size() > 1)
        notes.push_back(LoadTextWith(IDS_RECORDING_SPLIT, "\n" + Lines(std::span(files).subspan(1))));
    return notes;
}

// Returns the files that could not be deleted. Looks for each file first, because the disk may only respond
// after the user has cancelled.
CStringArray DeleteRecording(CStringArray files, const std::stop_token& stop)
{
    // The webcam films and the file with the marks are found through the name of the first part,
    // so `files` must not be empty.
    const CStringArray films = WebcamFilesOf(files.front());
    files.insert(files.end(), films.begin(), films.end());
    files.push_back(MarksFileOf(files.front()));
    // An entry leaves the list if its file is gone or is deleted here. After a stop request
    // nothing more is deleted, so the files that are still there are returned as left over.
    std::erase_if(files, [&](const CString& file) {
        return !FileExists(file) || (!stop.stop_requested() && DeletePatiently(file));
    });
    return files;
}

// Asks the disk, so both callers run it inside AskWithMessages.
CStringArray Existing(CStringArray files)
{
    std::erase_if(files, [](const CString& file) { return !FileExists(file); });
    return files;
}

// Called after the user has deleted what was made from these recordings.
void DeleteOriginals(const CStringArray& originals, OutputFormat format)
{
    const CStringArray existing = AskWithMessages([=] { return Existing(originals); });
    if (existing.empty()) return;
    // For a program, the user's earlier deletion is taken to include the recording. Otherwise "No"
    // is the default button, so that a hasty Enter keeps the files.
    if (format != OutputFormat::Exe &&
        AfxMessageBox(LoadTextWith(IDS_DELETE_ORIGINAL, Lines(existing)), MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    // The empty stop token never requests a stop, so each file is tried.
    const CStringArray left = AskWithMessages([=] { return DeleteRecording(existing, {}); });
    if (!left.empty()) AfxMessageBox(LoadTextWith(IDS_NOT_DELETED, Lines(left)));
}

} // namespace

CStringArray CompleteRecording(HWND owner, const RecordingResult& result, OutputFormat format)
{
    // Without files, the number of frames tells whether recording had begun at all.
    if (result.files.empty()) {
        AfxMessageBox(LoadText(result.frames ? IDS_NOTHING_SAVED : IDS_RECORDING_NOT_STARTED) +
                      result.writeFault);
        return {};
    }
    CStringArray files = result.files, unmade;
    // This must be asked before the loop below, which replaces the first entry by the converted
    // file. If the facts can't be read, the recording counts as silent.
    const bool losesSound =
        !InfoOf(format).hasSound && !AskForFileFacts(files.front()).value_or(FileFacts()).audio.empty();
    const int failure = format == OutputFormat::Exe ? IDS_EXE_FAILED : IDS_SWF_FAILED;
    // A part that fails doesn't stop the others. Its write fault is fetched at once, so that it
    // ends up in the message about this part.
    for (CString& file : files)
        if (!ConvertToFormat(owner, file, format))
            unmade.push_back(LoadTextWith(failure, file) + TakeWriteFault());
    CStringArray notes = DescribeProblems(result, files);
    // Said only if no part failed. The message names the recordings, not the new files, because
    // the sound is in them.
    if (losesSound && unmade.empty())
        notes.push_back(LoadText(IDS_SWF_HAS_NO_SOUND) + "\n" +
                        LoadTextWith(IDS_SOUND_IS_KEPT, Lines(result.files)));
    notes.insert(notes.end(), unmade.begin(), unmade.end());
    if (!notes.empty()) AfxMessageBox(Lines(notes));
    // The next start of the recorder completes these parts under other names.
    CStringArray originals = result.files;
    // Conversion changes only the last extension, so a name such as "a.part" plus the new
    // extension still counts as unfinished. Both lists therefore lose the same parts, and
    // `originals` isn't empty below if `files` isn't.
    for (CStringArray* const list : {&files, &originals}) std::erase_if(*list, IsUnfinished);
    if (files.empty()) return {};
    // Only the first file stands for all of them. The lambda holds copies, because after Cancel it
    // may still be waiting for the disk when this function has returned.
    const auto look = [=] {
        return FileExists(files.front())       ? files
               : FileExists(originals.front()) ? originals // A virus scanner has removed the new one.
                                               : CStringArray();
    };
    // After Cancel, the file may still be there.
    const CStringArray found = AskWithCancel(LoadText(IDS_PREPARING), look).value_or(files);
    // The lists differ only if the converted file has vanished and the recordings take its place.
    // If both are gone, the caller gets nothing, without this message.
    if (!found.empty() && found != files) AfxMessageBox(LoadTextWith(IDS_NEW_FILE_REMOVED, Lines(found)));
    return found;
}

CString DropOriginals(const CString& files, CStringArray originals, OutputFormat format)
{
    std::erase_if(originals, IsUnfinished); // Nothing was made from them yet.
    if (originals.empty()) return files;
    // An empty text means that the user has deleted the result, so only the recordings remain to
    // be dealt with.
    if (files.empty()) {
        DeleteOriginals(originals, format);
        return files;
    }
    const CStringArray made = SplitString(files, BetweenFiles);
    // Returns the recordings that must replace the missing files, or nothing if the editor can
    // keep its list.
    const CStringArray left = AskWithMessages([=] {
        const bool isProgram =
            std::ranges::any_of(made, [](const CString& file) { return HasFormat(file, OutputFormat::Exe); });
        // A recording may go only if the editor gets a program, or if a program with the same name
        // lies beside it. So the recording of a mere Flash movie stays.
        const auto isSafe = [&](const CString& original) {
            return isProgram || FileExists(WithoutExtension(original) + InfoOf(OutputFormat::Exe).extension);
        };
        const bool isMade = std::ranges::all_of(made, [](const CString& file) { return FileExists(file); });
        const CStringArray existing = Existing(originals);
        // A single missing file is enough to keep all recordings. If none of these exists either,
        // the list is empty and the editor gets its files unchanged.
        if (!isMade) return existing;
        for (const CString& original : existing)
            if (isSafe(original)) DeletePatiently(original);
        return CStringArray();
    });
    if (left.empty()) return files;
    AfxMessageBox(LoadTextWith(IDS_NEW_FILE_REMOVED, Lines(left)));
    return FilesForEditor(left);
}

bool IsUnfinished(const CString& file)
{
    // Recognizes the mark at the very end and before one further extension: "a.part" and
    // "a.part.mp4" are unfinished, "a.mp4" isn't.
    return file.ends_with(".part") || WithoutExtension(file).ends_with(".part");
}

// Windows allows no "|" in file names, so DropOriginals can split this text again without
// ambiguity.
CString FilesForEditor(std::span<const CString> files)
{
    return Joined(files, BetweenFiles);
}

CStringArray FilesOfRecording(const CString& recording)
{
    CStringArray files = PartsOf(recording);
    const CStringArray films = WebcamFilesOf(recording);
    files.insert(files.end(), films.begin(), films.end());
    return files;
}

CString AskPreviewer(const CStringArray& files, const CString& tempFolder)
{
    const CString previewer = GetModuleFolder() + "\\Player\\Previewer.exe";
    const CString resultFile = tempFolder + Format("\\%lu.prv", GetTickCount());
    CStringArray arguments = files;
    // The previewer expects the first part, then the result file, then the other parts: a and b
    // become a, result, b. There must be at least one file for this position to exist.
    arguments.insert(arguments.begin() + 1, resultFile);
    return AskWithMessages([&]() -> CString {
        if (!FileExists(previewer)) return {};
        // The name comes from a tick count and can recur. An old file would otherwise be read as
        // the answer if the previewer writes none.
        ForceDeleteFile(resultFile);
        const CHandle process = LaunchProgram(previewer, arguments);
        previewerProcess = GetProcessId(process);
        WaitForSingleObject(process, INFINITE);
        // Windows may give the ID of an ended process to another one, whose window ShowPreviewer
        // would then bring to the front.
        previewerProcess = 0;
        return ReadTextFile(resultFile);
    });
}

// Goes through the top-level windows from front to back and takes the first visible one of the
// previewer that has no owner.
bool ShowPreviewer()
{
    for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT)) {
        DWORD process = 0;
        GetWindowThreadProcessId(window, &process);
        // Windows with an owner are skipped, because the popup of the main window is looked up
        // below. A window that closes meanwhile leaves `process` at 0, which equals the ID of no
        // previewer, but it isn't visible any more.
        if (process != previewerProcess || !IsWindowVisible(window) || GetWindow(window, GW_OWNER)) continue;
        // The asynchronous call doesn't wait for the other process, which may be busy.
        if (IsIconic(window)) ShowWindowAsync(window, SW_RESTORE);
        BringToTop(window);
        // If the previewer has a dialog open, its main window is disabled, so the dialog must get
        // the focus.
        SetForegroundWindow(GetLastActivePopup(window));
        return true;
    }
    return false;
}

CString ObeyPreviewer(HWND owner, const CStringArray& files, const CString& answer, CString* webcamFilm)
{
    const CString& recording = files.front();
    CStringArray lines = SplitString(answer, "\n");
    // Makes sure that both lines exist: the answer "3" gives "3" and an empty text. Further lines
    // are dropped.
    lines.resize(2);
    const CString action = Trim(lines[0]), chosen = Trim(lines[1]);
    const auto is = [&](int code) { return action == Format("%d", code); };
    const CString unchanged = FilesForEditor(files);
    if (is(Delete)) {
        const std::optional<CStringArray> left =
            AskWithCancel(LoadText(IDS_CHANGING),
                          [=](const std::stop_token& stop) { return DeleteRecording(files, stop); });
        // No value means that the user cancelled, so the editor still gets the list.
        if (!left) return unchanged;
        if (!left->empty()) AfxMessageBox(LoadTextWith(IDS_NOT_DELETED, Lines(*left)));
        return {};
    }
    // An empty answer, as from a previewer that is missing or was simply closed, also ends here.
    if (!is(Convert) || chosen.empty()) return unchanged;
    CString film = webcamFilm && !webcamFilm->empty() ? *webcamFilm : WebcamFilmOf(recording);
    // Choosing the recording itself gives an empty target, as does Cancel, and both leave
    // everything as it was.
    const CString target = AskWithCancel(LoadText(IDS_PREPARING), [=] {
                               return IsSameFile(chosen, recording) ? "" : NameForWebcamFilm(chosen, film);
                           }).value_or("");
    // The previewer has already asked whether the file may be replaced.
    if (target.empty() || !AcceptsLosses(recording, target)) return unchanged;
    CStringArray result, sources;
    const bool isDone = RunWithProgress(owner, LoadText(IDS_CONVERTING), [&](const auto& onProgress) {
        // Must be asked before the conversion, which creates the target.
        const bool isReplaced = FileExists(target);
        sources = SourcesForConversion(files);
        // The conversion fills the progress up to ConversionShare, and the webcam film fills the
        // rest.
        result = ConvertParts(sources, target, PartOfWork(onProgress, 0, ConversionShare));
        if (result.empty()) return false;
        film = WebcamFilmFor(target, film, isReplaced, PartOfWork(onProgress, ConversionShare, 1));
        return true;
    });
    if (!isDone) {
        // Whoever has cancelled needs no message about a failure.
        if (!WasCancelled())
            AfxMessageBox(LoadText(IDS_CONVERSION_FAILED) + CauseOfFailedConversion(sources.front(), target));
        return unchanged;
    }
    if (webcamFilm && !webcamFilm->empty()) *webcamFilm = film;
    NoteName(chosen, target);
    const CString notes = (ConvertedDamagedSource ? "\n" + LoadText(IDS_SOURCE_WAS_DAMAGED) : "") +
                          FurtherParts(result) + TakeKeptFiles() +
                          LossesOfConversion(sources.front(), target);
    // Cuts off the line break with which the notes begin. Each piece above must therefore start
    // with one, since any of them can be the first.
    if (!notes.empty()) AfxMessageBox(notes.substr(1));
    return FilesForEditor(result);
}

CString RecoverRecordings(const CString& folder, const CStringArray& unfinishedFilms,
                          const CString& settingsFile, const std::stop_token& stop)
{
    CStringArray empty, incomplete;
    // After a stop request no title is accepted, so no further recording is begun and the rest
    // waits for the next start.
    const auto isOurs = [&](std::string_view title) {
        return !stop.stop_requested() && IsRecordingTitle(title);
    };
    // Says nothing about files that another program uses for a moment, or that are damaged: the user can't
    // help it.
    const auto noteFailure = [&](const CString& file) {
        const unsigned error = TakeWriteError();
        if (error && error != ERROR_SHARING_VIOLATION && !stop.stop_requested())
            incomplete.push_back(file + DescribeWriteError(error));
    };
    CStringArray files = RecoverUnfinishedRecordings(folder, settingsFile, isOurs, &empty, noteFailure);
    for (const CString& pictures : unfinishedFilms) {
        const WriteFaultScope ownWriteFaults;
        // The film isn't interrupted: another user records it into the same folder, or completes it.
        if (!CanBeReplaced(pictures) && GetLastError() == ERROR_SHARING_VIOLATION) continue;
        // There are three outcomes: the film is recovered, it is deleted because it has no
        // pictures, or its failure is noted. The check for a stop keeps a film whose recovery was
        // merely interrupted from being deleted as empty.
        if (const CString film = RecoverFilm(pictures, stop); !film.empty())
            files.push_back(film);
        else if (!stop.stop_requested() && DeleteFilmWithoutPictures(pictures))
            empty.push_back(pictures);
        else
            noteFailure(pictures);
    }
    // One message for each kind of outcome. If nothing happened, the joined text is empty and
    // there is nothing to tell.
    CStringArray news;
    if (!files.empty()) news.push_back(LoadText(IDS_RECORDING_RECOVERED) + "\n" + Lines(files));
    if (!empty.empty()) news.push_back(LoadText(IDS_RECORDING_WAS_EMPTY) + "\n" + Lines(empty));
    if (!incomplete.empty()) news.push_back(LoadText(IDS_RECORDING_NOT_COMPLETED) + "\n" + Lines(incomplete));
    return Lines(news);
}

CString LoadTextWith(int id, const CString& value)
{
    // The loaded text serves as the format, so it must have exactly one "%s", and a literal
    // percent sign in it must be doubled.
    return Format(LoadText(id).c_str(), value.c_str());
}
