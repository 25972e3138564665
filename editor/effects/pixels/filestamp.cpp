/*
 * Remembers the size and write time of files in a map that one mutex guards. A lookup that the map
 * can't answer reads the disk without holding the lock, so other threads can go on meanwhile.
 */
#include "editor/effects/pixels/filestamp.h"

#include <bit>
#include <map>
#include <mutex>

#include "framework/wide.h"

namespace {

std::mutex lock;
std::map<CString, FileStamp> known;
int timesForgotten = 0;

} // namespace

FileStamp ReadFileStamp(const CString& path)
{
    WIN32_FILE_ATTRIBUTE_DATA file;
    if (path.empty() || !GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &file))
        return {};
    return {uint64_t(file.nFileSizeHigh) << 32 | file.nFileSizeLow,
            std::bit_cast<uint64_t>(file.ftLastWriteTime)};
}

FileStamp KnownFileStamp(const CString& path)
{
    std::unique_lock guard(lock);
    if (const auto found = known.find(path); found != known.end()) return found->second;
    const int before = timesForgotten;
    guard.unlock(); // the disk may be slow
    const FileStamp stamp = ReadFileStamp(path);
    guard.lock();
    // A stamp read before ForgetFileStamps ran meanwhile is returned but not kept, because it may
    // be outdated.
    if (stamp != FileStamp() && timesForgotten == before) known[path] = stamp;
    return stamp;
}

void ForgetFileStamps()
{
    const std::lock_guard guard(lock);
    known.clear();
    ++timesForgotten;
}

void ForgetFileStamp(const CString& path)
{
    const std::lock_guard guard(lock);
    known.erase(path);
}
