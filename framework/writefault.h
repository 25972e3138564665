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

// Returns the cause as a line to add to a message, such as "\nThe disk is full.", and forgets it. Returns an
// empty text if no write has failed since the last call.
CString TakeWriteFault();
