#include "spare/common/drives.h"

#include <cstdio>

#include "common/files/drives.h"
#include "framework/file.h"
#include "framework/wide.h"

CStringArray ListDrivesWithTypes()
{
    static const char* const names[] = {"未知设备", "",     "可移动式磁盘", "硬盘",
                                        "网络磁盘", "光驱", "虚拟RAM磁盘"};
    CStringArray drives;
    for (char letter : ListDriveLetters({0, 1, 2, 3, 4, 5, 6}))
        drives.push_back(
            Format("%c:\\    %s", letter, names[GetDriveTypeW(Wide(Format("%c:\\", letter)).c_str())]));
    return drives;
}

char GetSystemDriveLetter()
{
    wchar_t folder[MAX_PATH] = L"C";
    GetSystemDirectoryW(folder, MAX_PATH);
    return char(folder[0]);
}

static bool Control(HANDLE device, DWORD code, void* input = nullptr, DWORD inputSize = 0,
                    void* output = nullptr, DWORD outputSize = 0)
{
    DWORD returned;
    return DeviceIoControl(device, code, input, inputSize, output, outputSize, &returned, nullptr);
}

static CHandle OpenDevice(const CString& name, DWORD access)
{
    return OpenFileHandle("\\\\.\\" + name, access, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
}

int GetDriveDeviceNumber(char letter)
{
    const CHandle volume = OpenDevice(Format("%c:", letter), 0);
    STORAGE_DEVICE_NUMBER number;
    const bool known =
        volume && Control(volume, IOCTL_STORAGE_GET_DEVICE_NUMBER, nullptr, 0, &number, sizeof number);
    if (known) return int(number.DeviceNumber);
    std::fprintf(stderr, "IOCTL_STORAGE_GET_DEVICE_NUMBER Error: %ld\n", GetLastError());
    return -1;
}

CString ListFixedDriveLettersOfDisk(int disk)
{
    CString letters = ListDriveLetters({DRIVE_FIXED});
    std::erase_if(letters, [disk](char letter) { return GetDriveDeviceNumber(letter) != disk; });
    return letters;
}

std::optional<DISK_GEOMETRY> GetPhysicalDiskGeometry(int disk)
{
    const CHandle device = OpenDevice(Format("PhysicalDrive%d", disk), 0);
    DISK_GEOMETRY geometry;
    if (!device || !Control(device, IOCTL_DISK_GET_DRIVE_GEOMETRY, nullptr, 0, &geometry, sizeof geometry))
        return {};
    return geometry;
}

bool EjectVolume(std::string_view drive)
{
    const CHandle volume = OpenDevice(CString(drive), GENERIC_READ | GENERIC_WRITE);
    PREVENT_MEDIA_REMOVAL allow{FALSE};
    return volume && Control(volume, FSCTL_LOCK_VOLUME) && Control(volume, FSCTL_DISMOUNT_VOLUME) &&
           Control(volume, IOCTL_STORAGE_MEDIA_REMOVAL, &allow, sizeof allow) &&
           Control(volume, IOCTL_STORAGE_EJECT_MEDIA);
}
