// Finds the folder where a program keeps its files. Windows does not redirect the writes of a 64-bit program.
#pragma once

#include "framework/text.h"

// Creates a file to find out, because only that respects all access rights and read-only drives.
bool TakesFiles(const CString& folder);

// Returns the program's folder if files can be created there. Otherwise, and in "C:\Program Files", where
// only administrators can do so, creates and returns "Vestrel\NAME" in the user's local application data.
CString FindWritableFolder(const CString& programFolder, const CString& name);

// Returns the folder "Vestrel" in one of the user's own folders, such as CSIDL_MYVIDEO, where the user finds
// it and backups include it. It may be missing, as on a network drive that isn't connected.
CString FolderForUser(int place);
// Creates and returns the same folder, or returns an empty text if it can't be used.
CString MakeFolderForUser(int place);

// A file on a phone or in a ZIP archive has no path. If the user chooses one, Windows copies it into its
// cache, and deletes the copy after some weeks.
bool IsLentByWindows(const CString& path);
// Moves such a copy to the user's videos and returns its new path, or the old one after a failure.
CString KeepLentFile(const CString& path);
