// Checks file names that the user has typed, before any work is done for them.
#pragma once

#include "framework/text.h"

// Returns why Windows can't give a file this name, for a message, or an empty text. Pass the name with its
// extension.
CString ObstacleToName(const CString& name);

// Shows this message, or the given text if the name is empty or only an extension, and returns false.
bool CheckFileName(const CString& name, int textIfEmpty);
