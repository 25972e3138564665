// Creates sample files and checks results with the FFmpeg tools, which are independent of our code.
#pragma once

#include "framework/text.h"

// Returns the folder of the FFmpeg libraries and tools, without a backslash at the end.
CString MediaFolder();

// Runs "ffmpeg.exe -v error -y ARGUMENTS" and returns its exit code. Arguments with spaces need quotes.
int RunFFmpeg(const CString& arguments);

// Returns the output of ffprobe.exe in lines "key=value", for example for Probe(path,
// "stream=codec_name,width"). The arguments are further options, such as "-select_streams v -count_frames".
CString Probe(const CString& path, const CString& entries, const CString& arguments = {});
// Return a single value of a stream or, with empty `streams`, of the file. The number is -1 if there is none.
CString ProbeText(const CString& path, const CString& streams, const CString& entry);
double ProbeNumber(const CString& path, const CString& streams, const CString& entry);
