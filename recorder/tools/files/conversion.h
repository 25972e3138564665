// The tools that convert the selected recording to another format.
#pragma once

#include "recorder/settings/outputformat.h"
#include "recorder/tools/tool.h"

CString ConvertSelected(const ToolCall& call, OutputFormat format);

template<OutputFormat format>
CString ConvertTo(const ToolCall& call)
{
    return ConvertSelected(call, format);
}

// Copies only the pictures or only the sound to a new film of the same format. A recording becomes an MP4
// film.
CString SplitStreams(const ToolCall& call, bool videoOnly);
