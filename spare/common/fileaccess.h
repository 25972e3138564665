// Further functions that read, write and copy parts of files.
#pragma once

#include <cstdint>

#include "framework/handles.h"
#include "framework/text.h"

// Returns whether everything was written.
[[nodiscard]] bool AppendBufferToFile(std::string_view path, const void* data, size_t count);
[[nodiscard]] bool CreateEmptyFile(std::string_view path); // empties an existing one

// Reads a file in several calls. The first call passes an empty handle and opens the file at the position.
// Later calls continue where the last one ended, unless the position is above 0. Returns 0 at the end of the
// file; after a failure it also returns 0 and clears the handle.
size_t ReadFileChunk(CHandle& file, std::string_view path, void* buffer, size_t count, int64_t position = 0);

// Copies bytes to a position of the target and truncates the target after them. An empty source changes
// nothing. Returns false if reading or writing fails. Use a worker thread for large files.
[[nodiscard]] bool CopyFileBytes(std::string_view target, int64_t targetPosition, std::string_view source,
                                 int64_t sourceOffset, int64_t count);
// Copies everything from the offset to the end of the source. Returns false if there is nothing to copy.
[[nodiscard]] bool CopyFileTail(std::string_view target, std::string_view source, int64_t targetPosition,
                                int64_t sourceOffset);

// Keeps read-only files, and returns true if no other file is left.
bool DeleteFilesInFolder(std::string_view folder, std::string_view pattern = "*");
// Returns the name of the running program without ".exe".
CString GetModuleTitle();
