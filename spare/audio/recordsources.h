// Accesses the recording lines of a mixer and their volumes. The functions return 0 or the error code of the
// mixer.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <cstdio>

// Returns the first volume control of the line, or 0 if there is none.
DWORD GetLineVolume(HMIXER mixer, DWORD line);
MMRESULT SetLineVolume(HMIXER mixer, DWORD line, WORD value);
MMRESULT SetMixerLineVolume(UINT mixerId, DWORD line, WORD value);

// Writes the names of the sources that can be selected, and slightly raises the recording volume.
MMRESULT DumpRecordSources(UINT mixerId, FILE* output = stdout);
