/*
 * Hands the newest project content to a worker, which writes it. Save replaces the waiting content
 * under the lock but adds up the changed parts. The worker takes both, writes without the lock and
 * then notes the outcome, and failed parts return to `unsaved` for another attempt. The event
 * `settled` tells a waiting window that nothing is left to write or that a failure was reported.
 * The worker shares ownership of the job, so the job can outlive the saver.
 */
#include "editor/project/projectsaver.h"

#include <condition_variable>
#include <mutex>
#include <utility>

#include "common/files/paths.h"
#include "editor/project/notices.h"
#include "editor/project/resource.h"
#include "framework/resources.h"
#include "framework/writefault.h"

using namespace std::chrono_literals;

namespace {

constexpr ULONGLONG Patience = 5000; // in milliseconds

bool MayPass(unsigned error)
{
    return error == ERROR_SHARING_VIOLATION || error == ERROR_ACCESS_DENIED || error == ERROR_LOCK_VIOLATION;
}

// The user may have renamed a folder above the project. What else it contains has moved, too.
std::pair<CString, CString> WholeMove(CString former, CString folder)
{
    // Climbs while the last names agree and the old parent is gone. From C:\a\b to C:\c\b, with
    // C:\a gone, the result is C:\a and C:\c. If C:\a still exists, just b has moved.
    while (GetFileNameOfPath(former) == GetFileNameOfPath(folder)) {
        const CString above = GetFolderOfPath(former);
        if (above == former || IsFolder(above)) break;
        former = above;
        folder = GetFolderOfPath(folder);
    }
    return {former, folder};
}

} // namespace

struct ProjectSaver::Job
{
    explicit Job(ProjectFiles first) : files(std::move(first)), path(files.Path()) {}

    void Work(const std::stop_token& stop)
    {
        std::unique_lock guard(lock);
        while (wake.wait(guard, stop, [&] { return unsaved != 0; }) && !stop.stop_requested()) {
            if (SaveNewest(guard)) continue;
            // Cleared first, so that just a request made during the pause cuts it short.
            isUrgent = false;
            wake.wait_for(guard, stop, hasFailed ? 2s : 200ms, [&] { return isUrgent; });
        }
    }

    // Expects the lock to be held and returns with it held, but releases it while writing, so that
    // Save needn't wait for the disk.
    bool SaveNewest(std::unique_lock<std::mutex>& guard)
    {
        // Parts that Save adds during the write stay in `unsaved` for the next round.
        const unsigned parts = std::exchange(unsaved, 0);
        const CString former = path;
        const Content saved = content;
        const ClipBox clips = clipBox;
        for (const auto& [file, bytes] : std::exchange(taken, {})) files.TakeFile(file, bytes);
        isSaving = parts != PartFolder;
        guard.unlock();
        const WriteFaultScope ownWriteFaults;
        ProjectFiles::WriteResult result = files.Write(*saved, *clips, parts, cancelled.get_token());
        const bool isOtherVersion = result == ProjectFiles::ChangedElsewhere;
        // `files` switches to the other version just when its write succeeds. After a failure, the
        // next attempt starts from the old path.
        if (isOtherVersion) {
            ProjectFiles other(files.PathForOtherVersion());
            result = other.Write(*saved, *clips, parts);
            if (result == ProjectFiles::Written) files = std::move(other);
        }
        const bool isWrittenAgain = result == ProjectFiles::WrittenAgain;
        if (isWrittenAgain) result = ProjectFiles::Written;
        const unsigned error = TakeWriteError();
        const bool isRenamed = former != files.Path();
        // Found before locking, because WholeMove asks the disk. A new path for another version is
        // no move of folders.
        const auto move = isRenamed && !isOtherVersion
                              ? std::optional(WholeMove(GetFolderOfPath(former), files.Folder()))
                              : std::nullopt;
        guard.lock();
        isSaving = false;
        if (result != ProjectFiles::Written) {
            unsaved |= parts;
            NoteFailure(error);
            return false;
        }
        failingSince = 0;
        lastError = 0;
        hasFailed = false;
        if (std::exchange(reportsFailure, false)) report.clear(); // the user may not have seen it yet
        path = files.Path();
        if (move) moves.push_back(*move);
        if (isOtherVersion || isRenamed || isWrittenAgain)
            Tell(LoadText(isOtherVersion   ? IDS_CHANGED_ELSEWHERE
                          : isWrittenAgain ? IDS_FOLDER_WRITTEN_AGAIN
                                           : IDS_FOLDER_RENAMED) +
                 "\n" + path);
        // A Save may have added parts during the write, and then the wait goes on.
        if (!unsaved) SetEvent(settled);
        return true;
    }

