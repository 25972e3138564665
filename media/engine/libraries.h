// Loads the FFmpeg libraries from the program's folder. Call no other function of theirs before this has
// succeeded.
#pragma once

#include "framework/text.h"

// Loads the libraries from this folder (by default the program's own) once for the process, and returns 0. If
// one is missing or too old, this and every later call return another value.
int InitFFmpegLibraries(const CString& folder = {});

// Prevents loading the libraries, for programs that may lie in a folder with unknown files.
void ForgoFFmpegLibraries();

// Returns the folder from which they were loaded.
CString FFmpegFolder();

// Describes the problem with the libraries. Returns an empty text if they can be used.
CString FFmpegLibraryFault();

// Only tests and unused code call these.

// Returns a function of the FFmpeg libraries for another library that uses them, or null if it doesn't exist.
void* ResolveFFmpegFunction(const char* name);

// Unloads the libraries. Nothing of theirs may be in use. The next call of InitFFmpegLibraries loads them
// again.
void FreeFFmpegLibraries();
