// The lines from which a mixer records, and their volumes. Results are 0 or the mixer's own error codes.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <cstdio>

// Of the first volume control that the line has; 0 without one.
DWORD GetLineVolume(HMIXER mixer, DWORD line);
MMRESULT SetLineVolume(HMIXER mixer, DWORD line, WORD value);
MMRESULT SetMixerLineVolume(UINT mixerId, DWORD line, WORD value);

// Writes the names of the sources of which one can be chosen, and turns the recording volume up a little.
MMRESULT DumpRecordSources(UINT mixerId, FILE* output = stdout);
