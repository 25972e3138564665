// A thread that is joined by its owner: the destructor asks it to stop and waits. Use CWnd::Post to pass its
// results to a window. It may use COM, in the multithreaded apartment.
#pragma once

#include <functional>
#include <stop_token>

#include "framework/handles.h"

class CThread
{
public:
    CThread() = default;
    explicit CThread(std::function<void(std::stop_token)> work);
    CThread(CThread&&) = default;
    CThread& operator=(CThread&& other);
    ~CThread();

    void RequestStop() { stop.request_stop(); }
    void Join();
    // For work that may hang in a driver: after this time it continues alone, so it must own all it uses.
    void JoinOrGiveUp(DWORD milliseconds);
    bool IsRunning() const { return handle && WaitForSingleObject(handle, 0) == WAIT_TIMEOUT; }
    // Returns the handle, for waits during which the windows keep working.
    HANDLE Handle() const { return handle; }

private:
    std::stop_source stop{std::nostopstate};
    CHandle handle;
};
