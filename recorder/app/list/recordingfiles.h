// The recordings and films of a folder, and what there is to say about one.
#pragma once

#include <windows.h>

#include "framework/text.h"

struct ListedFile
{
    CString path;
    int64_t bytes = 0;
    FILETIME written{};
};

// Newest first, without those that are still being written.
std::vector<ListedFile> ListRecordingFiles(const CString& folder);

CString BytesText(int64_t bytes);
CString DateText(const FILETIME& time);
// These two read the file: call them on a worker.
CString DurationText(const CString& path);
CString DescribeFile(const CString& path);
