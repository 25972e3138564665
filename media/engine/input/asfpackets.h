// Finds out whether a WMV or other ASF file has lost pictures or sound: the libraries pass over missing
// pieces without a word.
#pragma once

#include <cstdint>
#include <filesystem>

// Whether a piece is missing between these times of the film, in milliseconds. False for files of other
// kinds.
bool HasLostAsfPackets(const std::filesystem::path& path, int64_t from, int64_t to);
