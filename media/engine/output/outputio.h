// Writes the engine's files with Windows' own functions. A failure then notes its cause for the user's
// message (see framework/writefault.h). FFmpeg only returns the C library's error code, which can be another
// one, and some formats replace it.
#pragma once

#include "media/engine/ffmpeg.h"

// Opens all files of a format in this way: the output itself and those that the format adds.
void UseOwnOutput(AVFormatContext& context);

// Opens a file or another output for writing. Returns 0 or a negative code.
int OpenOutput(AVIOContext*& output, const CString& url, AVDictionary** options = nullptr);
// Writes the remaining bytes. Returns 0 or the code of the first failure since the file was opened.
int CloseOutput(AVIOContext* output);

using OutputPtr = std::unique_ptr<AVIOContext, ReleaseByValue<CloseOutput>>;
