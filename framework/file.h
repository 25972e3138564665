// Reads and writes whole files safely. For access at a position, see common/files/fileaccess.h.
#pragma once

#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

// Returns null if the file can't be opened, unlike CreateFile. Also returns null for a pipe or a device such
// as "COM1", because reading from it could wait forever.
CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags = 0);

// Reads from the current position: fewer than `count` bytes at the end, and nothing after a failure.
std::optional<size_t> ReadBytes(HANDLE file, void* buffer, size_t count);
// Returns the number of bytes written, which is less than `count` after a failure.
[[nodiscard]] size_t WriteBytes(HANDLE file, const void* data, size_t count);

// Returns whether it is a file that can be opened, and no folder, pipe or device. Ask this before a library
// opens the file, because the library could wait forever.
bool CanBeRead(std::string_view path);
// Also tries to read the content, which a cloud folder may first have to fetch. Returns false while it can't,
// or while another program holds the file.
bool IsReadableNow(std::string_view path);
// Waits like CanBeReplaced. Returns nothing for more than this many bytes, because lists have far fewer.
std::optional<CString> ReadWholeFile(std::string_view path, int64_t most = 64 << 20);
// Also returns true for a network drive that doesn't support it.
bool FlushToDisk(HANDLE file);
// Both wait if another program, such as a virus scanner, holds a file for a moment.
constexpr DWORD BriefPatience = 1000; // in milliseconds
// The new file takes over the access rights of the old one, and Windows' encryption.
[[nodiscard]] bool MoveOver(std::string_view from, std::string_view to, DWORD patience = BriefPatience);
bool CanBeReplaced(std::string_view path, DWORD patience = BriefPatience);
// Gives a file that was opened with the right to delete it another name. Returns false if that exists.
[[nodiscard]] bool RenameOpenFile(HANDLE file, std::string_view to);

// Writes a new file and then replaces the old one by it. After a failure the old file is unchanged, and other
// programs always find a complete file.
[[nodiscard]] bool ReplaceWholeFile(std::string_view path, std::string_view content);
