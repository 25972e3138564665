// Writes a self-playing file again while the recording in it changes.
#pragma once

#include <functional>

#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"

// `append` appends the new recording. Around it, the rest of the old file is copied, with the program
// `player` in place of the old player unless that is empty. For a plain recording, this only calls `append`.
[[nodiscard]] bool CopyAround(PartFile& target, const RecordingFile& old, const CString& player,
                              const std::function<bool()>& append);
