// The watchdog ends a test that makes no progress. Functions that wait for something else and have their own
// timeout call NoteActivity meanwhile.
#pragma once

#include <windows.h>
#include <atomic>

inline std::atomic<ULONGLONG> lastActivity = 0;

inline void NoteActivity()
{
    lastActivity = GetTickCount64();
}
