#include "tests/support/fulldisk.h"

#include <io.h>

#include <utility>

#include "common/files/paths.h"
#include "framework/wide.h"
#include "media/engine/ffmpeg.h"
#include "recfile/writing/partfile.h"
#include "tests/support/libraryimports.h"

static const CString FFmpeg = Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR);
static decltype(&WriteFile) systemWrite, recordingWrite;
static decltype(&_write) libraryWrite;
static CString fullFolder;
static int64_t room = 0;

static bool HasRoom(HANDLE file, const OVERLAPPED* place, DWORD count)
{
    LARGE_INTEGER position{};
    if (place)
        position.QuadPart = int64_t(place->OffsetHigh) << 32 | place->Offset;
    else
        SetFilePointerEx(file, {}, &position, FILE_CURRENT);
    wchar_t path[MAX_PATH * 2] = {};
    return position.QuadPart + count <= room || GetFileType(file) != FILE_TYPE_DISK ||
           GetFinalPathNameByHandleW(file, path, std::size(path), 0) >= std::size(path) ||
           Narrow(path).find("\\" + fullFolder + "\\") == CString::npos;
}

static BOOL WINAPI WriteToFullDisk(HANDLE file, LPCVOID data, DWORD count, LPDWORD written,
                                   LPOVERLAPPED place)
{
    if (HasRoom(file, place, count)) return systemWrite(file, data, count, written, place);
    if (written) *written = 0;
    SetLastError(ERROR_DISK_FULL);
    return FALSE;
}

// Some C libraries don't know the error of a full disk.
static int LibraryWriteToFullDisk(int file, const void* data, unsigned count)
{
    if (HasRoom(reinterpret_cast<HANDLE>(_get_osfhandle(file)), nullptr, count))
        return libraryWrite(file, data, count);
    errno = EINVAL;
    return -1;
}

FullDisk::FullDisk(const CString& folder, int64_t bytes)
{
    fullFolder = GetFileNameOfPath(folder);
    room = bytes;
    systemWrite = &WriteFile;
    libraryWrite = &_write;
    ReplaceImports(nullptr, systemWrite, &WriteToFullDisk);
    recordingWrite = std::exchange(PartFile::WriteCall, &WriteToFullDisk);
    ReplaceImports(FFmpeg.c_str(), libraryWrite, &LibraryWriteToFullDisk);
}

FullDisk::~FullDisk()
{
    PartFile::WriteCall = recordingWrite;
    ReplaceImports(nullptr, &WriteToFullDisk, systemWrite);
    ReplaceImports(FFmpeg.c_str(), &LibraryWriteToFullDisk, libraryWrite);
}
