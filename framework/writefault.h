// Remembers why a file couldn't be written, for the message that the user gets. Deleting the incomplete file
// makes room again, so this can't be found out later.
//
// Jobs that run at the same time have separate records, so that no message names the cause of other work. A
// new thread uses the record of the thread that starts it, unless it creates a WriteFaultScope.
#pragma once

#include <cstdint>
#include <memory>

#include "framework/text.h"

struct WriteFaults;

// While it exists, the functions below use another record on this thread and on the threads that it starts.
class WriteFaultScope
{
public:
    WriteFaultScope(); // uses a new record, for a job that reports its own failures
    explicit WriteFaultScope(std::shared_ptr<WriteFaults> record);
    WriteFaultScope(const WriteFaultScope&) = delete;
    ~WriteFaultScope();

    static std::shared_ptr<WriteFaults> Record(); // of the calling thread

private:
    const std::shared_ptr<WriteFaults> record;
    const WriteFaultScope* const outer;
};

// The functions that write files call these two after a failure, with the error code of Windows.
void NoteWriteError(unsigned error);
// Notes the last error if the call that returned this result has just failed. Returns the result.
bool NoteFailedWrite(bool isWritten);
// Returns the error code of a write between these positions that has just failed. FAT32 reports a full disk
// if a file would grow beyond 4 GB.
unsigned CauseOfFailedWrite(int64_t start, int64_t end);
// Returns the error code of the last failure, or 0, and forgets it.
unsigned TakeWriteError();

constexpr unsigned DiskIsFull = 112, FileIsTooLarge = 223;
// From a virus scanner. The compiler's headers lack them.
constexpr unsigned VirusWasFound = 225, VirusWasDeleted = 226;
// Windows leaves these numbers to programs. Some formats limit the size of a file.
constexpr unsigned RecordingIsFull = 1 << 29, FlashMovieIsFull = RecordingIsFull + 1;

// Remembers the new name of a finished file that couldn't replace its target.
void NoteKeptFile(const CString& path);
// Remembers the new name of a file that belonged to a replaced one.
void NoteRenamedFile(const CString& path, const CString& renamed);
// Remembers another line about such files.
void NoteLine(const CString& line);
// Returns a line for each of these files, to add to a message, and forgets them.
CString TakeKeptFiles();

// Returns a line for a message, such as "\nThe disk is full.", and an empty text for 0.
CString DescribeWriteError(unsigned error);
// Returns the cause of the last failure in this form, followed by the kept files, and forgets both. Returns
// an empty text if no write has failed since the last call.
CString TakeWriteFault();
