// The tools that change the properties of a recording. They ask for the password of a protected recording,
// which keeps it.
#pragma once

#include "recorder/tools/longwork.h"
#include "recorder/tools/tool.h"

CString ChangePlayback(const ToolCall& call);
CString ChangePlaybackOfNewRecordings(const ToolCall& call);
CString ChangeCopyright(const ToolCall& call);

// Runs one of the functions of recfile/editing/recordingedit.h, and shows the result.
void ChangeRecording(const ToolCall& call, const LongWork& change);
