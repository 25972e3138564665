// Jobs for ffmpeg.exe, the command-line tool in the program's folder. Each runs as a process of its own; the
// call waits for its end while the caller's windows stay alive, and ends it when the token asks for a stop.
// The output takes its name when it is complete, over an older file. False when there is none.
#pragma once

#include <cstdint>
#include <stop_token>

#include "framework/text.h"

// A part of the input in the output's format. Milliseconds; a start or length of 0 means the whole.
bool TranscodeRangeWithTool(const CString& toolFolder, const CString& input, int64_t start, int64_t length,
                            const CString& output, std::stop_token stop = {});

// Plays all inputs at once, as long as the first one.
bool MixAudioWithTool(const CString& toolFolder, const CStringArray& inputs, const CString& output,
                      std::stop_token stop = {});
