// Lists the recordings and films of a folder, and describes them.
#pragma once

#include <windows.h>
#include <optional>
#include <stop_token>

#include "common/drawing/images.h"

struct ListedFile
{
    CString path;
    int64_t bytes = 0;
    FILETIME written{};
    std::optional<CString> duration{}; // once it has been read; empty if it couldn't be
};

// Starts with the newest file. Files that are still being written are left out. What is known from an earlier
// list isn't read again, unless the file has changed.
std::vector<ListedFile> ListRecordingFiles(const CString& folder, const std::vector<ListedFile>& known = {});

CString BytesText(int64_t bytes);
CString DateText(const FILETIME& time);
// Call these functions on a worker thread, because they read the file. They don't read one that would first
// have to be downloaded: when the list is shown, nobody has asked for that.
CString DurationText(const CString& path, std::stop_token stop);
CString DescribeFile(const CString& path, std::stop_token stop);
// Returns null if there is no picture.
ImagePtr ThumbnailOf(const CString& path);
