#pragma once

#include "framework/text.h"

// Copies only the pictures or only the sound of a file into another one, as they are, over an older file.
// False when there is none.
bool SplitStreams(const CString& input, const CString& output, bool videoOnly);
