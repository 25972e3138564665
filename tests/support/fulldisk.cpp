/*
 * Replaces WriteFile in this program and _write in FFmpeg's avformat library with functions that
 * first ask FittingBytes how much of a write stays below the limit. The folder, the limit and the
 * original functions are shared by the whole program, so one FullDisk may exist at a time.
 */
#include "tests/support/fulldisk.h"

#include <io.h>

#include <algorithm>

#include "common/files/paths.h"
#include "framework/wide.h"
#include "media/engine/ffmpeg.h"
#include "tests/support/libraryimports.h"

static const CString FFmpeg = Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR);
static decltype(&WriteFile) systemWrite;
static decltype(&_write) libraryWrite;
static CString fullFolder;
static int64_t room = 0;

// Returns how many of these bytes the file can take.
static DWORD FittingBytes(HANDLE file, const OVERLAPPED* place, DWORD count)
{
    LARGE_INTEGER position{};
    // An overlapped write brings its own position. Otherwise, it starts at the file pointer, which
    // a move by 0 returns.
    if (place)
        position.QuadPart = int64_t(place->OffsetHigh) << 32 | place->Offset;
    else
        SetFilePointerEx(file, {}, &position, FILE_CURRENT);
    wchar_t path[MAX_PATH * 2] = {};
    // With room for 1000 bytes, a write of 300 at 900 can place 100, and one at 1200 none.
    const DWORD fitting = DWORD(std::clamp<int64_t>(room - position.QuadPart, 0, count));
    const bool isInFolder = fitting < count && GetFileType(file) == FILE_TYPE_DISK &&
                            GetFinalPathNameByHandleW(file, path, std::size(path), 0) < std::size(path) &&
                            Narrow(path).find("\\" + fullFolder + "\\") != CString::npos;
    return isInFolder ? fitting : count;
}

static BOOL WINAPI WriteToFullDisk(HANDLE file, LPCVOID data, DWORD count, LPDWORD written,
                                   LPOVERLAPPED place)
{
    const DWORD fitting = FittingBytes(file, place, count);
    // Writes the part that fits before it fails, and written tells its size.
    if (!systemWrite(file, data, fitting, written, place)) return FALSE;
    if (fitting == count) return TRUE;
    SetLastError(ERROR_DISK_FULL);
    return FALSE;
}

// Some C libraries don't know the error of a full disk.
static int LibraryWriteToFullDisk(int file, const void* data, unsigned count)
{
    if (FittingBytes(reinterpret_cast<HANDLE>(_get_osfhandle(file)), nullptr, count) == count)
        return libraryWrite(file, data, count);
    errno = EINVAL;
    return -1;
}

FullDisk::FullDisk(const CString& folder, int64_t bytes)
{
    fullFolder = GetFileNameOfPath(GetFolderOfPath(folder)) + "\\" + GetFileNameOfPath(folder);
    room = bytes;
    // Must be saved before the imports change, since the replacements call them.
    systemWrite = &WriteFile;
    libraryWrite = &_write;
    ReplaceImports(nullptr, systemWrite, &WriteToFullDisk);
    ReplaceImports(FFmpeg.c_str(), libraryWrite, &LibraryWriteToFullDisk);
}

FullDisk::~FullDisk()
{
    ReplaceImports(nullptr, &WriteToFullDisk, systemWrite);
    ReplaceImports(FFmpeg.c_str(), &LibraryWriteToFullDisk, libraryWrite);
}
