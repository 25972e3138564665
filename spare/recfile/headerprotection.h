// Protects a recording like earlier versions did, which encrypted only a part of its header. Such recordings
// must still open with their password.
#pragma once

#include "framework/text.h"

// Returns false for an empty password, and if the file isn't a recording or is already protected.
bool ProtectRecordingHeader(const CString& path, const CString& password);
