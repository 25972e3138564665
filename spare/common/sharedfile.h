// Writes one file at a time in a series of calls. The first call opens the file at the position. Later calls
// continue where the last one ended, whatever path they name.
#pragma once

#include <cstdint>
#include <string_view>

// Adds the number of written bytes to the position. Returns whether everything was written.
bool WriteSharedFile(std::string_view path, const void* data, size_t count, int64_t& position);
// Ends the series of calls. Returns false if none was running.
bool CloseSharedFile();
