// Whole files, read and written safely. Reading and writing at a position stands in common/.
#pragma once

#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

// Null when the file cannot be opened, unlike CreateFile.
CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags = 0);

std::optional<CString> ReadWholeFile(std::string_view path);
// Writes beside the old file and moves over it: a failure leaves the old one as it was.
bool ReplaceWholeFile(std::string_view path, std::string_view content);
