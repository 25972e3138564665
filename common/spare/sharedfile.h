// One file of the process that is written in a run of calls. The first call opens it at the position; later
// ones go on where the last one ended, whatever path they name. One run at a time.
#pragma once

#include <cstdint>
#include <string_view>

// Adds to the position what was written. True when that was everything.
bool WriteSharedFile(std::string_view path, const void* data, size_t count, int64_t& position);
// Ends the run. False when there was none.
bool CloseSharedFile();
