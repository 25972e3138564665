// Whole files, read and written safely. Reading and writing at a position stands in common/.
#pragma once

#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

// Null when the file cannot be opened, unlike CreateFile.
CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags = 0);

// Up to `count` bytes from where the file stands: fewer only at its end, none at all after a failure.
std::optional<size_t> ReadBytes(HANDLE file, void* buffer, size_t count);
// The number of bytes written: fewer than `count` after a failure.
[[nodiscard]] size_t WriteBytes(HANDLE file, const void* data, size_t count);

std::optional<CString> ReadWholeFile(std::string_view path);
// Both wait a moment for others who hold the file, such as virus scanners.
[[nodiscard]] bool MoveOver(std::string_view from, std::string_view to);
bool CanBeReplaced(std::string_view path);

// Writes beside the old file and moves over it: a failure leaves the old one as it was, and who reads
// meanwhile finds the old one or the new one.
[[nodiscard]] bool ReplaceWholeFile(std::string_view path, std::string_view content);
