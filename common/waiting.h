// Waits during which the windows of the calling thread stay alive: they paint, and their buttons and timers work.
// Messages from WM_USER on stay in the queue until the wait is over, and so does the program's end. Disable the
// command that waits: the user can press it again.
#pragma once

#include <windows.h>
#include <cstdint>
#include <functional>

#include "framework/text.h"

// Whether the condition came true in time; it is looked at twenty times a second. INFINITE has no end.
bool WaitWithMessages(const std::function<bool()>& condition, DWORD milliseconds);

void WaitForHandleWithMessages(HANDLE handle);

// Until no program of that name runs; a time of 0 has no end.
bool WaitForProcessExit(std::string_view name, DWORD milliseconds);
// Until the file is there with at least that many bytes.
bool WaitForFileSize(std::string_view path, uint64_t bytes, DWORD milliseconds);
