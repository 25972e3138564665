/*
 * Simulates a disconnected disk by replacing file functions in the import tables of the executable
 * and of FFmpeg's avformat library. Opening a file in the folder fails and uses up an attempt,
 * while reading from one fails and marks its handle as lost until it is closed. The folder, the
 * counter and the saved functions are global, so two LostDisk objects must not exist at the same
 * time.
 */
#include "tests/support/lostdisk.h"

#include <io.h>

#include <atomic>
#include <mutex>
#include <set>

#include "common/files/paths.h"
#include "framework/wide.h"
#include "media/engine/ffmpeg.h"
#include "tests/support/libraryimports.h"

static const CString FFmpeg = Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR);
static decltype(&CreateFileW) systemOpen;
static decltype(&ReadFile) systemRead;
static decltype(&CloseHandle) systemClose;
static decltype(&_read) libraryRead;
static decltype(&_close) libraryClose;

static CString lostFolder;
static std::atomic<int> attemptsLeft = 0; // 0: it is connected
static std::mutex lock;
static std::set<HANDLE> lostFiles; // protected by the lock

// Marks a handle that is used while the disk is away, then answers from the set. A marked handle
// stays lost after the disk is back, but one that nobody read meanwhile goes on working.
static bool IsLost(HANDLE file)
{
    const std::lock_guard held(lock);
    wchar_t path[MAX_PATH * 2] = {};
    if (attemptsLeft > 0 && GetFileType(file) == FILE_TYPE_DISK &&
        GetFinalPathNameByHandleW(file, path, std::size(path), 0) < std::size(path) &&
        Narrow(path).find(lostFolder) != CString::npos)
        lostFiles.insert(file);
    return lostFiles.contains(file);
}

// The next file that is opened can get the same handle.
static void Forget(HANDLE file)
{
    const std::lock_guard held(lock);
    lostFiles.erase(file);
}

static HANDLE WINAPI OpenOnLostDisk(LPCWSTR path, DWORD access, DWORD share, LPSECURITY_ATTRIBUTES security,
                                    DWORD disposition, DWORD flags, HANDLE model)
{
    if (attemptsLeft > 0 && Narrow(path).find(lostFolder) != CString::npos) {
        // With 2 attempts, the first two calls fail and the third reaches the system.
        --attemptsLeft;
        SetLastError(ERROR_PATH_NOT_FOUND);
        return INVALID_HANDLE_VALUE;
    }
    return systemOpen(path, access, share, security, disposition, flags, model);
}

static BOOL WINAPI ReadFromLostDisk(HANDLE file, LPVOID data, DWORD count, LPDWORD read, LPOVERLAPPED place)
{
    if (!IsLost(file)) return systemRead(file, data, count, read, place);
    SetLastError(ERROR_DEVICE_NOT_CONNECTED);
    return FALSE;
}

static BOOL WINAPI CloseLostFile(HANDLE file)
{
    // This must precede the close. Afterwards, another thread could already have got the same
    // handle for a new file, and its mark would be erased.
    Forget(file);
    return systemClose(file);
}

static int LibraryReadFromLostDisk(int file, void* data, unsigned count)
{
    if (!IsLost(HANDLE(_get_osfhandle(file)))) return libraryRead(file, data, count);
    errno = EIO;
    return -1;
}

static int LibraryCloseLostFile(int file)
{
    // The descriptor has a handle only while it is open, so this also comes before the close.
    Forget(HANDLE(_get_osfhandle(file)));
    return libraryClose(file);
}

LostDisk::LostDisk(const CString& folder, int attempts)
{
    lostFolder = "\\" + GetFileNameOfPath(GetFolderOfPath(folder)) + "\\" + GetFileNameOfPath(folder) + "\\";
    attemptsLeft = attempts;
    // The hooks call these pointers, so they must be set before the first import is replaced.
    systemOpen = &CreateFileW;
    systemRead = &ReadFile;
    systemClose = &CloseHandle;
    libraryRead = &_read;
    libraryClose = &_close;
    ReplaceImports(nullptr, systemOpen, &OpenOnLostDisk);
    ReplaceImports(nullptr, systemRead, &ReadFromLostDisk);
    ReplaceImports(nullptr, systemClose, &CloseLostFile);
    ReplaceImports(FFmpeg.c_str(), libraryRead, &LibraryReadFromLostDisk);
    ReplaceImports(FFmpeg.c_str(), libraryClose, &LibraryCloseLostFile);
}

LostDisk::~LostDisk()
{
    // The tables now contain the hooks, so these are what the search must look for.
    ReplaceImports(nullptr, &OpenOnLostDisk, systemOpen);
    ReplaceImports(nullptr, &ReadFromLostDisk, systemRead);
    ReplaceImports(nullptr, &CloseLostFile, systemClose);
    ReplaceImports(FFmpeg.c_str(), &LibraryReadFromLostDisk, libraryRead);
    ReplaceImports(FFmpeg.c_str(), &LibraryCloseLostFile, libraryClose);
    lostFiles.clear();
}

void LostDisk::Connect()
{
    attemptsLeft = 0;
}

bool LostDisk::IsConnected() const
{
    return attemptsLeft == 0;
}
