/*
 * Turns a temporary recording into the target of the export. Deliver writes the quizzes to a side
 * file, appends them to the recording, and then gives it the target's name or packs it with the
 * player. A failed step throws, so no later one runs, and Deliver catches this to keep the
 * recording under another name.
 */
#include "editor/render/export/exportedrecording.h"

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "editor/places.h"
#include "editor/render/export/exportwriter.h"
#include "framework/filedraft.h"
#include "framework/writefault.h"
#include "recfile/writing/partfile.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/editing/selfplayingexe.h"

ExportedRecording::ExportedRecording(const CString& target)
    : target(target), workPath(DraftPath(GetFolderOfPath(target) + "\\film.wqn"))
{
}

ExportedRecording::~ExportedRecording()
{
    for (const CString& path : {workPath, PartFile::NameFor(workPath), QuizPath()}) ForceDeleteFile(path);
}

void ExportedRecording::Deliver(std::vector<QuizItem> quizzes,
                                const std::function<void(double part)>& onProgress) const
{
    std::ranges::stable_sort(quizzes, {}, &QuizItem::startMs);
    try {
        if (!quizzes.empty() && !WriteQuizItems(QuizPath(), quizzes)) Fail();
        if (!AppendQuizTrailer(workPath, QuizPath())) Fail();
        // The executable is built from the working file, which stays behind for the destructor to
        // delete.
        if (HasExtension(target, ".exe")) return Pack(onProgress);
        onProgress(1);
        if (!KeepFinishedFile(workPath, target)) Fail();
    } catch (ExportFailure& failure) {
        // The film already has a lasting name then, so it isn't kept a second time.
        if (failure.isFilmKept) throw;
        // If "talk.exe" can't be built, the recording is offered as "talk.wqn" in the same folder.
        const CString kept = UnusedPath(GetFolderOfPath(target) + "\\" + GetFileTitleOfPath(target) + ".wqn");
        if (KeepFinishedFile(workPath, kept))
            failure.message += "\nThe recording itself is kept as \"" + kept + "\".";
        failure.message += TakeKeptFiles();
        throw;
    }
}

void ExportedRecording::Pack(const std::function<void(double part)>& onProgress) const
{
    const CString folder = Places().programFolder + "\\Recorder";
    const CString environment = folder + "\\PlayerEnv.dat", player = folder + "\\Player\\WqzPlayer.exe";
    for (const CString& part : {environment, player})
        if (!FileExists(part)) FailToWrite(target, "\"" + part + "\" is missing.");
    const auto progress = [&](double part) {
        onProgress(part);
        return true;
    };
    if (!BuildSelfPlayingExe(target, {environment, workPath}, player, progress)) Fail();
}

void ExportedRecording::Fail(RecordingError error) const
{
    // Must be noted first, because FailToWrite takes the noted error to choose its message.
    if (error == RecordingError::TooLong) NoteWriteError(RecordingIsFull);
    FailToWrite(target);
}
