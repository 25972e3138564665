// Detects lost pictures or sound in WMV and other ASF files. The libraries skip missing data
// silently.
#pragma once

#include <cstdint>
#include <filesystem>

// Both return false for other types of files.

// Returns whether the file ends before the last packet that its header announces.
bool IsCutShortAsf(const std::filesystem::path& path);
// Returns whether data is missing between these times of the film, in milliseconds.
bool HasLostAsfPackets(const std::filesystem::path& path, int64_t from, int64_t to);
