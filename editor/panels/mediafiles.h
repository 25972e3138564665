// Helpers for the pages that list media files.
#pragma once

#include <optional>

#include "common/files/filedialogs.h"

CStringArray ChooseMediaFiles(HWND owner);
CStringArray ChooseLibraryFiles(HWND owner); // offers a filter for each type of file

// Asks the user before a downloaded file makes Windows log on to other computers. Nothing is asked if there
// are no such paths.
bool MayContactOthers(const CStringArray& paths);

CString MediaTypeName(const CString& path); // "Video", "Audio" or "Image"

// Writes the file while a window lets the user cancel. Then an old file is unchanged, and it returns nothing.
std::optional<bool> WriteUnlessCancelled(const CString& path, const CString& bytes);

// Opens the file in the previewer and returns at once. Tells the user if that fails.
void PreviewMediaFile(const CString& path);

struct MediaProperty
{
    CString text;
    bool isHeading = false;
};
// Opens the file, so call it on a worker thread.
std::vector<MediaProperty> ReadMediaProperties(const CString& path);
void ShowMediaProperties(HWND owner, const CString& path);
