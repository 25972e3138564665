// Reads and writes files at a position, either in one call or through a handle that the caller keeps.
//
// A position is a number of bytes from the start, or -1 for the end. Other programs may use the file at the
// same time.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/handles.h"
#include "framework/text.h"

// Return null after a failure. Opening for writing creates a missing file, but never truncates one.
CHandle OpenFileForRead(std::string_view path, int64_t position = 0);
CHandle OpenFileForWrite(std::string_view path, int64_t position = 0);

// Returns the number of bytes read: fewer at the end of the file, and 0 if it can't be read.
size_t ReadFileAt(std::string_view path, void* buffer, size_t count, int64_t position = 0);
// Both return an empty vector if there is nothing to read. ReadFileAlloc starts at the offset.
std::vector<uint8_t> LoadFileToBuffer(std::string_view path);
std::vector<uint8_t> ReadFileAlloc(std::string_view path, int64_t offset);
// Returns whether everything was written. The rest of the file stays unchanged.
[[nodiscard]] bool WriteFileAt(std::string_view path, const void* data, size_t count, int64_t position = 0);
[[nodiscard]] bool AppendBufferToFile(std::string_view path, const void* data, size_t count);

// Reads a file in several calls. The first call passes an empty handle and opens the file at the position.
// Later calls continue where the last one ended, unless the position is above 0. Returns 0 at the end of the
// file; after a failure it also returns 0 and clears the handle.
size_t ReadFileChunk(CHandle& file, std::string_view path, void* buffer, size_t count, int64_t position = 0);
// Adds the number of written bytes to the position. Returns whether everything was written.
[[nodiscard]] bool WriteFileChunk(CHandle& file, std::string_view path, const void* data, size_t count,
                                  int64_t& position);
// Reads a length of 32 bits and that many bytes. Returns nothing if the length is 0 or exceeds the file.
std::vector<uint8_t> ReadLengthPrefixedBlock(CHandle& file, std::string_view path, int64_t& position);

// Returns 0 for a missing file. It also works while another program writes the file.
int64_t GetFileSizeByName(std::string_view path);
// Returns whether reading the file would first download it, because a cloud folder only lists it.
bool IsOnlyInCloud(std::string_view path);
[[nodiscard]] bool CreateEmptyFile(std::string_view path); // empties an existing one
bool ForceDeleteFile(std::string_view path);               // also deletes a read-only one

// Copies bytes to a position of the target and truncates the target after them. An empty source changes
// nothing. Returns false if reading or writing fails. Use a worker thread for large files.
[[nodiscard]] bool CopyFileBytes(std::string_view target, int64_t targetPosition, std::string_view source,
                                 int64_t sourceOffset, int64_t count);
// Copies everything from the offset to the end of the source. Returns false if there is nothing to copy.
[[nodiscard]] bool CopyFileTail(std::string_view target, std::string_view source, int64_t targetPosition,
                                int64_t sourceOffset);
