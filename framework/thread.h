// A thread that its owner joins: the destructor asks it to stop and waits. Its results reach a window by
// CWnd::Post. It may use COM, in the apartment that all workers share.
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
    // For work that may hang in a driver. What it uses must be its own: it goes on alone when the time is up.
    void JoinOrGiveUp(DWORD milliseconds);
    bool IsRunning() const { return handle && WaitForSingleObject(handle, 0) == WAIT_TIMEOUT; }
    // For waits that keep windows alive.
    HANDLE Handle() const { return handle; }

private:
    std::stop_source stop{std::nostopstate};
    CHandle handle;
};
