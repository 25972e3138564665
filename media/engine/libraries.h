// Loads the FFmpeg libraries that lie beside the program. Until that has succeeded no other function of them
// may be called.
#pragma once

#include "framework/text.h"

// Starts the libraries of this folder (of the program's own one when it is empty) once for the process and
// returns 0. When one is missing or too old, this and every later call return another value.
int InitFFmpegLibraries(const CString& folder = {});

// For a program that may lie among the files of strangers: from now on none is loaded.
void ForgoFFmpegLibraries();

// The folder that they were loaded from.
CString FFmpegFolder();

// One of their functions, for a library of others that works with them. Null when there is none.
void* ResolveFFmpegFunction(const char* name);

// What is wrong with the libraries; empty when they can be used.
CString FFmpegLibraryFault();
