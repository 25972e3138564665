// The tools of the menus and buttons. A command that isn't in the table is disabled.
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
        OpenFile, // any type, but without a password
        Recording,
        OpenRecording
    };

    int command;
    Need need;
    CString (*run)(const ToolCall& call);
};

std::span<const Tool> Tools();
const Tool* FindTool(int command); // null if there is none

// Returns whether the selected file meets the condition, and otherwise tells the user.
bool Fulfils(const CString& file, Tool::Need need);
CString RunTool(const Tool& tool, const ToolCall& call);
