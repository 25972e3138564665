#include "recorder/tools/longwork.h"

#include <cmath>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/awake.h"
#include "common/system/waiting.h"
#include "framework/app.h"
#include "framework/filedraft.h"
#include "framework/inputpause.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "skin/windows/progressdialog.h"

namespace {

constexpr DWORD Moment = 250;

bool wasCancelled = false;

} // namespace

void WaitWithProgress(HWND owner, HANDLE worker, const CString& message,
                      const std::shared_ptr<JobProgress>& progress, bool showCancel)
{
    if (!WaitWhilePainting(worker, Moment)) {
        ProgressDialog window(owner);
        const InputPause pause; // ends before the window closes
        window.job = progress;
        window.message = message;
        window.showCancel = showCancel;
        if (window.Create()) window.ShowProgress(false, false);
        WaitForHandleWithMessages(worker);
    }
    progress->percent = 100;
}

bool RunWithProgress(HWND owner, const CString& message, const LongWork& work)
{
    const auto progress = std::make_shared<JobProgress>();
    ConvertedDamagedSource = false;
    TakeWriteFault(); // of earlier work
    bool isDone = false;
    const CThread worker([&](std::stop_token) {
        const LongJob job(StayAwake::Work, "A file is being written.");
        isDone = work([&](double part) {
            progress->percent = int(99 * part);
            // The next step may replace a file.
            while (progress->isAsking) Sleep(20);
            return !progress->isCancelled;
        });
    });
    WaitWithProgress(owner, worker.Handle(), message, progress, true);
    wasCancelled = progress->isCancelled;
    return isDone;
}

bool WasCancelled()
{
    return wasCancelled;
}

ProgressCallback PartOfWork(const ProgressCallback& whole, double from, double to)
{
    return [=](double part) { return whole(std::lerp(from, to, part)); };
}

bool WriteSafely(HWND owner, const CString& message, const CString& target, const FileWork& work)
{
    return RunWithProgress(owner, message, [&](const ProgressCallback& onProgress) {
        return WriteBeside(target, work, onProgress);
    });
}

bool WriteBeside(const CString& target, const FileWork& work, const ProgressCallback& onProgress)
{
    const CString folder = GetFolderOfPath(target);
    // Another program may be converting into the same folder.
    const CString own = DraftPath(folder + "\\work"),
                  unfinished = own + "\\result" + GetFileExtension(target);
    DeleteUnfinishedWork(folder);
    const bool isDone = NoteFailedWrite(CreateDirectoryW(WidePath(own).c_str(), nullptr)) &&
                        work(unfinished, onProgress) && onProgress(1) && KeepFinishedFile(unfinished, target);
    DeleteFolderTree(own);
    return isDone;
}

bool CopySafely(const CString& source, const CString& target, const ProgressCallback& onProgress,
                int64_t position, int64_t bytes)
{
    const FileSource file(source);
    bytes = std::min(bytes, file.Size() - position);
    PartFile copy(target);
    copy.Report(onProgress, bytes);
    return bytes > 0 && copy.Append(file, position, bytes) && onProgress(1) && copy.Commit();
}

void DeleteUnfinishedWork(const CString& folder)
{
    DeleteFolderTree(folder + "\\Vestrel.unfinished"); // of earlier versions
    for (const CString& name : ListSubfolders(folder, "~*"))
        if (const CString path = folder + "\\" + name; IsAbandonedDraft(path)) DeleteFolderTree(path);
    DeleteAbandonedDrafts(folder);
}

void ReportFailure(int text, const CString& file)
{
    const CString cause = TakeWriteFault();
    CString details = file.empty() || cause.empty() ? cause : "\n" + file + cause;
    // Only a failed write has a known cause, but this file could perhaps not be read.
    if (cause.empty() && text == IDS_NOT_CHANGED) details = "\n" + LoadText(IDS_MAY_BE_IN_USE);
    AfxMessageBox(LoadText(text) + details);
}

bool TellOutcome(bool isDone, int doneText, int failedText, const CString& losses)
{
    if (isDone)
        AfxMessageBox(LoadText(ConvertedDamagedSource ? IDS_SOURCE_WAS_DAMAGED : doneText) + TakeKeptFiles() +
                      losses);
    if (!isDone && !WasCancelled()) ReportFailure(failedText);
    return isDone;
}
