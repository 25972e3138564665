// The tools that append files to each other.
#pragma once

#include "recorder/tools/longwork.h"
#include "recorder/tools/tool.h"

CString MergeAviFiles(const ToolCall& call);
CString MergeWmvFiles(const ToolCall& call);
CString MergeRecordings(const ToolCall& call);

// Does the work of MergeRecordings.
[[nodiscard]] bool JoinRecordings(const CString& target, const CStringArray& sources,
                                  const ProgressCallback& onProgress);
