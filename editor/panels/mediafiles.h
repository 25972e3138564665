// What the pages that list media files do with them.
#pragma once

#include "common/files/filedialogs.h"

CStringArray ChooseMediaFiles(HWND owner);
CStringArray ChooseLibraryFiles(HWND owner); // with a filter for each kind of file

CString MediaTypeName(const CString& path); // "Video", "Audio" or "Image"

// Plays the file in the previewer, without waiting for it. Says so when that does not start.
void PreviewMediaFile(const CString& path);

struct MediaProperty
{
    CString text;
    bool isHeading = false;
};
// It opens the file: call it on a worker.
std::vector<MediaProperty> ReadMediaProperties(const CString& path);
void ShowMediaProperties(HWND owner, const CString& path);
