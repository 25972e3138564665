// A thread that is joined by its owner: the destructor asks it to stop and waits. Use CWnd::Post to pass its
// results to a window. It may use COM, in the multithreaded apartment.
//
// A window must not wait for work that uses files or devices, because they may not respond. It releases such
// a thread, or keeps the object that owns the thread in a BackgroundPtr.
#pragma once

#include <functional>
#include <memory>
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
    // Asks the thread to stop and returns at once. The thread ends alone, so it must own all it uses.
    void Release();
    // For work that may hang in a driver: releases the thread after this time.
    void JoinOrGiveUp(DWORD milliseconds);
    // Waits until all released threads have ended. Returns false after the timeout.
    static bool JoinReleased(DWORD milliseconds);
    bool IsRunning() const { return handle && WaitForSingleObject(handle, 0) == WAIT_TIMEOUT; }
    // Returns the handle, for waits during which the windows keep working.
    HANDLE Handle() const { return handle; }

private:
    std::stop_source stop{std::nostopstate};
    CHandle handle;
};

// Owns an object whose destructor waits for threads, files or devices. The object is destroyed on a released
// thread, so it must not use anything that its owner destroys. It can use CWnd::Poster.
struct DeleteInBackground
{
    template<class Object>
    void operator()(Object* object) const
    {
        CThread([last = std::shared_ptr<Object>(object)](std::stop_token) mutable {
            last.reset();
        }).Release();
    }
};
template<class Object>
using BackgroundPtr = std::unique_ptr<Object, DeleteInBackground>;

template<class Object, class... Arguments>
BackgroundPtr<Object> MakeBackground(Arguments&&... arguments)
{
    return BackgroundPtr<Object>(new Object(std::forward<Arguments>(arguments)...));
}
