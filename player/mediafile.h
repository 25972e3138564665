// Films, sounds and pictures that are not recordings: the program that Windows has for them plays them.
#pragma once

#include "framework/text.h"

// Only a file on a disk, by its name one of these kinds. Windows would start whatever else it is given: for
// an address of any scheme, a program.
bool IsMediaFile(const CString& path);
// Tells the user when it cannot be played.
bool PlayMediaFile(const CString& path);
