// Drives and their disks. A type is one of Windows' DRIVE_ values.
#pragma once

#include <windows.h>
#include <winioctl.h>
#include <initializer_list>
#include <optional>

#include "framework/text.h"

CStringArray ListDrives();          // the optical ones, such as "D:\    "
CStringArray ListDrivesWithTypes(); // all, the type in words behind the blanks
CString ListDriveLetters(std::initializer_list<UINT> types);
bool IsDriveOfType(std::string_view path, UINT type);
char GetSystemDriveLetter();
float GetDiskFreeMB(std::string_view folder);

// The disk that a drive lies on, or -1 with a message on the standard error stream.
int GetDriveDeviceNumber(char letter);
CString ListFixedDriveLettersOfDisk(int disk);
std::optional<DISK_GEOMETRY> GetPhysicalDiskGeometry(int disk);
bool EjectVolume(std::string_view drive); // "D:"
