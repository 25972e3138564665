#pragma once

#include "framework/text.h"

// Copies only the pictures or only the sound to another file, without encoding, and replaces an existing
// file. Returns false if there is no such stream.
bool SplitStreams(const CString& input, const CString& output, bool videoOnly);
