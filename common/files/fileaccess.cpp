#include "common/files/fileaccess.h"

#include <algorithm>

#include "framework/file.h"
#include "framework/memoryshare.h"
#include "framework/wide.h"

static bool MoveTo(HANDLE file, int64_t position)
{
    LARGE_INTEGER distance;
    distance.QuadPart = std::max<int64_t>(position, 0);
    return SetFilePointerEx(file, distance, nullptr, position == -1 ? FILE_END : FILE_BEGIN);
}

static CHandle OpenAt(std::string_view path, int64_t position, DWORD access, DWORD disposition)
{
    CHandle file = OpenFileHandle(path, access, FILE_SHARE_READ | FILE_SHARE_WRITE, disposition);
    if (file && !MoveTo(file, position)) file.Reset();
    return file;
}

CHandle OpenFileForRead(std::string_view path, int64_t position)
{
    return OpenAt(path, position, GENERIC_READ, OPEN_EXISTING);
}

CHandle OpenFileForWrite(std::string_view path, int64_t position)
{
    return OpenAt(path, position, GENERIC_READ | GENERIC_WRITE, OPEN_ALWAYS);
}

static int64_t SizeOf(HANDLE file)
{
    LARGE_INTEGER size;
    return file && GetFileSizeEx(file, &size) ? size.QuadPart : 0;
}

// Opens a file for a short moment, even if another program is replacing it.
static CHandle OpenForALook(std::string_view path, DWORD access)
{
    const DWORD everything = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    return OpenFileHandle(path, access, everything, OPEN_EXISTING);
}

size_t ReadFileAt(std::string_view path, void* buffer, size_t count, int64_t position)
{
    const CHandle file = OpenForALook(path, GENERIC_READ);
    return file && MoveTo(file, position) ? ReadBytes(file, buffer, count).value_or(0) : 0;
}

std::vector<uint8_t> LoadFileToBuffer(std::string_view path)
{
    return ReadFileAlloc(path, 0);
}

std::vector<uint8_t> ReadFileAlloc(std::string_view path, int64_t offset)
{
    std::vector<uint8_t> content;
    const CHandle file = OpenForALook(path, GENERIC_READ);
    const int64_t size = SizeOf(file);
    const MemoryShare memory(size - offset);
    if (offset < 0 || offset >= size || !memory || !MoveTo(file, offset)) return content;
    content.resize(size_t(size - offset));
    content.resize(ReadBytes(file, content.data(), content.size()).value_or(0));
    return content;
}

bool WriteFileAt(std::string_view path, const void* data, size_t count, int64_t position)
{
    CHandle file;
    return WriteFileChunk(file, path, data, count, position);
}

bool WriteFileChunk(CHandle& file, std::string_view path, const void* data, size_t count, int64_t& position)
{
    if (!file) file = OpenFileForWrite(path, position);
    if (!file) return false;
    const size_t written = WriteBytes(file, data, count);
    position += int64_t(written);
    return written == count;
}

int64_t GetFileSizeByName(std::string_view path)
{
    return SizeOf(OpenForALook(path, FILE_READ_ATTRIBUTES));
}

bool IsOnlyInCloud(std::string_view path)
{
    constexpr DWORD recallOnDataAccess = 0x400000; // FILE_ATTRIBUTE_RECALL_ON_DATA_ACCESS
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && attributes & recallOnDataAccess;
}

bool ForceDeleteFile(std::string_view path)
{
    SetFileAttributesW(WidePath(path).c_str(), FILE_ATTRIBUTE_NORMAL);
    return DeleteFileW(WidePath(path).c_str());
}
