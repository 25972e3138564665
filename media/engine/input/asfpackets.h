// Detects lost pictures or sound in WMV and other ASF files. The libraries skip missing data
// silently.
#pragma once

#include <cstdint>
#include <filesystem>

// Returns whether data is missing between these times of the film, in milliseconds. Returns false for other
// types of files.
bool HasLostAsfPackets(const std::filesystem::path& path, int64_t from, int64_t to);
