// The watchdog ends a test that stands still. Helpers whose wait has an end of its own tell it that they
// work.
#pragma once

#include <windows.h>
#include <atomic>

inline std::atomic<ULONGLONG> lastActivity = 0;

inline void NoteActivity()
{
    lastActivity = GetTickCount64();
}
