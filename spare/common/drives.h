// Tells more about drives and disks, and ejects them.
#pragma once

#include <windows.h>
#include <winioctl.h>
#include <optional>

#include "framework/text.h"

CStringArray ListDrivesWithTypes(); // all drives, each followed by its type in words
char GetSystemDriveLetter();

// Returns the number of the disk that holds the drive. Returns -1 after a failure and reports it on stderr.
int GetDriveDeviceNumber(char letter);
CString ListFixedDriveLettersOfDisk(int disk);
// Returns nothing if Windows can't tell.
std::optional<DISK_GEOMETRY> GetPhysicalDiskGeometry(int disk);
bool EjectVolume(std::string_view drive); // "D:"
