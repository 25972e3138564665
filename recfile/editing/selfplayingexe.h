// A self-playing file consists of the player followed by other files, including a recording. All functions
// that take the path of a recording accept it, too.
#pragma once

#include <cstdint>
#include <optional>

#include "framework/progresscallback.h"
#include "framework/text.h"

// Returns false and creates no file if one of the files is missing or their total size exceeds 2 GB.
// `progress` gets 1 when only the final name of the file is missing, and may throw to discard the file.
[[nodiscard]] bool BuildSelfPlayingExe(const CString& target, const CStringArray& files, const CString& stub,
                                       const ProgressCallback& progress = {});

struct RecordingPlace
{
    int64_t position = 0, bytes = 0;
};
// Returns the recording's place in a self-playing file or a plain one, or nothing.
std::optional<RecordingPlace> LocateRecording(const CString& path);
