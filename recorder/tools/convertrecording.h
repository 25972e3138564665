// Converts a recording to another format.
#pragma once

#include "framework/progresscallback.h"
#include "framework/text.h"
#include "recorder/capture/writing/filmchoices.h"

// The extension of the target sets the format. An existing file is replaced only after success. Call it on a
// worker thread, because it takes long.
[[nodiscard]] bool ConvertRecording(const CString& source, const CString& target,
                                    const ProgressCallback& onProgress, const FilmChoices& choices = {});
