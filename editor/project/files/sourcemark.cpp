/*
 * Describes a media file by its size and a hash of up to 4096 bytes near its middle, and leaves
 * cloud placeholders of an unchanged size unopened.
 */
#include "editor/project/files/sourcemark.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "framework/file.h"

SourceMark ReadSourceMark(std::string_view path)
{
    const CHandle file = OpenFileHandle(
        path, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, OPEN_EXISTING);
    LARGE_INTEGER size{};
    if (!file || !GetFileSizeEx(file, &size) || size.QuadPart == 0) return {};
    // Some cameras write files of a fixed size, and the beginnings of all films are similar.
    char sample[4096];
    // With 10000 bytes the sample covers 904 to 5000; up to 8192 bytes it starts at 0.
    const LARGE_INTEGER middle{.QuadPart = std::max<int64_t>(size.QuadPart / 2 - int64_t(sizeof sample), 0)};
    const auto count = SetFilePointerEx(file, middle, nullptr, FILE_BEGIN)
                           ? ReadBytes(file, sample, sizeof sample)
                           : std::nullopt;
    if (!count) return {};
    SourceMark mark{size.QuadPart, 2166136261};
    for (size_t i = 0; i < *count; ++i) mark.sample = (mark.sample ^ uint8_t(sample[i])) * 16777619; // FNV-1a
    return mark;
}

SourceMark ReadSourceMark(std::string_view path, const SourceMark& known)
{
    // An empty mark counts as the same, so a placeholder without a mark isn't downloaded either.
    const bool isSame = !known.bytes || known.bytes == GetFileSizeByName(path);
    return isSame && IsOnlyInCloud(path) ? known : ReadSourceMark(path);
}
