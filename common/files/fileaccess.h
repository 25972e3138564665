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
// Writes a file in several calls, of which the first one gets an empty handle. Adds the number of written
// bytes to the position. Returns whether everything was written.
[[nodiscard]] bool WriteFileChunk(CHandle& file, std::string_view path, const void* data, size_t count,
                                  int64_t& position);

// Returns 0 for a missing file. It also works while another program writes the file.
int64_t GetFileSizeByName(std::string_view path);
// Returns whether reading the file would first download it, because a cloud folder only lists it.
bool IsOnlyInCloud(std::string_view path);
bool ForceDeleteFile(std::string_view path); // also deletes a read-only one
