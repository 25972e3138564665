// A password prevents our programs from playing a recording. Its pictures and sound are not
// encrypted.
#pragma once

#include "recfile/recordingformat.h"

// Returns None if the password opens the recording. Any password opens one without protection.
RecordingError CheckRecordingPassword(const CString& path, const CString& password = {});
// Returns false for an empty password, and if the file isn't a recording or is already protected.
bool ProtectRecording(const CString& path, const CString& password);
