/*
 * Makes FFmpeg's reads of chosen files wait. A HeldFile enters the ID of its file in a shared map
 * and, if the map was empty, replaces _read in the avformat library. Reading threads then stay in
 * ReadWhenReleased until Release erases the entry, and AwaitReader watches the counts that they
 * raise.
 */
#include "tests/support/heldfile.h"

#include <gtest/gtest.h>

#include <io.h>

#include <map>

#include "framework/file.h"
#include "media/engine/ffmpeg.h"
#include "media/engine/libraries.h"
#include "tests/support/libraryimports.h"
#include "tests/support/waiting.h"

namespace {

const CString FFmpeg = Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR);

struct HeldFiles
{
    std::mutex lock;
    std::map<uint64_t, int> waiting; // how many threads have waited for each file
} held;

uint64_t IdOf(HANDLE file)
{
    // The index is the same for a path and a handle, so both can be compared. It stays 0 on
    // failure, which the constructor reports.
    BY_HANDLE_FILE_INFORMATION facts{};
    GetFileInformationByHandle(file, &facts);
    return uint64_t(facts.nFileIndexHigh) << 32 | facts.nFileIndexLow;
}

uint64_t IdOf(const CString& path)
{
    const DWORD everything = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    return IdOf(OpenFileHandle(path, FILE_READ_ATTRIBUTES, everything, OPEN_EXISTING));
}

int ReadWhenReleased(int file, void* data, unsigned count)
{
    std::unique_lock guard(held.lock);
    if (!held.waiting.empty()) {
        const uint64_t id = IdOf(HANDLE(_get_osfhandle(file)));
        if (held.waiting.contains(id)) ++held.waiting[id];
        // The lock is free during the sleep, or Release could never erase the entry. The loop ends
        // with it locked again.
        for (; held.waiting.contains(id); guard.lock()) {
            guard.unlock();
            Sleep(5);
        }
    }
    guard.unlock();
    return _read(file, data, count);
}

} // namespace

// Only replaces the function while files are held, because other tests replace it, too.
HeldFile::HeldFile(const CString& path) : id(IdOf(path))
{
    EXPECT_EQ(InitFFmpegLibraries(), 0);
    const std::lock_guard guard(held.lock);
    EXPECT_TRUE(id && (!held.waiting.empty() || ReplaceImports(FFmpeg.c_str(), &_read, &ReadWhenReleased)));
    held.waiting[id] = 0;
}

void HeldFile::AwaitReader()
{
    WaitUntil("a thread that reads the file", [this] {
        const std::lock_guard guard(held.lock);
        return held.waiting[id] > readers;
    });
    const std::lock_guard guard(held.lock);
    // If 2 reads have waited by now, the next call needs a third.
    readers = held.waiting[id];
}

void HeldFile::Release()
{
    const std::lock_guard guard(held.lock);
    // A second call, such as the destructor's, erases nothing and leaves the import alone.
    if (held.waiting.erase(id) && held.waiting.empty())
        ReplaceImports(FFmpeg.c_str(), &ReadWhenReleased, &_read);
}