    void NoteFailure(unsigned error)
    {
        lastError = error;
        const ULONGLONG now = GetTickCount64();
        if (!failingSince) failingSince = now;
        // A sharing violation is tried again silently and reported at the first attempt that fails
        // 5000 ms or more after the first failure. A full disk is reported at once. Later failures
        // in the same series stay silent.
        if (hasFailed || (MayPass(error) && now - failingSince < Patience)) return;
        hasFailed = true;
        Tell(LoadText(IDS_CHANGE_NOT_SAVED) + "\n" + path + DescribeWriteError(error));
        // Comes after Tell, which clears it.
        reportsFailure = true;
        SetEvent(settled);
    }

    void Tell(const CString& message)
    {
        report = message;
        reportsFailure = false;
        // The caller holds the lock, so a sent message could deadlock with a window that waits for
        // it. A posted one returns at once.
        for (const HWND view : views) PostMessageW(view, UWM_SAVE_REPORT, 0, 0);
    }

    std::mutex lock;
    std::condition_variable_any wake;
    ProjectFiles files; // only the worker uses it
    std::stop_source cancelled;

    // Protected by the lock.
    CString path, report;
    std::vector<std::pair<CString, CString>> moves; // see TakeMoves
    std::map<CString, CString> taken;               // see TakeFiles
    Content content;
    ClipBox clipBox;
    unsigned unsaved = 0; // ProjectParts
    std::vector<HWND> views;
    ULONGLONG failingSince = 0;
    unsigned lastError = 0;
    bool isSaving = false, hasFailed = false, isUrgent = false, reportsFailure = false;
    // Starts set, as nothing is unsaved yet, and keeps its state until it is changed explicitly.
    const CHandle settled{CreateEventW(nullptr, TRUE, TRUE, nullptr)};
};

ProjectSaver::ProjectSaver(ProjectFiles files) : job(std::make_shared<Job>(std::move(files))) {}

ProjectSaver& ProjectSaver::operator=(ProjectSaver&& other)
{
    End();
    job = std::exchange(other.job, nullptr);
    worker = std::move(other.worker);
    return *this;
}

// The commands that leave a project have already waited without blocking the windows. So this only takes time
// elsewhere.
void ProjectSaver::End()
{
    if (!worker.Handle()) return;
    WaitForSingleObject(job->settled, 2 * Patience);
    worker.RequestStop();
    worker.JoinOrGiveUp(100);
}

void ProjectSaver::Save(Content content, ClipBox clipBox, unsigned parts, std::vector<HWND> views)
{
    const std::lock_guard guard(job->lock);
    if (job->path.empty() || !parts) return;
    job->content = std::move(content);
    job->clipBox = std::move(clipBox);
    job->views = std::move(views);
    job->unsaved |= parts;
    job->isUrgent = true;
    // After a reported failure the event stays set, until Finish asks for another attempt or a
    // write succeeds.
    if (!job->hasFailed) ResetEvent(job->settled);
    job->wake.notify_one();
    if (!worker.Handle()) worker = CThread([job = job](std::stop_token stop) { job->Work(stop); });
}

void ProjectSaver::TakeFiles(const std::map<CString, CString>& found)
{
    const std::lock_guard guard(job->lock);
    // If a path is already waiting, its earlier bytes stay.
    job->taken.insert(found.begin(), found.end());
}

HANDLE ProjectSaver::Finish()
{
    const std::lock_guard guard(job->lock);
    // Begins a new series of failures, with its own 5000 ms of patience and its own message.
    if (std::exchange(job->hasFailed, false)) {
        job->failingSince = 0;
        job->isUrgent = true;
        job->wake.notify_one();
    }
    // The user may have cancelled an earlier wait by setting it.
    if (job->unsaved || job->isSaving) ResetEvent(job->settled);
    return job->settled;
}

void ProjectSaver::Cancel()
{
    // Needs no lock, and can't be undone for this job.
    job->cancelled.request_stop();
}

bool ProjectSaver::IsSaved() const
{
    const std::lock_guard guard(job->lock);
    return !job->unsaved && !job->isSaving;
}

unsigned ProjectSaver::LastError() const
{
    const std::lock_guard guard(job->lock);
    return job->lastError;
}

CString ProjectSaver::Path() const
{
    const std::lock_guard guard(job->lock);
    return job->path;
}

std::vector<std::pair<CString, CString>> ProjectSaver::TakeMoves()
{
    const std::lock_guard guard(job->lock);
    return std::exchange(job->moves, {});
}

CString ProjectSaver::TakeReport()
{
    const std::lock_guard guard(job->lock);
    return std::exchange(job->report, {});
}
