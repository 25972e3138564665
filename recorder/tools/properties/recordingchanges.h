// The tools that change what a recording says about itself. A protected one asks for its password, and keeps
// it.
#pragma once

#include "recorder/tools/longwork.h"
#include "recorder/tools/tool.h"

CString ChangePlayback(const ToolCall& call);
CString ChangeCopyright(const ToolCall& call);

// Runs one of the changes of recfile/editing/recordingedit.h, and tells the user how it went.
void ChangeRecording(HWND owner, const LongWork& change);
