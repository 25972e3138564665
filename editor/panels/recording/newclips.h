// The files of voice and webcam recordings. While one is recorded, an empty file with the ending
// ".unfinished" lies beside it, so that the next start finds it after a crash or a power cut.
#pragma once

#include <optional>

#include "framework/text.h"

// Returns the path for a new recording, or nothing if the disk doesn't respond and the user cancels.
std::optional<CString> BeginClip(const CString& extension);
// Call it when the recording belongs to a project. Returns at once.
void KeepClip(const CString& path);
// Returns the unfinished recordings of earlier runs. `now` is the name of one that starts now. Call it on a
// worker thread.
CStringArray TakeUnfinishedClips(const CString& now);
