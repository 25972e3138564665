// Returns when a file was created, read and written, as a text in local time: "2026-1-31 9:5:0".
#pragma once

#include <windows.h>
#include <optional>

#include "framework/text.h"

struct FileTimeTexts
{
    CString created, lastAccess, lastWrite;
};

CString FileTimeToText(const FILETIME& time);
std::optional<FileTimeTexts> GetFileTimeTexts(std::string_view path);
