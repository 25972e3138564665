// Looks for what an earlier run of the editor has left because it was ended or has crashed.
#pragma once

#include "framework/text.h"

// Deletes temporary files, and returns the voice and webcam recordings that were in progress. `now` is the
// name of a recording that starts now. Call it on a worker thread, because the disks may not respond.
CStringArray CollectLeftovers(const CString& now);
