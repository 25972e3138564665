#include "spare/common/lockedfile.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "framework/file.h"

namespace {

// Includes the rest of the file and everything that others might append.
constexpr int64_t everything = INT64_MAX / 2;

// Locks a part of the file, starting at the current position.
class FileLock
{
public:
    FileLock(HANDLE file, int64_t length) : file(file), length(std::max<int64_t>(length, 1))
    {
        SetFilePointerEx(file, start, &start, FILE_CURRENT);
        range.Offset = start.LowPart;
        range.OffsetHigh = DWORD(start.HighPart);
        held = LockFileEx(file, LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, DWORD(this->length),
                          DWORD(this->length >> 32), &range);
    }
    FileLock(const FileLock&) = delete;
    ~FileLock()
    {
        if (held) UnlockFileEx(file, 0, DWORD(length), DWORD(length >> 32), &range);
    }
    explicit operator bool() const { return held; }
    // The length may have changed before the file was locked.
    bool IsAtEnd() const
    {
        LARGE_INTEGER size;
        return GetFileSizeEx(file, &size) && size.QuadPart == start.QuadPart;
    }

private:
    HANDLE file;
    LARGE_INTEGER start{};
    int64_t length;
    OVERLAPPED range{};
    bool held;
};

LockedAccess Result(bool done)
{
    return done ? LockedAccess::Done : LockedAccess::Failed;
}

} // namespace

LockedAccess WriteFileAtLocked(std::string_view path, const void* data, size_t count, int64_t position,
                               bool cut)
{
    const CHandle file = OpenFileForWrite(path, position);
    if (!file) return LockedAccess::Failed;
    const FileLock lock(file, cut ? everything : int64_t(count));
    if (!lock || (position == -1 && !lock.IsAtEnd())) return LockedAccess::Busy;
    return Result(WriteBytes(file, data, count) == count && (!cut || SetEndOfFile(file)));
}

LockedAccess ReadFileAtLocked(std::string_view path, void* buffer, size_t count, size_t& read, int64_t offset)
{
    const CHandle file = OpenFileForRead(path, offset);
    if (!file) return LockedAccess::Failed;
    const FileLock lock(file, int64_t(count));
    if (!lock) return LockedAccess::Busy;
    const auto bytes = ReadBytes(file, buffer, count);
    read = bytes.value_or(0);
    return Result(bytes.has_value());
}

LockedAccess ClearFileLocked(std::string_view path)
{
    const CHandle file = OpenFileForWrite(path);
    if (!file) return LockedAccess::Failed;
    const FileLock lock(file, everything);
    return lock ? Result(SetEndOfFile(file)) : LockedAccess::Busy;
}

CString ReadTextFileLocked(std::string_view path)
{
    const CHandle file = OpenFileForRead(path);
    const FileLock lock(file, everything);
    CString text(lock ? size_t(GetFileSizeByName(path)) : 0, '\0');
    text.resize(ReadBytes(file, text.data(), text.size()).value_or(0));
    text.resize(std::min(text.size(), text.find('\0')));
    return text;
}
