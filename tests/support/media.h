// Sample files made and results read by the FFmpeg tools, which know nothing of this system.
#pragma once

#include "framework/text.h"

// The folder of the FFmpeg libraries and tools, without a backslash at its end.
CString MediaFolder();

// Runs "ffmpeg.exe -v error -y ARGUMENTS". Texts with blanks need their quotes. Returns its exit code.
int RunFFmpeg(const CString& arguments);

// What ffprobe.exe says in "key=value" lines: Probe(path, "stream=codec_name,width"). ARGUMENTS as in
// "-select_streams v -count_frames".
CString Probe(const CString& path, const CString& entries, const CString& arguments = {});
// One value of one stream or of the format, as a text or as a number (-1 when there is none).
CString ProbeText(const CString& path, const CString& streams, const CString& entry);
double ProbeNumber(const CString& path, const CString& streams, const CString& entry);
