// The tools of the menus and buttons. A command without one stands grey.
#pragma once

#include <span>

#include "recorder/tools/tool.h"

struct Tool
{
    // What must be selected in the list.
    enum Need
    {
        Nothing,
        AnyFile,
        OpenFile, // of any kind, but without a password
        Recording,
        OpenRecording
    };

    int command;
    Need need;
    CString (*run)(const ToolCall& call);
};

std::span<const Tool> Tools();
const Tool* FindTool(int command); // null for none

// Tells the user when it does not.
bool Fulfils(const CString& file, Tool::Need need);
CString RunTool(const Tool& tool, const ToolCall& call);
