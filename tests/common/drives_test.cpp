#include "common/files/drives.h"
#include "spare/common/drives.h"

#include <gtest/gtest.h>
#include <algorithm>

#include "tests/support/libraryimports.h"

TEST(Drives, OfThisComputer)
{
    const char system = GetSystemDriveLetter();
    EXPECT_EQ(system, 'C');
    EXPECT_TRUE(IsDriveOfType("C:\\windows", DRIVE_FIXED));
    EXPECT_FALSE(IsDriveOfType("C:\\windows", DRIVE_CDROM));
    EXPECT_NE(ListDriveLetters({DRIVE_FIXED}).find('C'), CString::npos);
    EXPECT_EQ(ListDriveLetters({}), "");
    const CStringArray drives = ListDrivesWithTypes();
    EXPECT_EQ(std::ranges::count(drives, "C:\\    硬盘"), 1);
    EXPECT_EQ(ListDrives().size(), ListDriveLetters({DRIVE_CDROM}).size());

    ULARGE_INTEGER free;
    ASSERT_TRUE(GetDiskFreeSpaceExW(L"C:\\", nullptr, nullptr, &free));
    EXPECT_NEAR(GetDiskFreeMB("C:\\windows").value(), double(free.QuadPart) / 1048576, 2000);
    EXPECT_EQ(GetDiskFreeMB("C:\\nothing here"), std::nullopt);

    // An administrator may have limited the space of each user.
    const auto wholeDisk = &GetDiskFreeSpaceExW;
    decltype(&GetDiskFreeSpaceExW) limited = [](LPCWSTR, ULARGE_INTEGER* own, ULARGE_INTEGER*,
                                                ULARGE_INTEGER* all) -> BOOL {
        if (own) own->QuadPart = 3 << 20;
        if (all) all->QuadPart = 900 << 20;
        return TRUE;
    };
    ASSERT_TRUE(ReplaceImports(nullptr, wholeDisk, limited));
    EXPECT_EQ(GetDiskFreeMB("C:\\windows"), 3);
    ReplaceImports(nullptr, limited, wholeDisk);

    testing::internal::CaptureStderr();
    EXPECT_EQ(GetDriveDeviceNumber('!'), -1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "IOCTL_STORAGE_GET_DEVICE_NUMBER Error: 2\n");
}
