/*
 * Runs a function on a new thread, with COM initialised and with the write fault record that the
 * creating thread passes on. The object keeps the handle and the stop source. It either joins the
 * thread or moves the handle to a list of released threads, from which JoinReleased takes them one
 * by one to wait for them.
 */
#include "framework/thread.h"

#include <objbase.h>
#include <process.h>

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "framework/writefault.h"

namespace {

struct Start
{
    std::function<void(std::stop_token)> work;
    std::stop_token stop;
    std::shared_ptr<WriteFaults> writeFaults;
};

unsigned __stdcall RunThread(void* start)
{
    const std::unique_ptr<Start> own(static_cast<Start*>(start));
    const WriteFaultScope writeFaults(own->writeFaults);
    const HRESULT com = CoInitializeEx(nullptr, COINIT_MULTITHREADED);
    // The exchange moves the function into a temporary, which is destroyed with all its captures
    // at the end of this statement. Captured COM objects are thus released before CoUninitialize.
    std::exchange(own->work, nullptr)(own->stop);
    if (SUCCEEDED(com)) CoUninitialize();
    return 0;
}

// The handles of the released threads that may still be running. The list is never destroyed, because such a
// thread may release another one while the program ends.
struct ReleasedThreads
{
    void Add(CHandle thread)
    {
        const std::lock_guard guard(lock);
        // Drops the handles of threads that have ended, so that the list doesn't grow with each
        // release.
        std::erase_if(threads, [](HANDLE old) { return WaitForSingleObject(old, 0) == WAIT_OBJECT_0; });
        threads.push_back(std::move(thread));
    }
    CHandle TakeLast()
    {
        const std::lock_guard guard(lock);
        if (threads.empty()) return {};
        CHandle last = std::move(threads.back());
        threads.pop_back();
        return last;
    }

    std::mutex lock;
    std::vector<CHandle> threads;
};

ReleasedThreads& Released()
{
    static ReleasedThreads& released = *new ReleasedThreads;
    return released;
}

} // namespace

CThread::CThread(std::function<void(std::stop_token)> work) : stop(std::stop_source())
{
    auto start = std::make_unique<Start>(std::move(work), stop.get_token(), WriteFaultScope::Record());
    handle.Reset(HANDLE(_beginthreadex(nullptr, 0, RunThread, start.get(), 0, nullptr)));
    // The new thread now owns the start data and deletes it. If no thread has started, the
    // unique_ptr still deletes it here.
    if (handle) (void)start.release();
}

CThread& CThread::operator=(CThread&& other)
{
    // The old thread must have ended before its handle and stop source are replaced, as in the
    // destructor.
    RequestStop();
    Join();
    stop = std::move(other.stop);
    handle = std::move(other.handle);
    return *this;
}

CThread::~CThread()
{
    RequestStop();
    Join();
}

void CThread::Join()
{
    if (!handle) return;
    WaitForSingleObject(handle, INFINITE);
    handle.Reset();
}

void CThread::Release()
{
    RequestStop();
    // Leaves this handle empty, so the destructor has nothing to wait for.
    if (handle) Released().Add(std::exchange(handle, {}));
}

void CThread::JoinOrGiveUp(DWORD milliseconds)
{
    if (handle) WaitForSingleObject(handle, milliseconds);
    Release();
}

bool CThread::JoinReleased(DWORD milliseconds)
{
    const ULONGLONG start = GetTickCount64();
    while (CHandle thread = Released().TakeLast()) {
        // The timeout counts for all threads together: of 1000 ms, 300 have passed, so the next
        // wait gets 700. The minimum keeps the difference from falling below 0.
        const ULONGLONG passed = std::min<ULONGLONG>(GetTickCount64() - start, milliseconds);
        const DWORD left = milliseconds == INFINITE ? INFINITE : DWORD(milliseconds - passed);
        if (WaitForSingleObject(thread, left) == WAIT_OBJECT_0) continue;
        // The thread goes back into the list, so that a later call can wait for it again.
        Released().Add(std::move(thread));
        return false;
    }
    return true;
}
