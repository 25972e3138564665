/*
 * Keeps the last error code of Windows and some lines about kept files for each job, and turns
 * them into the text of a message. A thread-local pointer leads to the innermost scope, whose
 * record the calling thread uses; all threads without a scope share one record. Code that writes
 * files notes causes and lines there, and code that reports to the user takes them, which also
 * clears them. Threads can share a record, so the code is atomic and the text has a lock.
 */
#include "framework/writefault.h"

#include <windows.h>

#include <atomic>
#include <mutex>
#include <utility>

#include "framework/wide.h"

static_assert(DiskIsFull == ERROR_DISK_FULL && FileIsTooLarge == ERROR_FILE_TOO_LARGE);

struct WriteFaults
{
    std::atomic<unsigned> lastError = 0;
    std::mutex lock;
    CString keptFiles; // protected by the lock
};

// The scopes of a thread form a chain through `outer`. They must end on the thread that created
// them and in reverse order, or this would point to a scope that is gone.
static thread_local const WriteFaultScope* innermost = nullptr;

WriteFaultScope::WriteFaultScope() : WriteFaultScope(std::make_shared<WriteFaults>()) {}

WriteFaultScope::WriteFaultScope(std::shared_ptr<WriteFaults> record)
    : record(std::move(record)), outer(std::exchange(innermost, this))
{
}

WriteFaultScope::~WriteFaultScope()
{
    innermost = outer;
}

// Returns a shared pointer by value, so the caller can go on using the record even if the scope
// ends meanwhile.
std::shared_ptr<WriteFaults> WriteFaultScope::Record()
{
    // The record of the window's thread is never destroyed, because other threads may end later.
    static const auto& ofWindows = *new std::shared_ptr(std::make_shared<WriteFaults>());
    return innermost ? innermost->record : ofWindows;
}

void NoteWriteError(unsigned error)
{
    WriteFaultScope::Record()->lastError = error;
}

bool NoteFailedWrite(bool isWritten)
{
    // The error code must be read before another call to Windows can replace it. A success changes
    // nothing, so an earlier cause is kept.
    if (!isWritten) NoteWriteError(GetLastError());
    return isWritten;
}

unsigned CauseOfFailedWrite(int64_t start, int64_t end)
{
    const DWORD error = GetLastError();
    const bool isFull = error == ERROR_DISK_FULL || error == ERROR_HANDLE_DISK_FULL;
    // A write from 4,294,000,000 to 4,295,000,000 crosses 4,294,967,295, so the size of the file
    // is named as the cause. If the write starts beyond this border, the disk evidently allows
    // such files and is really full.
    return isFull && start <= UINT32_MAX && end > UINT32_MAX ? FileIsTooLarge : error;
}

unsigned TakeWriteError()
{
    // Reads and clears in one step, so an error that another thread notes in between isn't lost.
    return WriteFaultScope::Record()->lastError.exchange(0);
}

void NoteLine(const CString& line)
{
    // Declared before the guard and therefore destroyed after it, so the mutex still exists when
    // it is unlocked.
    const auto record = WriteFaultScope::Record();
    const std::lock_guard guard(record->lock);
    record->keptFiles += "\n" + line;
}

void NoteKeptFile(const CString& path)
{
    NoteLine("The new file is kept as \"" + path + "\".");
}

void NoteRenamedFile(const CString& path, const CString& renamed)
{
    NoteLine("\"" + path + "\" belonged to the replaced file, and is now \"" + renamed + "\".");
}

CString TakeKeptFiles()
{
    const auto record = WriteFaultScope::Record();
    const std::lock_guard guard(record->lock);
    return std::exchange(record->keptFiles, {});
}

CString DescribeWriteError(unsigned error)
{
    switch (error) {
    case 0:
    case ERROR_CANCELLED: // by the user
        return {};
    case ERROR_DISK_FULL:
    case ERROR_HANDLE_DISK_FULL:
        return "\nThe disk is full.";
    case ERROR_FILE_TOO_LARGE:
        return "\nA file on this disk can have at most 4 GB. Please choose another disk.";
    case RecordingIsFull:
        return "\nA recording can have at most 2 GB and 262,144 frames.";
    case FlashMovieIsFull:
        return "\nAn SWF film can have at most 2 GB and 32,767 different pictures. MP4 has no such limit.";
    case ERROR_PATH_NOT_FOUND:
    case ERROR_ALREADY_EXISTS: // a file has the name of the folder
        return "\nIts folder does not exist, or its disk is not connected.";
    case ERROR_INVALID_NAME:
        return "\nIts disk doesn't allow a file with this name.";
    case ERROR_FILE_NOT_FOUND: // Windows' answer in a protected folder
        return "\nWindows may protect this folder. Please allow this program to write there: "
               "Windows Security, Ransomware protection.";
    case VirusWasFound:
    case VirusWasDeleted:
        return "\nA virus scanner has removed the new file. Please allow it there, or choose another format, "
               "such as MP4.";
    case ERROR_ACCESS_DENIED:
    case ERROR_SHARING_VIOLATION:
    case ERROR_LOCK_VIOLATION:
        return "\nThe file or its folder is read-only, or in use by another program.";
    }
    // Stays empty if Windows has no text for the code or the text doesn't fit. Then the number is
    // shown instead.
    wchar_t text[256] = {};
    FormatMessageW(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0, text,
                   std::size(text), nullptr);
    CString line = Narrow(text);
    while (line.ends_with('\n') || line.ends_with('\r')) line.pop_back();
    return line.empty() ? Format("\nWindows' error %u", error) : "\n" + line;
}

CString TakeWriteFault()
{
    return DescribeWriteError(TakeWriteError()) + TakeKeptFiles();
}
