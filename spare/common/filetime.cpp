#include "spare/common/filetime.h"

#include "common/files/fileaccess.h"

CString FileTimeToText(const FILETIME& time)
{
    SYSTEMTIME utc{}, local{};
    FileTimeToSystemTime(&time, &utc);
    SystemTimeToTzSpecificLocalTime(nullptr, &utc, &local);
    return Format("%d-%d-%d %d:%d:%d", local.wYear, local.wMonth, local.wDay, local.wHour, local.wMinute,
                  local.wSecond);
}

std::optional<FileTimeTexts> GetFileTimeTexts(std::string_view path)
{
    const CHandle file = OpenFileForRead(path);
    FILETIME created, lastAccess, lastWrite;
    if (!file || !GetFileTime(file, &created, &lastAccess, &lastWrite)) return {};
    return FileTimeTexts{FileTimeToText(created), FileTimeToText(lastAccess), FileTimeToText(lastWrite)};
}
