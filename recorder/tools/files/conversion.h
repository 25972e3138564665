// The tools that make a file of another format from the selected recording.
#pragma once

#include "recorder/settings/outputformat.h"
#include "recorder/tools/tool.h"

CString ConvertSelected(const ToolCall& call, OutputFormat format);

template<OutputFormat format>
CString ConvertTo(const ToolCall& call)
{
    return ConvertSelected(call, format);
}
