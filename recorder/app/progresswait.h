// Waits for long work behind the progress window. It does not show for work that is done in a moment.
#pragma once

#include <functional>

#include "framework/wnd.h"

// For a thread that reports in ProgressPercent. The owner takes no clicks meanwhile.
void WaitWithProgress(HWND owner, HANDLE worker, const CString& message, bool showCancel = false);

// The work runs on a thread of its own. It tells how far it is, from 0 to 1, and is answered whether to go
// on. ProgressCancelled says afterwards whether the user has cancelled it.
using LongWork = std::function<bool(const std::function<bool(double)>& goOn)>;
bool RunWithProgress(HWND owner, const CString& message, const LongWork& work);
