// A self-playing file is the player with files behind it, among them a recording. Everything that takes a
// recording's path takes its path too.
#pragma once

#include <cstdint>
#include <optional>

#include "framework/progresscallback.h"
#include "framework/text.h"

// False, and no new file, when one of them is missing or all together pass 2 GB.
bool BuildSelfPlayingExe(const CString& target, const CStringArray& files, const CString& stub,
                         const ProgressCallback& progress = {});

struct RecordingPlace
{
    int64_t position = 0, bytes = 0;
};
// Where the recording lies in a self-playing file, or all of a plain one. Nothing when there is none.
std::optional<RecordingPlace> LocateRecording(const CString& path);
