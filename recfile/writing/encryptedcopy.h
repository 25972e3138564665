// Encrypts a recording while it is written, so that its content is never on the disk in a readable form.
#pragma once

#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"

// The first bytes of the recording are replaced by those of the head, which may be new.
[[nodiscard]] bool AppendEncrypted(PartFile& target, const ByteSource& recording, RecordingHead head,
                                   const CString& password);
