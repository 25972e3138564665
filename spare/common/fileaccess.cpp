#include "spare/common/fileaccess.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/wide.h"

bool AppendBufferToFile(std::string_view path, const void* data, size_t count)
{
    return WriteFileAt(path, data, count, -1);
}

size_t ReadFileChunk(CHandle& file, std::string_view path, void* buffer, size_t count, int64_t position)
{
    if (!file)
        file = OpenFileForRead(path, position);
    else if (position > 0 && !SetFilePointerEx(file, {.QuadPart = position}, nullptr, FILE_BEGIN))
        file.Reset();
    if (!file) return 0;
    const auto read = ReadBytes(file, buffer, count);
    if (!read) file.Reset();
    return read.value_or(0);
}

bool CreateEmptyFile(std::string_view path)
{
    return bool(OpenFileHandle(path, GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE,
                               CREATE_ALWAYS));
}

bool CopyFileBytes(std::string_view target, int64_t targetPosition, std::string_view source,
                   int64_t sourceOffset, int64_t count)
{
    sourceOffset = std::max<int64_t>(sourceOffset, 0);
    const CHandle from = OpenFileForRead(source, sourceOffset);
    if (!from) return false;
    count = std::min(count, GetFileSizeByName(source) - sourceOffset);
    if (count <= 0) return true;
    const CHandle to = OpenFileForWrite(target, targetPosition);
    if (!to) return false;

    std::vector<uint8_t> block(size_t(std::min<int64_t>(count, 20 << 20)));
    while (count > 0) {
        const auto read =
            ReadBytes(from, block.data(), size_t(std::min<int64_t>(count, int64_t(block.size()))));
        if (!read || !*read || WriteBytes(to, block.data(), *read) < *read) return false;
        count -= int64_t(*read);
    }
    return SetEndOfFile(to);
}

bool CopyFileTail(std::string_view target, std::string_view source, int64_t targetPosition,
                  int64_t sourceOffset)
{
    const int64_t size = GetFileSizeByName(source);
    if (sourceOffset < 0 || sourceOffset >= size) return false;
    return CopyFileBytes(target, targetPosition < 0 ? -1 : targetPosition, source, sourceOffset,
                         size - sourceOffset);
}

bool DeleteFilesInFolder(std::string_view folder, std::string_view pattern)
{
    bool all = true;
    for (const CString& name : ListFilesInFolder(folder, pattern))
        all &= bool(DeleteFileW(WidePath(CString(folder) + "\\" + name).c_str()));
    return all;
}

CString GetModuleTitle()
{
    return GetFileTitleOfPath(GetModulePath());
}
