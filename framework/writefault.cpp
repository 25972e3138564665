#include "framework/writefault.h"

#include <windows.h>

#include <mutex>
#include <utility>

#include "framework/wide.h"

static_assert(DiskIsFull == ERROR_DISK_FULL);

bool NoteFailedWrite(bool isWritten)
{
    if (!isWritten) LastWriteError = GetLastError();
    return isWritten;
}

static std::mutex keptFilesLock;
static CString keptFiles;

void NoteKeptFile(const CString& path)
{
    const std::lock_guard guard(keptFilesLock);
    keptFiles += "\nThe new file is kept as \"" + path + "\".";
}

CString TakeKeptFiles()
{
    const std::lock_guard guard(keptFilesLock);
    return std::exchange(keptFiles, {});
}

CString DescribeWriteError(unsigned error)
{
    switch (error) {
    case 0:
        return {};
    case ERROR_DISK_FULL:
    case ERROR_HANDLE_DISK_FULL:
        return "\nThe disk is full.";
    case ERROR_PATH_NOT_FOUND:
    case ERROR_ALREADY_EXISTS: // a file has the name of the folder
        return "\nIts folder does not exist.";
    case ERROR_ACCESS_DENIED:
    case ERROR_SHARING_VIOLATION:
    case ERROR_LOCK_VIOLATION:
        return "\nThe file or its folder is read-only, or in use by another program.";
    }
    wchar_t text[256] = {};
    FormatMessageW(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0, text,
                   std::size(text), nullptr);
    CString line = Narrow(text);
    while (line.ends_with('\n') || line.ends_with('\r')) line.pop_back();
    return line.empty() ? Format("\nWindows' error %u", error) : "\n" + line;
}

CString TakeWriteFault()
{
    return DescribeWriteError(LastWriteError.exchange(0)) + TakeKeptFiles();
}
