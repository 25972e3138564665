#include "framework/thread.h"

#include <objbase.h>
#include <process.h>
#include <memory>
#include <utility>

namespace {

struct Start
{
    std::function<void(std::stop_token)> work;
    std::stop_token stop;
};

unsigned __stdcall RunThread(void* start)
{
    const std::unique_ptr<Start> own(static_cast<Start*>(start));
    const HRESULT com = CoInitializeEx(nullptr, COINIT_MULTITHREADED);
    std::exchange(own->work, nullptr)(own->stop);
    if (SUCCEEDED(com)) CoUninitialize();
    return 0;
}

} // namespace

CThread::CThread(std::function<void(std::stop_token)> work) : stop(std::stop_source())
{
    auto start = std::make_unique<Start>(std::move(work), stop.get_token());
    handle.Reset(HANDLE(_beginthreadex(nullptr, 0, RunThread, start.get(), 0, nullptr)));
    if (handle) (void)start.release();
}

CThread& CThread::operator=(CThread&& other)
{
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

void CThread::JoinOrGiveUp(DWORD milliseconds)
{
    if (handle) WaitForSingleObject(handle, milliseconds);
    handle.Reset();
}
