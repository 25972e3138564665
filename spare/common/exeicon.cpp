#include "spare/common/exeicon.h"

#include <windows.h>
#include <cstdint>
#include <cstring>

#include "framework/file.h"
#include "framework/wide.h"

namespace {

#pragma pack(push, 1)
struct IconDirectory
{
    uint16_t reserved, type, count;
};
// The description of a picture in icon files and programs, which differs only in the picture's location.
struct IconPicture
{
    uint8_t width, height, colors, reserved;
    uint16_t planes, bitsPerPixel;
    uint32_t bytes;
};
struct IconFileStart
{
    IconDirectory directory;
    IconPicture picture;
    uint32_t offset;
};
struct IconGroup
{
    IconDirectory directory;
    IconPicture picture;
    uint16_t id;
};
#pragma pack(pop)
static_assert(sizeof(IconFileStart) == 22 && sizeof(IconGroup) == 20);

constexpr uint16_t IconId = 1;

} // namespace

bool ReplaceExeIcon(std::string_view program, std::string_view iconFile)
{
    std::optional<CString> file = ReadWholeFile(iconFile);
    IconFileStart start;
    if (!file || file->size() < sizeof start) return false;
    std::memcpy(&start, file->data(), sizeof start);
    if (start.directory.type != 1 || !start.directory.count || !start.picture.bytes ||
        uint64_t(start.offset) + start.picture.bytes > file->size())
        return false;

    IconGroup group{start.directory, start.picture, IconId};
    group.directory.count = 1;
    const HANDLE update = BeginUpdateResourceW(WidePath(program).c_str(), FALSE);
    if (!update) return false;
    const WORD neutral = MAKELANGID(LANG_NEUTRAL, SUBLANG_NEUTRAL);
    const bool set =
        UpdateResourceW(update, RT_GROUP_ICON, MAKEINTRESOURCEW(IconId), neutral, &group, sizeof group) &&
        UpdateResourceW(update, RT_ICON, MAKEINTRESOURCEW(IconId), neutral, file->data() + start.offset,
                        start.picture.bytes);
    return EndUpdateResourceW(update, !set) && set;
}
