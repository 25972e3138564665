// Waits during which the windows of the calling thread stay alive: they paint, and their buttons and timers
// work, and what CWnd::Post sends arrives. Other messages from WM_USER on stay in the queue until the wait is
// over, and so does the program's end.
// Disable the command that waits: the user can press it again.
#pragma once

#include <windows.h>
#include <cstdint>
#include <functional>

#include "framework/text.h"

// Each says whether what it waits for came in time; INFINITE has no end.
//
// The condition is looked at twenty times a second.
bool WaitWithMessages(const std::function<bool()>& condition, DWORD milliseconds);
// False at once without a handle, as after a program that did not start.
bool WaitForHandleWithMessages(HANDLE handle, DWORD milliseconds = INFINITE);
// Up to twenty seconds, until the path appears.
bool WaitForFile(std::string_view path);
// Until the file is there with at least that many bytes.
bool WaitForFileSize(std::string_view path, uint64_t bytes, DWORD milliseconds);
