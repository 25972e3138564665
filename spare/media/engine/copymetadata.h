// Copies titles and other metadata between two files, or between parts of them.
#pragma once

#include "media/engine/ffmpeg.h"

// "" and "g" stand for the file, "s:a" for its sound streams, "c:1" for its second chapter, and "p:0" for its
// first program. The data comes from the first stream that matches, and goes to all that do. Ends the job if
// there is no such part.
void CopyMetadata(AVFormatContext& to, const CString& toSpecifier, AVFormatContext& from,
                  const CString& fromSpecifier);
