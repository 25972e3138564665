// Runs long work with a progress window, which isn't shown for short work. All tools use it to write their
// files.
#pragma once

#include <functional>
#include <memory>

#include "common/system/progress.h"
#include "framework/progresscallback.h"
#include "framework/wnd.h"

// Waits for a thread that reports its progress. Meanwhile, the owner doesn't react to clicks.
void WaitWithProgress(HWND owner, HANDLE worker, const CString& message,
                      const std::shared_ptr<JobProgress>& progress, bool showCancel = false);

// Callbacks get the progress from 0 to 1 and return whether to continue. This one converts the progress of a
// step to that of the whole work.
ProgressCallback PartOfWork(const ProgressCallback& whole, double from, double to);

// Runs on a worker thread. `onProgress` doesn't return while the user is asked whether to cancel. So call it
// directly before a file is replaced.
using LongWork = std::function<bool(const ProgressCallback& onProgress)>;
bool RunWithProgress(HWND owner, const CString& message, const LongWork& work);
// Returns whether the user has cancelled the last work of RunWithProgress.
bool WasCancelled();

// Work that creates a file. It writes to a temporary folder next to the target and may leave other files
// there. Only a complete result replaces the target, which may therefore be the source.
using FileWork = std::function<bool(const CString& unfinished, const ProgressCallback& onProgress)>;
[[nodiscard]] bool WriteSafely(HWND owner, const CString& message, const CString& target,
                               const FileWork& work);
// Does the same on the calling thread without a window.
[[nodiscard]] bool WriteBeside(const CString& target, const FileWork& work,
                               const ProgressCallback& onProgress);
// Copies this many bytes of the source, or everything from the position on, and replaces an existing target.
[[nodiscard]] bool CopySafely(const CString& source, const CString& target,
                              const ProgressCallback& onProgress, int64_t position = 0,
                              int64_t bytes = INT64_MAX);
// Deletes temporary files that WriteBeside left in the folder because the program was ended.
void DeleteUnfinishedWork(const CString& folder);

// Shows the text and, if a file couldn't be written, the cause. Pass the file to name it, too, if the user
// hasn't chosen it.
void ReportFailure(int text, const CString& file = {});
// Shows one of the two texts, or none after Cancel. If the source was damaged, the text says so. After
// success, what TakeKeptFiles returns and the losses follow the text. Returns `isDone`.
bool TellOutcome(bool isDone, int doneText, int failedText, const CString& losses = {});
