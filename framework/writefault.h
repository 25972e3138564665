// Remembers why a file couldn't be written, for the message that the user gets. Deleting the incomplete file
// makes room again, so this can't be found out later.
#pragma once

#include <atomic>

#include "framework/text.h"

// The last error code of Windows. The functions that write files set it.
inline std::atomic<unsigned> LastWriteError = 0;

// Keeps the error code if the call that returned this result has just failed. Returns the result.
bool NoteFailedWrite(bool isWritten);

constexpr unsigned DiskIsFull = 112;

// Remembers the new name of a finished file that couldn't replace its target.
void NoteKeptFile(const CString& path);
// Returns a line for each of these files, to add to a message, and forgets them.
CString TakeKeptFiles();

// Returns a line for a message, such as "\nThe disk is full.", and an empty text for 0.
CString DescribeWriteError(unsigned error);
// Returns the cause of the last failure in this form, followed by the kept files, and forgets both. Returns
// an empty text if no write has failed since the last call.
CString TakeWriteFault();
