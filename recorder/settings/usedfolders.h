// Remembers the folders in which recordings were made. A crash may have left an unfinished one in any of
// them, and the user may have chosen another folder since.
#pragma once

#include "framework/text.h"

// Both use a file in the recorder's writable folder. The list starts with the latest folder.
CStringArray ListUsedFolders(const CString& settingsFolder);
void NoteUsedFolder(const CString& settingsFolder, const CString& folder);
