// Reading and writing of files at a position, in one call or through a handle that the caller keeps.
//
// A position is 0 for the start of the file, -1 for its end, and else that many bytes from the start. Others
// may read and write the same file meanwhile.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/handles.h"
#include "framework/text.h"

// Null when it fails. Opening for writing makes a missing file, but no folder, and never cuts an old one.
CHandle OpenFileForRead(std::string_view path, int64_t position = 0);
CHandle OpenFileForWrite(std::string_view path, int64_t position = 0);

// The number of bytes read: fewer at the end of the file, 0 when it cannot be read.
size_t ReadFileAt(std::string_view path, void* buffer, size_t count, int64_t position = 0);
// The whole file, or what stands behind the offset; empty when there is nothing.
std::vector<uint8_t> LoadFileToBuffer(std::string_view path);
std::vector<uint8_t> ReadFileAlloc(std::string_view path, int64_t offset);
// True when everything was written. What the file holds beside the written bytes stays.
[[nodiscard]] bool WriteFileAt(std::string_view path, const void* data, size_t count, int64_t position = 0);
[[nodiscard]] bool AppendBufferToFile(std::string_view path, const void* data, size_t count);

// For runs of calls. The first one, with an empty handle, opens the file at the position. Later ones go on
// where the last one ended; a reader moves first when the position is above 0. After a failed read the handle
// is empty and the result 0; at the end of the file only the result is 0.
size_t ReadFileChunk(CHandle& file, std::string_view path, void* buffer, size_t count, int64_t position = 0);
// Adds to the position what was written. True when that was everything.
[[nodiscard]] bool WriteFileChunk(CHandle& file, std::string_view path, const void* data, size_t count,
                                  int64_t& position);
// A length of 32 bits and that many bytes. Empty when the length is 0 or reaches beyond the end of the file.
std::vector<uint8_t> ReadLengthPrefixedBlock(CHandle& file, std::string_view path, int64_t& position);

// 0 for a missing file, too. It may be asked while somebody else writes the file.
int64_t GetFileSizeByName(std::string_view path);
[[nodiscard]] bool CreateEmptyFile(std::string_view path); // or empties the old one
bool ForceDeleteFile(std::string_view path);               // also a read-only one

// Copy to a position of the target, which then ends behind the copied bytes. An empty source changes nothing.
// False after a failed read or write. Large files take their time: copy them in a thread of its own.
[[nodiscard]] bool CopyFileBytes(std::string_view target, int64_t targetPosition, std::string_view source,
                                 int64_t sourceOffset, int64_t count);
// Everything from the offset to the end of the source. False also when there is nothing.
[[nodiscard]] bool CopyFileTail(std::string_view target, std::string_view source, int64_t targetPosition,
                                int64_t sourceOffset);
