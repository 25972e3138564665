// Joins WMV files without decoding them. The title, the author and everything else that describes the film
// come from the first file. All markers and script commands keep their positions in the film.
#pragma once

#include "framework/progresscallback.h"
#include "framework/text.h"

// Returns a message if the files can't be joined because one is unreadable or protected, or their streams
// differ. Otherwise returns an empty text.
CString WmvJoinObstacle(const CStringArray& inputs);

// An existing output file, which may be one of the inputs, is replaced only after success.
[[nodiscard]] bool JoinWmvFiles(const CString& output, const CStringArray& inputs,
                                const ProgressCallback& onProgress);
