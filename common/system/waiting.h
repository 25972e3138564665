// Waits while the windows of the calling thread keep working: they repaint, buttons and timers react, and
// functions from CWnd::Post run. Other messages from WM_USER on, and the request to quit the program, stay
// in the queue until the wait is over. Disable the command that waits, because the user could start it
// again.
#pragma once

#include <windows.h>
#include <cstdint>
#include <functional>
#include <optional>

#include "framework/text.h"
#include "framework/thread.h"

// Waits for this time.
void PauseWithMessages(DWORD milliseconds);

// These functions return whether the event happened in time. INFINITE waits without limit.
//
// Checks the condition twenty times a second.
bool WaitWithMessages(const std::function<bool()>& condition, DWORD milliseconds);
// Returns false immediately for a null handle, such as that of a program that didn't start.
bool WaitForHandleWithMessages(HANDLE handle, DWORD milliseconds = INFINITE);
// Meanwhile, the windows only repaint. Clicks, keys, timers and functions from CWnd::Post stay in the queue,
// so that nothing can begin that changes what the caller works on, and the user's input isn't lost.
bool WaitWhilePainting(HANDLE handle, DWORD milliseconds = INFINITE);

// Calls the function on another thread, and returns its result. Use it for questions to a disk that may not
// respond, such as whether a file exists.
template<class Question>
auto AskWithMessages(const Question& question,
                     bool (&wait)(HANDLE, DWORD milliseconds) = WaitForHandleWithMessages)
{
    std::optional<decltype(question())> answer;
    const CThread worker([&](std::stop_token) { answer = question(); });
    wait(worker.Handle(), INFINITE);
    return answer ? std::move(*answer) : question(); // the thread may not have started
}
