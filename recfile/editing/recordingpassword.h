// A password keeps our programs from playing a recording. Its pictures and sound stay in the file as they
// are.
#pragma once

#include "recfile/recordingformat.h"

// None when the recording opens with this password; one that is not protected opens with any.
RecordingError CheckRecordingPassword(const CString& path, const CString& password = {});
// False for an empty password, and for what is no recording or is protected already.
bool ProtectRecording(const CString& path, const CString& password);
