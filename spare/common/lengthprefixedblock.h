// Reads blocks that follow one another in a file. Each begins with its length.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/handles.h"
#include "framework/text.h"

// Reads a length of one to four bytes, and that many bytes of data. The position moves behind them. The first
// call passes an empty handle, which opens the file; a failure clears it. Returns nothing if the length is 0
// or exceeds the file.
std::vector<uint8_t> ReadLengthPrefixedBlock(CHandle& file, std::string_view path, int64_t& position,
                                             size_t lengthBytes = 4);
