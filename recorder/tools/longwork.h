// Long work behind the progress window, which does not show for what is done in a moment, and the one way in
// which the tools write a file.
#pragma once

#include <functional>

#include "framework/progresscallback.h"
#include "framework/wnd.h"

// For a thread that reports in ProgressPercent. The owner takes no clicks meanwhile.
void WaitWithProgress(HWND owner, HANDLE worker, const CString& message, bool showCancel = false);

// For a step that is this stretch of the whole.
ProgressCallback PartOfWork(const ProgressCallback& whole, double from, double to);

// The work runs on a thread of its own. ProgressCancelled says afterwards whether the user has cancelled it.
using LongWork = std::function<bool(const ProgressCallback& onProgress)>;
bool RunWithProgress(HWND owner, const CString& message, const LongWork& work);

// The same for work that makes a file. It writes into a folder of its own beside the target, where it may
// leave anything. Only a complete result takes the target's name, so that may be the file that is read.
using FileWork = std::function<bool(const CString& unfinished, const ProgressCallback& onProgress)>;
bool WriteSafely(HWND owner, const CString& message, const CString& target, const FileWork& work);
// The same on the caller's thread, without a window.
bool WriteBeside(const CString& target, const FileWork& work, const ProgressCallback& onProgress);
// So many bytes of the source, or all from the position on, in the place of an older target.
bool CopySafely(const CString& source, const CString& target, const ProgressCallback& onProgress,
                int64_t position = 0, int64_t bytes = INT64_MAX);
// Removes what WriteBeside has left in the folder when the program was ended in the middle of it.
void DeleteUnfinishedWork(const CString& folder);

// Shows one of the two texts, or none after Cancel. Work on a damaged source is not called a success. Returns
// `isDone`.
bool TellOutcome(bool isDone, int doneText, int failedText);
